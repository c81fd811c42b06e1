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

  /// Returns the amount as text: "400", "10K" from ten thousand on; "x3" if the prize isn't coins or gems.
  static std::string Number(const SlotData& row);
};
