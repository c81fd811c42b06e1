/*
 * Fills the labels of a reward; a `vipRatio` of 0 or less means that no VIP factor applies.
 */
#include "ui/VipRewardNumCtr.h"

#include <fmt/format.h>

#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "ui/SpriteName.h"

void VipRewardNumCtr::UpdateUi(int64_t baseNum, float vipRatio, int64_t finalNum) {
  const bool hasVip = vipRatio > 0;
  card->node().setActive(hasVip);
  base->node().setActive(hasVip);
  factor->node().setActive(hasVip);
  SpriteName::UpdateVipSpriteSmall(card, VipBonusData::CardOf(GameData::Instance().playerData.vipData.level));
  base->setText(StrUtil::GetNumWithComma(baseNum) + " x");
  factor->setText(fmt::format("{}", vipRatio));
  // 300, 1.5 and 450 give "300 x", "1.5" and "= 450". Without a factor, `finalNum` is ignored.
  total->setText(hasVip ? "= " + StrUtil::GetNumWithComma(finalNum) : StrUtil::FormatQuantity(baseNum));
}
