#include "events/hamper/HamperGame.h"

#include "core/log/Debuger.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "events/hamper/HamperView.h"
#include "events/hamper/OpenHamperDlgCtr.h"
#include "net/NetMgr.h"
#include "proto/hampers.h"
#include "ui/MenuDoor.h"
#include "ui/host/UIMgr2D.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr auto kTag = "HamperGame";

Ref<NetWaiting> Waiting() { return UIMgr2D::Exists() ? UIMgr2D::Instance().get<NetWaiting>() : nullptr; }
void StopWaiting() {
  if (const auto waiting = Waiting()) waiting->Hide();
}
}  // namespace

bool HamperGame::Prize::IsBet() const { return item.Type == Var::ITEM_TYPE_CHMS_HAMPER_BET; }

// ---- the way in

void HamperGame::Show(std::function<void()> opened) {
  entryOpened_ = std::move(opened);
  if (OpenHamperBoxCost()) return OpenEntry();
  waitingPrice_ = true;
  priceCame_.disconnect();
  priceCame_ = State().onChanged.AddListener(*this, [this] {
    if (!waitingPrice_ || !OpenHamperBoxCost()) return;
    StopWaiting();
    OpenEntry();
  });
  if (const auto waiting = Waiting()) waiting->Show([this] { waitingPrice_ = false; });
  NetMgr::Instance().GetActivityReqeust(true);
}

void HamperGame::OpenEntry() {
  waitingPrice_ = false;
  if (const auto opened = std::exchange(entryOpened_, {})) opened();
  DlgPanelCtr::OpenAs<OpenHamperDlgCtr>(kind.entry, *this);
}

bool HamperGame::Points() const {
  const auto* cost = OpenHamperBoxCost();
  const SettingData& done = GameData::Instance().settingData;
  if (!kind.pointsTheWay || !cost) return false;
  return cost->num == 0 ? !done.freeHamperOpened : !done.firstPayHamperOpend && Coins() >= cost->num;
}

void HamperGame::ShowHamper() {
  if (waitingGetHamper_) return;
  if (const auto* cost = OpenHamperBoxCost(); cost && kind.pointsTheWay) {
    SettingData& done = GameData::Instance().settingData;
    done.freeHamperOpened = true;
    if (cost->num > 0) done.firstPayHamperOpend = true;
  }
  waitingGetHamper_ = true;
  const auto waiting = Waiting();
  if (waiting)
    waiting->Show([this] {
      waitingGetHamper_ = false;
      getHamperFailed_ = !getHamperFailed_;  // it may have been paid for: next time look first
    });
  NetMgr::Instance().GetHamperRequest(
      getHamperFailed_ ? Var::GET_HAMPER_TYPE_SYNC : Var::GET_HAMPER_TYPE_OPEN_BOX, kind.activity);
}

// ---- what the server says

template <class Answer>
void HamperGame::UpdateHamperModel(const Answer& answer) {
  step_ = answer.hamper().step();
  resets_ = answer.hamper().reset_times();
  openCost_ = answer.open_cost().num();
  refreshCost_ = answer.refresh_cost().num();
  if (answer.hamper().items().empty()) return;
  items_.clear();
  for (const auto& card : answer.hamper().items())
    items_.push_back({RewardItem1::ConvertFrom(card.item()), card.item_level()});
  step_ = std::clamp(step_, 0, int(items_.size()));
}

int HamperGame::Bet() const {
  int bet = 1;
  for (int i = step_ - 1; i >= 0 && items_[size_t(i)].IsBet(); --i) bet *= int(items_[size_t(i)].item.Num);
  return bet;
}

void HamperGame::ResponseGetHamper(const CCGetHamperResponse& answer) {
  if (answer.activity_id() != kind.activity) return;
  if (!State().Apply(answer)) {
    StopWaiting();
    // Looked for a hamper that had never been opened: then one is opened now
    const bool again = waitingGetHamper_ && answer.type() == Var::GET_HAMPER_TYPE_SYNC;
    const bool synced = needSync_ && !waitingGetHamper_;
    waitingGetHamper_ = getHamperFailed_ = needSync_ = false;
    if (again) return ShowHamper();
    if (synced) onGone.Invoke();
    return;
  }
  if (!waitingGetHamper_) {
    if (answer.type() == Var::GET_HAMPER_TYPE_SYNC) Synced(answer);
    return;
  }
  StopWaiting();
  waitingGetHamper_ = getHamperFailed_ = needSync_ = false;
  operation_ = wanted_ = OperationType::None;
  ShowBoard(answer);
}

void HamperGame::ShowBoard(const CCGetHamperResponse& answer) {
  UpdateHamperModel(answer);
  DlgPanelCtr::OpenAs<HamperView>(kind.board, *this);
}

/// An answer got lost on the way. When the server has gone on since, it was the answer only: its card is
/// turned now, and nothing is paid twice. Else the request never came, and the player's new wish is sent.
void HamperGame::Synced(const CCGetHamperResponse& answer) {
  if (!needSync_) return;
  needSync_ = false;
  const int step = step_, resets = resets_;
  const auto lost = std::exchange(operation_, OperationType::None);
  const auto wanted = std::exchange(wanted_, OperationType::None);
  if (wanted != OperationType::None) StopWaiting();
  UpdateHamperModel(answer);
  if (lost == OperationType::OpenCard && step_ > step) {
    NetMgr::Instance().GetPlayerData(GameData::Instance().playerData.id, 0, "");  // the gems that it took
    return onCard.Invoke(std::nullopt);
  }
  if (lost == OperationType::Reset && resets_ > resets) {
    NetMgr::Instance().GetPlayerData(GameData::Instance().playerData.id, 0, "");
    return onReset.Invoke();
  }
  if (wanted != OperationType::None) Send(wanted);
}

void HamperGame::ResponseHandleHamper(const CCHandleHamperResponse& answer) {
  if (answer.activity_id() != kind.activity) return;
  const auto asked = operation_;
  if (answer.type() == Var::HANDLE_HAMPER_TYPE_DROP) return void(State().Apply(answer));
  if (!State().Apply(answer)) {
    if (asked == OperationType::None) return;
    operation_ = OperationType::None;
    StopWaiting();
    return onFailed.Invoke();
  }
  // One that came so late that its card was turned already
  if (asked == OperationType::None) return;
  operation_ = wanted_ = OperationType::None;
  needSync_ = false;
  StopWaiting();
  UpdateHamperModel(answer);
  if (answer.type() == Var::HANDLE_HAMPER_TYPE_OPEN)
    onCard.Invoke(RewardItem1::ConvertFrom(answer.item().item()));
  else
    onReset.Invoke();
}

// ---- what the player wants

bool HamperGame::OpenCard() { return Ask(OperationType::OpenCard, openCost_); }
bool HamperGame::Reset() { return Ask(OperationType::Reset, refreshCost_); }

bool HamperGame::Ask(OperationType operation, int64_t gems) {
  if (GameData::Instance().playerData.gem < gems) {
    MenuDoor::Open("gem store");
    return false;
  }
  if (!needSync_) {
    if (operation_ != OperationType::None) return false;
    Send(operation);
    return true;
  }
  wanted_ = operation;
  if (const auto waiting = Waiting()) waiting->Show([this] { OperationTimeOut(); });
  NetMgr::Instance().GetHamperRequest(Var::GET_HAMPER_TYPE_SYNC, kind.activity);
  return true;
}

void HamperGame::Send(OperationType operation) {
  operation_ = operation;
  if (const auto waiting = Waiting()) waiting->Show([this] { OperationTimeOut(); });
  NetMgr::Instance().HandleHamperRequest(
      operation == OperationType::OpenCard ? Var::HANDLE_HAMPER_TYPE_OPEN : Var::HANDLE_HAMPER_TYPE_REFRESH,
      kind.activity);
}

/// The request may have been carried out all the same: the hamper is looked at now and, if nothing comes of
/// that either, before the next wish.
void HamperGame::OperationTimeOut() {
  Debuger::Log(kTag, "no answer: is there another card, or other prizes?");
  needSync_ = true;
  wanted_ = OperationType::None;
  onFailed.Invoke();
  NetMgr::Instance().GetHamperRequest(Var::GET_HAMPER_TYPE_SYNC, kind.activity);
}

void HamperGame::Quit() {
  NetMgr::Instance().HandleHamperRequest(Var::HANDLE_HAMPER_TYPE_DROP, kind.activity);
  operation_ = wanted_ = OperationType::None;
  needSync_ = false;
}
