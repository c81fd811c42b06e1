#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"

/// Resizes the node's widget to fit a text with a margin: for ribbons, speech bubbles and badges.
class FitText : public Component {
 public:
  FIELDS(Component, label, room, least, most, height)
  Ref<Label> label;
  Vec2 room{24, 12};    ///< margin around the text, both sides together
  Vec2 least{0};        ///< smallest size of the widget
  Vec2 most{kNoLimit};  ///< largest size of the widget
  /// False: changes only the width. If the text is too long for `most`, it becomes smaller.
  bool height = true;

  void Apply();
  void Enable() override { Apply(); }
  void LateUpdate(float) override { Apply(); }

 private:
  static constexpr float kNoLimit = 1e9f;
};
