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
#include "proto/player.h"
#include "proto/wheels.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr float kFadeInSeconds = 0.4f;
constexpr int kBet = 2;        // the server expects this number with each turn
constexpr int kNextWheel = 0;  // for `OpenScreen`: the wheel that `NextWheel` returns

const AssetData& Assets() { return GameData::Instance().assetData; }

/// Shows a prize in the menu. Call if the player hasn't seen the wheel stop on it.
void ShowPrizeInMenu(const Alive& owner, const CCSpinResponse& answer) {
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
  net.onRefreshAfterLogin.AddListener(*this, [this] {
    pendingSpins_.clear();
    slotUICtr->Refresh();
  });
  // This record already includes the spins that were requested before it. Their answers may never arrive.
  net.messages.On(CodeOf<CCGetPlayerDataResponse>, *this, [this](const NetMessage& message) {
    if (message.As<CCGetPlayerDataResponse>().type() != NetMgr::kSelf || IsSpinning()) return;
    pendingSpins_.erase(pendingSpins_.begin(), pendingSpins_.lower_bound(message.RequestNumber()));
    slotUICtr->Refresh();
  });
  for (const auto& wheel : {slotFree, slotPay, slotFestival}) {
    wheel->onRowPointed = [this](const SlotData& row) { slotUICtr->UpdatePointing(row); };
    wheel->onPrizeReached = [this] { ShowAward(); };
    wheel->onOverTime = [this] {
      NetMgr::Instance().RefreshPlayerData();  // the server may have given the prize
      slotUICtr->ShowError(Dsp::NO_ANSWER,
                           "Where the wheel stands doesn't count. What you have won is yours.");
    };
  }
}

// ---- choosing the wheel

/// Returns whether there is a festival's wheel. After the festival, the wheel stays until the player has used
/// all spins for it. The festival's cue must be downloaded, because the screen shows it.
bool SlotCtr::CanShowFestival() const {
  const auto& festivals = GameData::Instance().playerData.other_data.festivalActivityDatas;
  const ActivityData* activity = festivals.empty() ? nullptr : ActivityData::GetData(festivals.front().id);
  if (!activity || Slot3dCtr::Rows(Var::SPIN_TYPE_FESTIVAL).empty()) return false;
  if (TimeUtil::CurrentTimeMills_Server() >= festivals.front().endTime &&
      SpinsLeft(Var::SPIN_TYPE_FESTIVAL) <= 0)
    return false;
  return activity->RewardType != Var::ITEM_TYPE_CUE || ObjResourceMgr::IsCueExist(activity->RewardId);
}

int SlotCtr::NextWheel() const {
  return SpinsLeft(Var::SPIN_TYPE_FREE) > 0 ? Var::SPIN_TYPE_FREE
         : CanShowFestival()                ? Var::SPIN_TYPE_FESTIVAL
                                            : Var::SPIN_TYPE_PAY;
}

void SlotCtr::Show() { OpenScreen(kNextWheel); }
void SlotCtr::ShowPay() { OpenScreen(Var::SPIN_TYPE_PAY); }

/// Opens the screen with a wheel. `type`: Var::SPIN_TYPE_... or `kNextWheel`.
void SlotCtr::OpenScreen(int type) {
  auto* dialogs = DlgPanelCtr::Instance();
  auto* screen = dialogs ? dialogs->get<Slot3dUICtr>() : nullptr;
  auto* wheels = screen ? screen->node().get<SlotCtr>() : nullptr;
  if (!wheels || wheels->IsSpinning()) return;
  if (type == kNextWheel) type = wheels->NextWheel();
  if (Slot3dCtr::Rows(type).empty())
    return logLine(LogLevel::Error, "SlotCtr",
                   "the table of this wheel is empty: spin type " + std::to_string(type));
  wheels->ForceHide();  // a wheel may still be sliding out
  screen->ShowIn(kFadeInSeconds);
  wheels->ShowWheel(type);
}

Ref<Slot3dCtr> SlotCtr::Wheel(int type) const {
  return type == Var::SPIN_TYPE_FREE       ? slotFree
         : type == Var::SPIN_TYPE_PAY      ? slotPay
         : type == Var::SPIN_TYPE_FESTIVAL ? slotFestival
                                           : Ref<Slot3dCtr>();
}

void SlotCtr::ShowWheel(int type) {
  shownWheel_ = type;
  slotUICtr->ShowControls(type);
  Wheel(type)->Show();
}

bool SlotCtr::IsSpinning() const { return shownWheel_ && Wheel(shownWheel_)->IsSpinning(); }

void SlotCtr::Hide() {
  if (shownWheel_ && CanClose()) Wheel(std::exchange(shownWheel_, 0))->Hide();
}

void SlotCtr::ForceHide() {
  for (const auto& wheel : {slotFree, slotPay, slotFestival}) wheel->ForceHide();
  shownWheel_ = 0;
  if (const auto won = std::exchange(unshownAnswer_, nullptr)) ShowPrizeInMenu(*this, *won);
}

// ---- a turn

int SlotCtr::SpinsLeft(int type) const {
  return (type == Var::SPIN_TYPE_FREE ? Assets().freeSpinTimes : Assets().festival_spin_times) -
         PendingSpins(type);
}

bool SlotCtr::CanPay() const {
  if (shownWheel_ != Var::SPIN_TYPE_PAY) return SpinsLeft(shownWheel_) > 0;
  return GameData::Instance().playerData.gem >= Var::SLOT_PRICE * (PendingSpins(shownWheel_) + 1);
}

void SlotCtr::Spin() {
  if (!shownWheel_ || IsSpinning()) return;
  if (MustSwitchWheel()) return SwitchWheelIfNeeded();
  if (!CanPay()) return slotUICtr->ShowHowToPay(shownWheel_);
  unshownAnswer_ = nullptr;
  pendingSpins_[NetMgr::Instance().SpinRequest(shownWheel_, kBet)] = shownWheel_;
  Wheel(shownWheel_)->Spin();
}

/// The player's record already includes the prize. If the wheel of this turn isn't visible any more, the menu
/// shows the prize.
void SlotCtr::ResponseSpin(const CCSpinResponse& answer, int request) {
  const bool isGranted = Var::IsGranted(answer.result());
  if (isGranted) PoolData::onAchievementProgress.Invoke(PoolData::COUNTED_SPINS, 1);
  if (!request && !pendingSpins_.empty()) request = pendingSpins_.begin()->first;
  const bool isLast = !pendingSpins_.empty() && pendingSpins_.rbegin()->first == request;
  // Answers arrive in order, so earlier requests won't be answered any more.
  pendingSpins_.erase(pendingSpins_.begin(), pendingSpins_.upper_bound(request));
  if (!isLast || !shownWheel_ || !Wheel(shownWheel_)->IsWaiting()) {
    if (isGranted) ShowPrizeInMenu(*this, answer);
    return slotUICtr->Refresh();
  }
  if (isGranted) {
    unshownAnswer_ = std::make_shared<CCSpinResponse>(answer);
    Wheel(shownWheel_)->SetPrize(answer.id());
    slotUICtr->HidePrizeFromBalances(RewardItem1::ConvertFrom(answer.item()));
  } else {
    Wheel(shownWheel_)->Stop();
    slotUICtr->ShowError("Request Failed", "You've already got your reward.");
  }
}

void SlotCtr::ShowAward() {
  // `unshownAnswer_` stays until the dialog opens. If a match begins before that, the menu shows the prize
  // later.
  const auto answer = unshownAnswer_;
  const char* text = Dsp::REWARD_DSP_BONUS;
  // RESULT_OK_INSTEAD: the player has no use for the cue piece that was won, and gets another prize. The
  // other prize still has the id of the piece.
  if (answer->result() == Var::RESULT_OK_INSTEAD)
    text = Assets().IsOwnCue(FragmentData::GetCueIdByFragmentId(answer->item().id()))
               ? Dsp::REWARD_DSP_INSTEAD
               : "You have all four pieces of that cue already. Get it in the shop!";
  slotUICtr->ShowAward(RewardItem1::ConvertFrom(answer->item()), text, [this] { SwitchWheelIfNeeded(); });
}

/// Returns whether another wheel must replace the present wheel: the last free spin was played, or the
/// festival's wheel isn't available any more.
bool SlotCtr::MustSwitchWheel() const {
  return (shownWheel_ == Var::SPIN_TYPE_FREE && SpinsLeft(shownWheel_) < 1) ||
         (shownWheel_ == Var::SPIN_TYPE_FESTIVAL && !CanShowFestival());
}

void SlotCtr::SwitchWheelIfNeeded() {
  if (!MustSwitchWheel()) return;
  Wheel(shownWheel_)->Hide();
  ShowWheel(NextWheel());
}
