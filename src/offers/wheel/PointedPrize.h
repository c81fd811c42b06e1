#pragma once
#include "engine/ui/Label.h"

struct SlotData;

/// What lies under the wheel's pointer, large beside the wheel.
class PointedPrize : public Component {
 public:
  FIELDS(Component, picture, number, what, room)
  Ref<Sprite> picture;
  Ref<Label> number, what;
  Vec2 room{125, 94};  ///< the picture fills it in its own proportions

  void UpdateUI(const SlotData& row);
};
