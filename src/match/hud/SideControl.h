#pragma once
#include "engine/scene/Node.h"
#include "engine/ui/Panel.h"
#include "platform/Platform.h"

/// Places a control at the left or right edge of the screen: the power bar on the side that the player chose,
/// the fine-aim wheel opposite. Moves the control's parent to the edge, and the control to `inset` design
/// units from the edge or, at the left, from a camera notch.
inline void PlaceAtSide(Node& control, bool left, float inset) {
  Node& edge = *control.parent();
  const float side = UIRoot::screenWidth() / 2;
  edge.setX(left ? -side : side);
  control.setX(left ? float(Platform::GetScaledLeftSafeInset()) + inset : -inset);
}
