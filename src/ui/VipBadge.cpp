#include "ui/VipBadge.h"

#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "ui/SpriteName.h"

void VipBadge::UpdateUi(int type) {
  bonus = type;
  const VipData& vip = GameData::Instance().playerData.vipData;
  SpriteName::UpdateVipSpriteSmall(card, VipBonusData::CardOf(vip.level));
  const float times = VipBonusData::GetVipFactor(type, vip.level, vip.exp);
  factor->setText(VipBonusData::FactorText(times));
  if (onlyMore) node().get<Sprite>()->setAlpha(times > 1 ? 1 : 0);
}
