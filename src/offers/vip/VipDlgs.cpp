/*
 * Fills three dialogs about the player's VIP card: a new card, an explanation of the card, and
 * points moved from an earlier one. Each reads the player's record when it is shown, and `CardOf`
 * turns the level into the card's number. The buttons of the first two set what follows in
 * `callBack_HideOver` and then close the dialog.
 */
#include "offers/vip/VipDlgs.h"

#include <algorithm>

#include "core/module/ModuleManager.h"
#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "offers/vip/VipModule.h"
#include "offers/vip/VipViews.h"
#include "ui/SpriteName.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
const VipData& Vip() { return GameData::Instance().playerData.vipData; }

/// Returns up to `count` privileges: those whose factor rises most from card `before` to card `now`.
std::vector<const VipBonusData*> BestGains(int before, int now, size_t count) {
  std::vector<const VipBonusData*> rows;
  // Compares the factors of the two cards alone, without the player's points. A privilege that
  // stays at 1.5 has a gain of 0 and is left out below.
  const auto gain = [=](const VipBonusData* row) {
    return VipBonusData::GetVipBonusRatio(row->m_Id, now) - VipBonusData::GetVipBonusRatio(row->m_Id, before);
  };
  for (const VipBonusData& row : VipBonusData::Datas())
    if (gain(&row) > 0) rows.push_back(&row);
  // A stable sort keeps privileges with equal gains in the order of the table.
  std::stable_sort(rows.begin(), rows.end(), [&](auto* a, auto* b) { return gain(a) > gain(b); });
  if (rows.size() > count) rows.resize(count);
  return rows;
}
}  // namespace

void VipLevelUpDlgCtr::ShowIn(float duration) {
  // Without a given old card, the one below the present card is used: 4 gives 3. Card 1 gives 1;
  // then no privilege has a gain, and all nodes in `gains` are hidden.
  ShowIn(duration, std::max(VipBonusData::CardOf(Vip().level) - 1, 1));
}

void VipLevelUpDlgCtr::ShowIn(float, int before) {
  constexpr float kGainDistance = 180;  // between two privileges, in design units
  constexpr float kButtonDelay = 1.5f;  // seconds; the card's animation takes 1.2
  const int now = VipBonusData::CardOf(Vip().level);
  Open(/*keepsLightOn=*/true);
  TurnLightOn();
  ShowButton(kButtonDelay);
  title->setText("VIP level " + std::to_string(now));
  const auto best = BestGains(before, now, gains.size());
  for (size_t i = 0; i < gains.size(); ++i) {
    Node& gain = *gains[i];
    SetItemVisible(&gain, i < best.size());
    if (i >= best.size()) continue;
    // Centres the row for any number of privileges: three stand at -180, 0 and 180, two at -90 and
    // 90.
    gain.setX(kGainDistance * (float(i) - float(best.size() - 1) / 2));
    const int id = best[i]->m_Id;
    VipPrivilegeItem::SetIcon(*gain.find("icon"), id);
    gain.find("name")->get<Label>()->setText(best[i]->m_Name);
    const float oldFactor = VipBonusData::GetVipBonusRatio(id, before);
    gain.find("factor")->get<Label>()->setText(
        (oldFactor > 1 ? "[c9d5ff]" + VipBonusData::FactorText(oldFactor) + "[-] › " : "") +
        VipBonusData::FactorText(VipBonusData::GetVipBonusRatio(id, now)));
  }

  SpriteName::UpdateVipSprite(card, before);
  SetItemVisible(confetti, false);
  Node& cardNode = card->node();
  cardNode.setScale(0);
  // An animation from an earlier call must not go on scaling the same card.
  cardAnimation_.kill();
  cardAnimation_ = sequence(*this);
  cardAnimation_.append(tween(*this, uniformScale(cardNode), 1.0f, 0.35f).ease(Ease::BackOut));
  cardAnimation_.wait(0.35f);
  cardAnimation_.append(tween(*this, scale(cardNode), Vec3(0, 1, 1), 0.15f).ease(Ease::QuadIn));
  // Here, after 0.85 seconds, the card has a width of 0, so nobody sees the old image being
  // replaced.
  cardAnimation_.call([this, now] {
    SpriteName::UpdateVipSprite(card, now);
    SetItemVisible(confetti, true);
    SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
  });
  cardAnimation_.append(tween(*this, scale(cardNode), Vec3(1, 1, 1), 0.35f).ease(Ease::BackOut));
}

void VipLevelUpDlgCtr::OnDone() {
  callBack_HideOver = [] {
    onOpenPrivileges.Invoke();
    DlgPanelCtr::Open<VipPrivilegeView>(0.3f);
  };
  OnClose();
}

void VipWelcomeDlgCtr::ShowIn(float) {
  Open(/*keepsLightOn=*/true, /*onStack=*/true);
  TurnLightOn();
  ShowButton(0.4f);
  SpriteName::UpdateVipSprite(card, VipBonusData::CardOf(Vip().level));
}

void VipWelcomeDlgCtr::OnDone() {
  // The message leads to `VipModule::Show`, which opens the page.
  callBack_HideOver = [] { ModuleManager::Instance().SendMessage(ModuleDef::VipModule, "Show", ""); };
  OnClose();
}

void VipInheritDlgCtr::ShowIn(float) {
  Open(/*keepsLightOn=*/true, /*onStack=*/true);
  TurnLightOn();
  const int level = VipBonusData::CardOf(Vip().level);
  SpriteName::UpdateVipSprite(card, level);
  title->setText("VIP level " + std::to_string(level));
  points->setText(StrUtil::GetNumWithComma(Vip().exp) + " VIP points");
}
