#include "offers/wheel/SlotCtr.h"

#include "core/time/TimeUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/events/ActivityData.h"
#include "data/tables/items/FragmentData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "engine/base/Log.h"
#include "net/NetMgr.h"
#include "proto/wheels.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr float kShow = 0.4f;
constexpr int kBet = 2;

const AssetData& Assets() { return GameData::Instance().assetData; }

/// Shows a prize in the menu, because the player hasn't seen the wheel stop on it.
void TellInMenu(const Alive& owner, const CCSpinResponse& answer) {
  DlgQueue::Add(owner, [won = RewardItem1::ConvertFrom(answer.item())]() -> BasePanel* {
    auto* dialog = DlgPanelCtr::Instance()->get<RewardDlgCtr>();
    if (dialog) dialog->StartShowRewardData({won}, Dsp::REWARD_DSP_BONUS);
    return dialog;
  });
}
}  // namespace

void SlotCtr::Create() {
  NetMgr& net = NetMgr::Instance();
  net.messages.On(CodeOf<CCSpinResponse>, *this, [this](const NetMessage& message) {
    ResponseSpin(message.As<CCSpinResponse>(), message.RequestNumber());
  });
  net.onLoginRefresh.AddListener(*this, [this] {
    pendingSpins_.clear();
    slotUICtr->Refresh();
  });
  for (const auto& wheel : {slotFree, slotPay, slotFestival}) {
    wheel->onPointing = [this](const SlotData& row) { slotUICtr->UpdatePointing(row); };
    wheel->onPrize = [this] { ShowAward(); };
    wheel->onOverTime = [this] {
      slotUICtr->ShowError(Dsp::NO_ANSWER,
                           "Where the wheel stands doesn't count. What you have won is yours.");
    };
  }
}

// ---- choosing the wheel

/// After the festival's end, its wheel stays while the player has spins for it. The cue to win must be
/// downloaded, so that it can be shown.
bool SlotCtr::CanShowFestival() const {
  const auto& festivals = GameData::Instance().playerData.other_data.festivalActivityDatas;
  const ActivityData* activity = festivals.empty() ? nullptr : ActivityData::GetData(festivals.front().id);
  if (!activity || Slot3dCtr::Rows(Var::SPIN_TYPE_FESTIVAL).empty()) return false;
  if (TimeUtil::CurrentTimeMills_Server() >= festivals.front().endTime && Spins(Var::SPIN_TYPE_FESTIVAL) <= 0)
    return false;
  return activity->RewardType != Var::ITEM_TYPE_CUE || ObjResourceMgr::IsCueExist(activity->RewardId);
}

int SlotCtr::Next() const {
  return Spins(Var::SPIN_TYPE_FREE) > 0 ? Var::SPIN_TYPE_FREE
         : CanShowFestival()            ? Var::SPIN_TYPE_FESTIVAL
                                        : Var::SPIN_TYPE_PAY;
}

void SlotCtr::Show() { Open(0); }
void SlotCtr::ShowPay() { Open(Var::SPIN_TYPE_PAY); }

/// `type` 0: the wheel that `Next` returns.
void SlotCtr::Open(int type) {
  auto* dialogs = DlgPanelCtr::Instance();
  auto* screen = dialogs ? dialogs->get<Slot3dUICtr>() : nullptr;
  auto* wheels = screen ? screen->node().get<SlotCtr>() : nullptr;
  if (!wheels || wheels->IsSpinning()) return;
  if (!type) type = wheels->Next();
  if (Slot3dCtr::Rows(type).empty())
    return logLine(LogLevel::Error, "SlotCtr", "the wheel's table is empty: " + std::to_string(type));
  wheels->ForceHide();  // a wheel may still be sliding out
  screen->ShowIn(kShow);
  wheels->Bring(type);
}

Ref<Slot3dCtr> SlotCtr::Wheel(int type) const {
  return type == Var::SPIN_TYPE_FREE       ? slotFree
         : type == Var::SPIN_TYPE_PAY      ? slotPay
         : type == Var::SPIN_TYPE_FESTIVAL ? slotFestival
                                           : Ref<Slot3dCtr>();
}

void SlotCtr::Bring(int type) {
  status_ = type;
  slotUICtr->ShowControls(type);
  Wheel(type)->Show();
}

bool SlotCtr::IsSpinning() const { return status_ && Wheel(status_)->IsSpinning(); }

void SlotCtr::Hide() {
  if (status_ && CanClose()) Wheel(std::exchange(status_, 0))->Hide();
}

void SlotCtr::ForceHide() {
  for (const auto& wheel : {slotFree, slotPay, slotFestival}) wheel->ForceHide();
  status_ = 0;
  if (const auto won = std::exchange(responseSpin_, nullptr)) TellInMenu(*this, *won);
}

// ---- a turn

int SlotCtr::Spins(int type) const {
  return (type == Var::SPIN_TYPE_FREE ? Assets().freeSpinTimes : Assets().festival_spin_times) -
         PendingSpins(type);
}

bool SlotCtr::CanPay() const {
  if (status_ != Var::SPIN_TYPE_PAY) return Spins(status_) > 0;
  return GameData::Instance().playerData.gem >= Var::SLOT_PRICE * (PendingSpins(status_) + 1);
}

void SlotCtr::Spin() {
  if (!status_ || IsSpinning()) return;
  if (IsOver()) return CheckSwitch();
  if (!CanPay()) return slotUICtr->ShowHowToPay(status_);
  responseSpin_ = nullptr;
  pendingSpins_[NetMgr::Instance().SpinRequest(status_, kBet)] = status_;
  Wheel(status_)->Spin();
}

/// The player's record already includes the prize. If the turn isn't on the screen any more, the menu shows
/// the prize.
void SlotCtr::ResponseSpin(const CCSpinResponse& answer, int asked) {
  const bool isGranted = Var::IsGranted(answer.result());
  if (isGranted) PoolData::onAchievementProgress.Invoke(PoolData::COUNTED_SPINS, 1);
  if (!asked && !pendingSpins_.empty()) asked = pendingSpins_.begin()->first;
  const bool isLast = !pendingSpins_.empty() && pendingSpins_.rbegin()->first == asked;
  // Answers arrive in order: there will be none for earlier requests.
  pendingSpins_.erase(pendingSpins_.begin(), pendingSpins_.upper_bound(asked));
  if (!isLast || !status_ || !Wheel(status_)->IsWaiting()) {
    if (isGranted) TellInMenu(*this, answer);
    return slotUICtr->Refresh();
  }
  if (isGranted) {
    responseSpin_ = std::make_shared<CCSpinResponse>(answer);
    Wheel(status_)->SetPrize(answer.id());
    slotUICtr->KeepSecret(RewardItem1::ConvertFrom(answer.item()));
  } else {
    Wheel(status_)->Stop();
    slotUICtr->ShowError("Request Failed", "You've already got your reward.");
  }
}

void SlotCtr::ShowAward() {
  // `responseSpin_` stays until the dialog opens: if a match begins before, the menu shows the prize later.
  const auto won = responseSpin_;
  const char* text = Dsp::REWARD_DSP_BONUS;
  if (won->result() == Var::RESULT_OK_INSTEAD)  // instead of a cue piece that the player can't use
    text = Assets().IsOwnCue(FragmentData::GetCueIdByFragmentId(won->item().id()))
               ? Dsp::REWARD_DSP_INSTEAD
               : "You have all four pieces of that cue already. Get it in the shop!";
  slotUICtr->ShowAward(RewardItem1::ConvertFrom(won->item()), text, [this] { CheckSwitch(); });
}

/// Returns whether the present wheel has to go: its last free spin was played, or its festival has ended.
bool SlotCtr::IsOver() const {
  return (status_ == Var::SPIN_TYPE_FREE && Spins(status_) < 1) ||
         (status_ == Var::SPIN_TYPE_FESTIVAL && !CanShowFestival());
}

/// If the present wheel has to go, shows the next wheel on the same screen.
void SlotCtr::CheckSwitch() {
  if (!IsOver()) return;
  Wheel(status_)->Hide();
  Bring(Next());
}
