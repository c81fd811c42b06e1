#pragma once
#include "engine/ui/Label.h"

/// Shows how the VIP card has raised an amount: 300 x 1.5 = 450. Without a factor, shows the plain amount.
/// For `common/VipAmount`.
class VipRewardNumCtr : public Component {
 public:
  FIELDS(Component, card, base, factor, total)
  Ref<Sprite> card;
  Ref<Label> base, factor, total;

  void UpdateUi(int64_t baseNum, float vipRatio, int64_t finalNum);
};
