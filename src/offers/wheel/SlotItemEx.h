#pragma once
#include "engine/ui/Label.h"

struct SlotData;

/// A field of the prize wheel, as a row of its table describes it: what is on it, and how much.
class SlotItemEx : public Component {
 public:
  FIELDS(Component, itemFgSprite, numLabel, room)
  Ref<Sprite> itemFgSprite;
  Ref<Label> numLabel;
  float room = 34;  ///< the picture's longer side; what is worth more grows with its level

  void UpdateUI(const SlotData& row);

  /// "400", "10K" from ten thousand on, "x3" for what is not money.
  static std::string Number(const SlotData& row);
};
