#pragma once
#include "engine/ui/Widget.h"

/// A bubble whose tail points at a control near the edge of the screen.
class SideBubble : public Component {
 public:
  FIELDS(Component, tail, above)
  Ref<Node> tail;
  bool above = false;  ///< the bubble is above its control, because there is no space beside it

  /// Puts the tail on the left or the right side of the bubble. Call if another component places the bubble.
  void PointLeft(bool left);
  /// Keeps the bubble beside the control, toward the middle of the screen. The tail points at the control.
  void PlaceBeside(const Widget& control);
  void LateUpdate(float) override;  ///< updates the positions: the text or the screen may have changed

 private:
  void UpdatePosition();
  Ref<const Widget> control_;
  bool pointsLeft_ = false;
};
