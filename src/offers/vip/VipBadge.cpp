/*
 * Fills a badge with the small image of the player's VIP card and the factor for one privilege,
 * points included.
 */
#include "offers/vip/VipBadge.h"

#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "ui/SpriteName.h"

void VipBadge::UpdateUi(int type) {
  bonus = type;
  const VipData& vip = GameData::Instance().playerData.vipData;
  SpriteName::UpdateVipSpriteSmall(card, VipBonusData::CardOf(vip.level));
  factor->setText(VipBonusData::FactorText(VipBonusData::GetVipFactor(type, vip.level, vip.exp)));
}
