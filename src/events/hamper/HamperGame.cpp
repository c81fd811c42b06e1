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
#include "platform/Platform.h"
#include "proto/hampers.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr auto kTag = "HamperGame";

/// Requests the player's record, which contains the gems.
void RequestGems() {
  NetMgr::Instance().GetPlayerData(GameData::Instance().playerData.id, NetMgr::kSelf, "");
}
}  // namespace

bool HamperGame::Prize::IsMultiplier() const { return item.Type == Var::ITEM_TYPE_CHMS_HAMPER_BET; }

HamperGame::HamperGame(const HamperKind& kind) : kind(kind) {
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { mayHaveOpenHamper_ = true; });
}

// ---- before the board opens

void HamperGame::Show(std::function<void()> onOpened) {
  onOpened_ = std::move(onOpened);
  if (OpenHamperBoxCost()) return OpenBoardOrPriceDialog();
  priceListener_.stop();
  priceListener_ = State().onChanged.AddListener(*this, [this] {
    if (!OpenHamperBoxCost()) return;
    priceListener_.stop();
    NetWaiting::Hide(*this);
    OpenBoardOrPriceDialog();
  });
  NetWaiting::Show(*this, [this] { priceListener_.stop(); });
  NetMgr::Instance().GetActivityReqeust();
}

void HamperGame::OpenBoardOrPriceDialog() {
  if (!mayHaveOpenHamper_) return OpenPriceDialog();
  isCheckingOpenHamper_ = true;
  NetWaiting::Show(*this, [this] { isCheckingOpenHamper_ = false; });
  NetMgr::Instance().GetHamperRequest(Var::GET_HAMPER_TYPE_SYNC, kind.activity);
}

void HamperGame::OpenPriceDialog() {
  if (const auto onOpened = std::exchange(onOpened_, {})) onOpened();
  DlgPanelCtr::OpenAs<OpenHamperDlgCtr>(kind.priceDialog, *this);
}

bool HamperGame::NeedsTutorialHand() const {
  const auto* cost = OpenHamperBoxCost();
  const SettingData& settings = GameData::Instance().settingData;
  if (!kind.hasTutorialHand || !cost) return false;
  return cost->num == 0 ? !settings.freeHamperOpened : !settings.firstPayHamperOpend && Coins() >= cost->num;
}

void HamperGame::ShowHamper() {
  if (isBuyingHamper_) return;
  if (const auto* cost = OpenHamperBoxCost(); cost && kind.hasTutorialHand) {
    SettingData& settings = GameData::Instance().settingData;
    settings.freeHamperOpened = true;
    if (cost->num > 0) settings.firstPayHamperOpend = true;
  }
  isBuyingHamper_ = true;
  mayHaveOpenHamper_ = true;  // the server may open the hamper even if its answer doesn't arrive
  NetWaiting::Show(*this, [this] { isBuyingHamper_ = false; });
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

int HamperGame::Multiplier() const {
  int multiplier = 1;
  for (int i = step_ - 1; i >= 0 && items_[size_t(i)].IsMultiplier(); --i)
    multiplier *= int(items_[size_t(i)].item.Num);
  return multiplier;
}

void HamperGame::ResponseGetHamper(const CCGetHamperResponse& answer) {
  if (answer.activity_id() != kind.activity) return;
  const bool hasHamper = State().Apply(answer);
  // A refusal may have no type. Then it answers the request that is running.
  const bool isSync = answer.type() == Var::GET_HAMPER_TYPE_SYNC || (!hasHamper && !isBuyingHamper_);
  if (!isSync) {
    mayHaveOpenHamper_ = true;
    if (!std::exchange(isBuyingHamper_, false)) return;  // too late: the next `Show` opens the board
    NetWaiting::Hide(*this);
    if (hasHamper) return ShowBoard(answer);
    // The price or the player's vouchers have changed: request them.
    Platform::ToastShort("Request is invalid.");
    return NetMgr::Instance().GetActivityReqeust();
  }
  mayHaveOpenHamper_ = hasHamper;
  if (std::exchange(isCheckingOpenHamper_, false)) {
    NetWaiting::Hide(*this);
    const auto& hamper = answer.hamper();
    return hasHamper && hamper.step() < hamper.items_size() ? ShowBoard(answer) : OpenPriceDialog();
  }
  if (!std::exchange(needSync_, false)) return;
  if (hasHamper) return HandleSync(answer);
  NetWaiting::Hide(*this);
  onGone.Invoke();
}

void HamperGame::ShowBoard(const CCGetHamperResponse& answer) {
  operation_ = nextOperation_ = OperationType::None;
  needSync_ = false;
  UpdateHamperModel(answer);
  if (const auto onOpened = std::exchange(onOpened_, {})) onOpened();
  DlgPanelCtr::OpenAs<HamperView>(kind.boardDialog, *this);
}

/// Handles the server's state after a lost answer. If the state has changed, the server has carried out the
/// request: the card is turned now, and the player doesn't pay twice. Otherwise the request was lost, and the
/// player's next request is sent.
void HamperGame::HandleSync(const CCGetHamperResponse& answer) {
  const int stepBefore = step_;
  const auto itemsBefore = items_;
  const auto lost = std::exchange(operation_, OperationType::None);
  const auto next = std::exchange(nextOperation_, OperationType::None);
  // The waiting overlay is only visible if the player has made another request; see `Request`.
  if (next != OperationType::None) NetWaiting::Hide(*this);
  UpdateHamperModel(answer);
  if (lost == OperationType::OpenCard && step_ > stepBefore) {
    RequestGems();
    return onCard.Invoke(std::nullopt);
  }
  if (lost == OperationType::Reset && items_ != itemsBefore) {
    RequestGems();
    return onReset.Invoke();
  }
  if (next != OperationType::None) Send(next);
}

void HamperGame::ResponseHandleHamper(const CCHandleHamperResponse& answer) {
  if (answer.activity_id() != kind.activity) return;
  const auto requested = operation_;
  if (answer.type() == Var::HANDLE_HAMPER_TYPE_DROP) return void(State().Apply(answer));
  if (!State().Apply(answer)) {
    if (requested == OperationType::None) return;
    operation_ = OperationType::None;
    NetWaiting::Hide(*this);
    RequestGems();  // the player may have spent them on another device
    return onFailed.Invoke();
  }
  // A late answer may be about a card that has been turned already, while another card is requested.
  const bool isTurned = answer.type() == Var::HANDLE_HAMPER_TYPE_OPEN && answer.hamper().step() <= step_;
  if (requested == OperationType::None || isTurned) return;
  operation_ = nextOperation_ = OperationType::None;
  needSync_ = false;
  NetWaiting::Hide(*this);
  UpdateHamperModel(answer);
  if (answer.type() == Var::HANDLE_HAMPER_TYPE_OPEN)
    onCard.Invoke(RewardItem1::ConvertFrom(answer.item().item()));
  else
    onReset.Invoke();
}

// ---- the player's requests

bool HamperGame::OpenCard() { return Request(OperationType::OpenCard, openCost_); }
bool HamperGame::Reset() { return Request(OperationType::Reset, refreshCost_); }

bool HamperGame::Request(OperationType operation, int64_t gems) {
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
  nextOperation_ = operation;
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

/// Called when the server hasn't answered a request. It may have handled the request nevertheless. So this
/// requests the server's state. If that isn't answered either, `Request` requests it again before the
/// player's next operation.
void HamperGame::OperationTimeOut() {
  Debuger::Log(
      kTag, "The server has not answered. Requesting its state, to see whether it has handled the request.");
  needSync_ = true;
  nextOperation_ = OperationType::None;
  onFailed.Invoke();
  NetMgr::Instance().GetHamperRequest(Var::GET_HAMPER_TYPE_SYNC, kind.activity);
}

void HamperGame::Quit() {
  NetMgr::Instance().HandleHamperRequest(Var::HANDLE_HAMPER_TYPE_DROP, kind.activity);
  operation_ = nextOperation_ = OperationType::None;
  needSync_ = mayHaveOpenHamper_ = false;
}
