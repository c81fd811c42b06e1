/*
 * Formats a reward, and lets text and alignment share one test so that they agree on what is a
 * sum.
 */
#include "ui/RewardText.h"

#include "core/util/StrUtil.h"

namespace {
// The tolerance keeps a factor of 1 with a rounding error from counting as a bonus.
bool HasBonus(int64_t num, int64_t preNum, float vipBet) { return preNum < num && vipBet - 1 > 1e-4f; }
}  // namespace

std::string RewardText(int64_t num, int64_t preNum, float vipBet) {
  if (!HasBonus(num, preNum, vipBet)) return StrUtil::FormatQuantity(num);
  return "x" + StrUtil::GetNumWithComma(preNum) + " + " + StrUtil::GetNumWithComma(num - preNum);
}

void SetRewardLabelTxt(Label& label, int64_t num, int64_t preNum, float vipBet) {
  label.pivot = HasBonus(num, preNum, vipBet) ? Pivot::Left : Pivot::Center;
  label.setText(RewardText(num, preNum, vipBet));
}
