#pragma once
#include "engine/ui/Label.h"

/// What the VIP card made of an amount, on `common/VipAmount`: 300 x 1.5 = 450. Without a factor the plain
/// amount.
class VipRewardNumCtr : public Component {
 public:
  FIELDS(Component, card, base, factor, total)
  Ref<Sprite> card;
  Ref<Label> base, factor, total;

  void UpdateUi(int64_t baseNum, float vipRatio, int64_t finalNum);
};
