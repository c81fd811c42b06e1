#include "dialogs/rewards/PackRewardItem.h"

#include <algorithm>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/tables/items/CueData.h"
#include "ui/RewardText.h"
#include "ui/SpriteName.h"
#include "ui/effects/ShowingWidgetMgr.h"

void PackRewardItem::UpdateUI(const RewardItem1& reward) {
  reward_ = reward;
  popUpAnimation_.kill();
  countAnimation_.kill();
  node().setScale(1);
  UpdateIcon();
  name->setText(reward.Name());

  // A single item has no amount. The large layout shows none for a table either, because the `Num` of a table
  // is the number of coins that the player gets with it.
  const bool isLarge = bool(vip);
  const bool hasAmount = reward.Num > 1 && (!isLarge || reward.Type != Var::ITEM_TYPE_TABLE);
  SetItemVisible(amount, hasAmount);
  if (isLarge) {
    SetItemVisible(&name->node(), !hasAmount);
    SetItemVisible(vip, hasAmount && reward.HasVipPart());
    vip->UpdateUi(reward.PreNum, reward.VipBet, reward.Num);
  }
  const CueData* cue = reward.Type == Var::ITEM_TYPE_CUE ? CueData::GetCueDataById(reward.Id) : nullptr;
  const bool hasClass =
      cue && cue->m_Level >= 0 && size_t(cue->m_Level) < SpriteName::CUE_LV_SPRITE_NAMES.size();
  if (sign) {
    SetItemVisible(sign, hasClass);
    if (hasClass) sign->setSprite(SpriteName::CUE_LV_SPRITE_NAMES[size_t(cue->m_Level)]);
  }
  ShowAmount();
}

void PackRewardItem::SetImage(const Ref<Sprite>& icon, const RewardItem1& reward, Vec2 room) {
  constexpr float kMinCueLength = 300;  // design units; a shorter image of a whole cue looks like a line
  const int type = reward.IsCoins() ? int(Var::ITEM_TYPE_COIN) : reward.Type;
  icon->setAlpha(1);
  icon->setSprite("");  // a type without an icon must not keep the previous icon
  if (type == Var::ITEM_TYPE_CUE && room.x >= kMinCueLength) {
    SpriteName::SetCueSprite(icon, reward.Id);
  } else if (type == Var::ITEM_TYPE_FESTIVAL_SPIN) {
    icon->setSprite(SpriteName::FREE_SLOT);
  } else {
    SpriteName::UpdateUISpriteName(type, reward.Id, icon);
    SpriteName::UpdateUISpriteName_B(type, reward.Id, icon);  // uses the large icon if there is one
  }
  const Vec2 imageSize = icon->naturalSize();
  if (imageSize.x > 0 && imageSize.y > 0)
    icon->size = imageSize * std::min(room.x / imageSize.x, room.y / imageSize.y);
}

void PackRewardItem::UpdateIcon() {
  const bool isLargeCue = reward_.Type == Var::ITEM_TYPE_CUE && vip;  // only the large layout has `vip`
  SetImage(icon, reward_, isLargeCue ? Vec2(cueLength) : room);
  const float tilt = isLargeCue ? cueTilt : 0;
  icon->node().setEuler({0, 0, tilt});
  if (!shadow) return;
  // The icon of a cue is thin and tilted, so the shadow depends on `room`, not on the icon's height.
  const Vec3 below = icon->node().position() - Vec3(0, isLargeCue ? room.y * 0.14f : icon->size.y * 0.47f, 0);
  shadow->node().setPosition(below);
  shadow->node().setEuler({0, 0, tilt});
  shadow->size = {icon->size.x * 0.94f, isLargeCue ? room.y * 0.3f : icon->size.x * 0.2f};
}

std::string PackRewardItem::AmountText(int64_t num) const {
  const std::string number = StrUtil::GetNumWithComma(num);
  return vip && reward_.IsCoins() ? number : "x" + number;
}

void PackRewardItem::ShowAmount() {
  countAnimation_.kill();
  const RewardItem1& r = reward_;
  amount->setText(vip ? AmountText(r.Num) : RewardText(r.Num, r.PreNum, r.VipBet));
}

void PackRewardItem::PopUp(float delay) {
  node().setScale(0);
  popUpAnimation_ = sequence(*this);
  popUpAnimation_.wait(delay);
  popUpAnimation_.append(tween(*this, uniformScale(node()), 1.15f, kPopUpSeconds * 0.6f));
  popUpAnimation_.append(tween(*this, uniformScale(node()), 1.0f, kPopUpSeconds * 0.4f));
  if (reward_.Num < 2) return;  // no counting
  amount->setText(AmountText(0));
  popUpAnimation_.then([this] {
    countAnimation_ = tweenCount(*this, 0, reward_.Num, kCountSeconds,
                                 [this](int64_t num) { amount->setText(AmountText(num)); });
    countAnimation_.then([this] { ShowAmount(); });
  });
}

void PackRewardItem::FlyToBalance() {
  ShowAmount();
  FlyToBalance(reward_, *icon);
}

void PackRewardItem::FlyToBalance(const RewardItem1& reward, Sprite& icon) {
  auto* counters = ShowingWidgetMgr::Instance();
  const int type = reward.IsCoins() ? int(Var::ITEM_TYPE_COIN) : reward.Type;
  if (counters && counters->OnGetReward(type, reward.Id, reward.Num, icon.node().worldPosition()))
    icon.setAlpha(0);
}
