#include "events/hamper/HamperGame.h"

#include "analytics/Flurry.h"
#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "events/hamper/HamperView.h"
#include "events/hamper/OpenHamperDlgCtr.h"
#include "net/NetMgr.h"
#include "proto/hampers.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr auto kTag = "HamperGame";
}  // namespace

bool HamperGame::Prize::IsBet() const { return item.Type == Var::ITEM_TYPE_CHMS_HAMPER_BET; }

HamperGame::HamperGame(const HamperKind& kind) : kind(kind) {
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { mayBeOpen_ = true; });
}

// ---- the entry

void HamperGame::Show(std::function<void()> opened) {
  entryOpened_ = std::move(opened);
  if (OpenHamperBoxCost()) return Enter();
  priceCame_.stop();
  priceCame_ = State().onChanged.AddListener(*this, [this] {
    if (!OpenHamperBoxCost()) return;
    priceCame_.stop();
    NetWaiting::Hide(*this);
    Enter();
  });
  NetWaiting::Show(*this, [this] { priceCame_.stop(); });
  NetMgr::Instance().GetActivityReqeust();
}

void HamperGame::Enter() {
  if (!mayBeOpen_) return OpenEntry();
  looks_ = true;
  NetWaiting::Show(*this, [this] { looks_ = false; });
  NetMgr::Instance().GetHamperRequest(Var::GET_HAMPER_TYPE_SYNC, kind.activity);
}

void HamperGame::OpenEntry() {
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
  waitingGetHamper_ = mayBeOpen_ = true;  // even if no answer arrives
  NetWaiting::Show(*this, [this] { waitingGetHamper_ = false; });
  NetMgr::Instance().GetHamperRequest(Var::GET_HAMPER_TYPE_OPEN_BOX, kind.activity);
}

// ---- the server's answers

template <class Answer>
void HamperGame::UpdateHamperModel(const Answer& answer) {
  step_ = answer.hamper().step();
  openCost_ = answer.open_cost().num();
  refreshCost_ = answer.refresh_cost().num();
  if (!answer.hamper().items().empty()) items_.clear();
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
  const bool isThere = State().Apply(answer);
  if (answer.type() != Var::GET_HAMPER_TYPE_SYNC) {
    mayBeOpen_ = true;
    if (!std::exchange(waitingGetHamper_, false)) return;  // too late: `Show` opens it the next time
    NetWaiting::Hide(*this);
    if (isThere) ShowBoard(answer);
    return;
  }
  mayBeOpen_ = isThere;
  if (std::exchange(looks_, false)) {
    NetWaiting::Hide(*this);
    const auto& hamper = answer.hamper();
    return isThere && hamper.step() < hamper.items_size() ? ShowBoard(answer) : OpenEntry();
  }
  if (!std::exchange(needSync_, false)) return;
  if (isThere) return Synced(answer);
  NetWaiting::Hide(*this);
  onGone.Invoke();
}

void HamperGame::ShowBoard(const CCGetHamperResponse& answer) {
  operation_ = wanted_ = OperationType::None;
  needSync_ = false;
  UpdateHamperModel(answer);
  if (const auto opened = std::exchange(entryOpened_, {})) opened();
  DlgPanelCtr::OpenAs<HamperView>(kind.board, *this);
}

/// Handles the server's state after a lost answer. If the state has changed, the request had arrived: the
/// card is turned now, and the player doesn't pay twice. Otherwise the request was lost, and the player's
/// next request is sent.
void HamperGame::Synced(const CCGetHamperResponse& answer) {
  const int step = step_;
  const auto prizes = items_;
  const auto lost = std::exchange(operation_, OperationType::None);
  const auto wanted = std::exchange(wanted_, OperationType::None);
  if (wanted != OperationType::None) NetWaiting::Hide(*this);
  UpdateHamperModel(answer);
  if (lost == OperationType::OpenCard && step_ > step) {
    NetMgr::Instance().GetPlayerData(GameData::Instance().playerData.id, 0, "");  // updates the gems
    return onCard.Invoke(std::nullopt);
  }
  if (lost == OperationType::Reset && items_ != prizes) {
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
    NetWaiting::Hide(*this);
    return onFailed.Invoke();
  }
  // The answer may be so late that its card has been turned already, and another card has been requested.
  const bool isTurned = answer.type() == Var::HANDLE_HAMPER_TYPE_OPEN && answer.hamper().step() <= step_;
  if (asked == OperationType::None || isTurned) return;
  operation_ = wanted_ = OperationType::None;
  needSync_ = false;
  NetWaiting::Hide(*this);
  UpdateHamperModel(answer);
  if (answer.type() == Var::HANDLE_HAMPER_TYPE_OPEN)
    onCard.Invoke(RewardItem1::ConvertFrom(answer.item().item()));
  else
    onReset.Invoke();
}

// ---- the player's requests

bool HamperGame::OpenCard() { return Ask(OperationType::OpenCard, openCost_); }
bool HamperGame::Reset() { return Ask(OperationType::Reset, refreshCost_); }

bool HamperGame::Ask(OperationType operation, int64_t gems) {
  if (GameData::Instance().playerData.gem < gems) {
    Flurry::LogStoreOpened(Flurry::CHARGESOURCE_OTHER);
    MenuLink::Open("gem store");
    return false;
  }
  if (!needSync_) {
    if (operation_ != OperationType::None) return false;
    Send(operation);
    return true;
  }
  wanted_ = operation;
  NetWaiting::Show(*this, [this] { OperationTimeOut(); });
  NetMgr::Instance().GetHamperRequest(Var::GET_HAMPER_TYPE_SYNC, kind.activity);
  return true;
}

void HamperGame::Send(OperationType operation) {
  operation_ = operation;
  NetWaiting::Show(*this, [this] { OperationTimeOut(); });
  NetMgr::Instance().HandleHamperRequest(
      operation == OperationType::OpenCard ? Var::HANDLE_HAMPER_TYPE_OPEN : Var::HANDLE_HAMPER_TYPE_REFRESH,
      kind.activity);
}

/// The server may have handled the request all the same. So its state is requested now and, if that isn't
/// answered either, before the player's next request.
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
  needSync_ = mayBeOpen_ = false;
}
