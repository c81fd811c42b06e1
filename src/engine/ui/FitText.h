#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"

/// Gives the node's widget the size of a text with room around it: ribbons, bubbles, badges.
class FitText : public Component {
 public:
  FIELDS(Component, label, room, least, most, height)
  Ref<Label> label;
  Vec2 room{24, 12};   ///< both sides together
  Vec2 least{0};       ///< never smaller,
  Vec2 most{1e9f};     ///< never larger
  bool height = true;  ///< false: only the width follows

  void Apply();
  void Enable() override { Apply(); }
  void LateUpdate(float) override { Apply(); }
};
