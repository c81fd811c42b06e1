#include "ui/VipBadge.h"

#include "core/module/GlobalEvent.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "ui/SpriteName.h"

/// The player may get a higher card while the badge is visible: by buying gems in a dialog above it.
void VipBadge::Create() {
  GlobalEvent::onUpdateVipData.AddListener(*this, [this] {
    if (active()) Enable();
  });
}

void VipBadge::UpdateUi(int type) {
  bonus = type;
  const VipData& vip = GameData::Instance().playerData.vipData;
  constexpr Color kOwnBonusColor{0.553f, 0.918f, 0.333f, 1}, kHigherCardColor{0.788f, 0.835f, 1, 1};
  int shownCard = VipBonusData::CardOf(vip.level);
  float shownFactor = VipBonusData::GetPlayerBonusRatio(type, vip.level, vip.exp);
  factor->color = shownFactor > 1 ? kOwnBonusColor : kHigherCardColor;
  if (onlyMore) node().get<Sprite>()->setAlpha(shownFactor > 1 ? 1 : 0);
  // If the player's card has no such bonus, show the next higher card that has it.
  while (!onlyMore && shownFactor <= 1 && shownCard < VipBonusData::kTopCard)
    shownFactor = VipBonusData::GetVipBonusRatio(type, ++shownCard);
  SpriteName::UpdateVipSpriteSmall(card, shownCard);
  factor->setText(VipBonusData::FactorText(shownFactor));
}
