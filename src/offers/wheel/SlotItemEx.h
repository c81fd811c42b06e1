#pragma once
#include "engine/ui/Label.h"

struct SlotData;

/// A field of the prize wheel: the prize and its amount, from a row of the wheel's table.
class SlotItemEx : public Component {
 public:
  FIELDS(Component, itemFgSprite, numLabel, room)
  Ref<Sprite> itemFgSprite;
  Ref<Label> numLabel;
  float room = 34;  ///< longer side of the image; better prizes are a little larger

  void UpdateUI(const SlotData& row);

  /// Returns the amount of coins or gems as "400" or, from ten thousand on, "10K". Returns "x3" for other
  /// prizes.
  static std::string AmountText(const SlotData& row);
};
