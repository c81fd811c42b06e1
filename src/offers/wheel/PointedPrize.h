#pragma once
#include "engine/ui/Label.h"

struct SlotData;

/// Shows the prize under the wheel's pointer, enlarged, beside the wheel.
class PointedPrize : public Component {
 public:
  FIELDS(Component, picture, number, what, room)
  Ref<Sprite> picture;
  Ref<Label> number, what;  ///< amount and name of the prize
  Vec2 room{125, 94};       ///< the image is scaled to fit into it

  void UpdateUI(const SlotData& row);
};
