#include "offers/wheel/Slot3dUICtr.h"

#include <fmt/format.h>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/SlotData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "offers/wheel/SlotCtr.h"
#include "ui/MenuDoor.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr float kHide = 0.4f;
SlotCtr& Wheels(const Slot3dUICtr& screen) { return *Ref<SlotCtr>(screen.node().get<SlotCtr>()); }
}  // namespace

// ---- coming and going

void Slot3dUICtr::ShowIn(float duration) {
  TakeTouch(true);
  PlayFadeIn(duration);
  ToStack();
  Appear();
}

bool Slot3dUICtr::IOnBackHide() {
  if (!Wheels(*this).CanClose()) return false;
  Wheels(*this).Hide();
  HideOut(kHide);
  return true;
}

void Slot3dUICtr::HideOut(float duration) {
  TakeTouch(false);
  Cover(false);
  PlayFadeOut(duration);
}

/// A bonus that was not taken comes next.
void Slot3dUICtr::HideOver() {
  SlideScreen::HideOver();
  DlgQueue::Add(*this, [this] {
    if (!M_IsVisible() && GameData::Instance().playerData.other_data.HasDailyBounsNotGet())
      MenuDoor::Open("daily bonus");
  });
}

void Slot3dUICtr::ForceHide() {
  Wheels(*this).ForceHide();
  hidden_ = {};
  SlideScreen::ForceHide();
}

// ---- what it shows

void Slot3dUICtr::ShowControls(int spinType) {
  type_ = spinType;
  for (size_t i = 0; i < groups.size(); ++i) groups[i]->setActive(int(i) + 1 == spinType);
  gem->setActive(spinType == Var::SPIN_TYPE_PAY);
  ticket->setActive(spinType == Var::SPIN_TYPE_FESTIVAL);
  price->node().setActive(spinType != Var::SPIN_TYPE_FREE);
  spinner->Reset();
  Refresh();
}

void Slot3dUICtr::Refresh() {
  const AssetData& assets = GameData::Instance().assetData;
  const int64_t spins = hidden_.Type == Var::ITEM_TYPE_PLAY_SPIN ? hidden_.Num : 0;
  freeSpinCntLabel->setText(fmt::format("Spins: {}", assets.freeSpinTimes - spins));
  coins->hidden = hidden_.Type == Var::ITEM_TYPE_COIN ? hidden_.Num : 0;
  gems->hidden = hidden_.Type == Var::ITEM_TYPE_GEM ? hidden_.Num : 0;
  price->setText(type_ == Var::SPIN_TYPE_PAY ? std::to_string(Var::SLOT_PRICE)
                                             : fmt::format("x{}", assets.festival_spin_times));
  constexpr float kFull = 200;
  const float progress = GameData::Instance().playerData.other_data.GetFreeSpinSpecialOfferProgress();
  energy->setActive(type_ == Var::SPIN_TYPE_FREE);
  energyBar->node().setActive(progress > 0);
  energyBar->size.y = kFull * progress;
}

void Slot3dUICtr::Hide(const RewardItem1& won) {
  hidden_ = won;
  Refresh();
}

void Slot3dUICtr::UpdatePointing(const SlotData& row) {
  const RewardItem1 thing{row.m_Type, row.m_SubId, row.m_Num, row.m_Num};
  const bool isMoney = row.m_Type == Var::ITEM_TYPE_COIN || row.m_Type == Var::ITEM_TYPE_GEM;
  const bool isNamed = row.m_Type != Var::ITEM_TYPE_FRAGMENT;  // a piece speaks by its picture
  constexpr Vec2 kRoom{125, 94};
  PackRewardItem::SetPicture(picture, thing, kRoom);
  number->setText(isMoney ? StrUtil::GetNumWithComma(row.m_Num) : fmt::format("x{}", row.m_Num));
  what->setText(!isNamed ? "" : row.m_Type == Var::ITEM_TYPE_PLAY_SPIN ? "Free Spin" : thing.Name());
}

// ---- a turn

void Slot3dUICtr::OnSpin() { Wheels(*this).Spin(); }

void Slot3dUICtr::ShowError(const char* title, const char* text) {
  if (auto* dialog = DlgPanelCtr::Open<OperationResponseDlgCtr>(0.5f, int(Var::OPERATION_SPIN)))
    dialog->OnResponse_SpinError(title, text);
  spinner->Reset();
}

void Slot3dUICtr::ShowAward(const RewardItem1& won, std::function<void()> then) {
  if (auto* dialog = DlgPanelCtr::Instance()->get<RewardDlgCtr>()) {
    dialog->StartShowRewardData({won});
    dialog->callBack_HideOver = std::move(then);
  }
  spinner->Reset();
  Hide({});
}

void Slot3dUICtr::ShowHowToPay(int spinType) {
  if (spinType == Var::SPIN_TYPE_PAY) MenuDoor::Open("gem store");
  spinner->Reset();
}
