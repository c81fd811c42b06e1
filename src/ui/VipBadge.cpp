#include "ui/VipBadge.h"

#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "ui/SpriteName.h"

void VipBadge::UpdateUi(int type) {
  bonus = type;
  const VipData& vip = GameData::Instance().playerData.vipData;
  constexpr Color kOwn{0.553f, 0.918f, 0.333f, 1}, kAhead{0.788f, 0.835f, 1, 1};
  int shown = VipBonusData::CardOf(vip.level);
  float times = VipBonusData::GetVipFactor(type, vip.level, vip.exp);
  factor->color = times > 1 ? kOwn : kAhead;
  if (onlyMore) node().get<Sprite>()->setAlpha(times > 1 ? 1 : 0);
  while (!onlyMore && times <= 1 && shown < VipBonusData::kTopCard)
    times = VipBonusData::GetVipBonusRatio(type, ++shown);
  SpriteName::UpdateVipSpriteSmall(card, shown);
  factor->setText(VipBonusData::FactorText(times));
}
