#include "events/festival/FestivalModule.h"

#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "core/time/TimeUtil.h"
#include "data/downloads/ResourcesCtr.h"
#include "data/resources/ObjResourceMgr.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalView.h"
#include "events/festival/PrizeExchange.h"
#include "events/festival/UIFestivalBtn.h"
#include "net/NetMgr.h"
#include "platform/Payment.h"
#include "platform/Platform.h"
#include "proto/activities.h"
#include "ui/MenuLink.h"
#include "ui/UIMsgBox.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr int kGreatPrizeCue = 10005;  // without the images of this cue, the festival isn't available
const HamperKind kHamper{.activity = FestivalModel::kActivity,
                         .coinType = Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN,
                         .coinName = "gingerbread",
                         .priceName = Var::ACT_TN_OPEN_HAMPERBOX_0_5,
                         .imagePrefix = "MidsummerAtlas:Xmas_",
                         .priceDialog = "FestivalOpenHamperDlg",
                         .boardDialog = "FestivalHamperView"};

int64_t Now() { return TimeUtil::CurrentTimeMills_Server(); }
/// Returns how many of each letter the player has.
std::vector<int64_t> LetterCounts() {
  std::vector<int64_t> counts;
  for (size_t letter = 0; letter < Var::CUR_LETTES.size(); ++letter)
    counts.push_back(FestivalModel::LetterNum(int(letter)));
  return counts;
}
}  // namespace

FestivalModule* FestivalModule::Get() { return ModuleManager::Instance().GetModule<FestivalModule>(); }

FestivalModule::FestivalModule() : hamper_(kHamper) {
  MESSAGE_HANDLERS(Show, ShowHamper, GetActivityResponse, ResponseGetActivityContent,
                   ResponseGetActivityExchange, ResponseOpenActivityBox, ResponseGoodsDeal, ResponseGetHamper,
                   ResponseHandleHamper)
}

void FestivalModule::Create(const Args& args) {
  BusinessModule::Create(args);
  // The festival appears in the menu when the server lists it and its images are downloaded. After an offline
  // start, the images may arrive later than the list.
  ResourcesCtr::Instance().onLoaded.AddListener(*this, [] { UIFestivalBtn::UpdateMenuLink(); });
  FestivalModel::State().onChanged.AddListener(*this, [] { UIFestivalBtn::UpdateMenuLink(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] {
    onRewards_ = {};
    letterCountsBeforeBox_.clear();
    FestivalModel::hiddenLetters.clear();
  });
}

// ---- what can be done now

bool FestivalModule::IsListedAndDownloaded() const {
  return FestivalModel::State().IsListed() && ObjResourceMgr::IsCueExist(kGreatPrizeCue);
}
bool FestivalModule::IsFestivalAvailable() const {
  return IsListedAndDownloaded() && Now() < FestivalModel::State().EndTime();
}
bool FestivalModule::CanExchangePrize() const {
  return IsListedAndDownloaded() && Now() < FestivalModel::State().ExchangeEndTime();
}

int FestivalModule::CheckFestivalStatus(bool showWarning) const {
  constexpr auto kTitle = "The festival is over";
  if (IsFestivalAvailable()) return kRunning;
  if (CanExchangePrize()) {
    if (showWarning) UIAPI::ShowMsgBox(kTitle, "You can still exchange your letters for prizes.", "OK");
    return kOnlyExchange;
  }
  if (showWarning && FestivalModel::State().WasReceived())
    UIAPI::ShowMsgBox(kTitle, "The time to exchange letters for prizes is over, too.", "OK");
  return kUnavailable;
}

void FestivalModule::Show(const Arg&) { DlgPanelCtr::Open<FestivalView>(0.5f); }

// ---- the player's requests

void FestivalModule::StartWaiting(RewardsCallback onRewards, int request) {
  onRewards_ = std::move(onRewards);
  request_ = request;
  NetWaiting::Show(*this, [this] { onRewards_ = {}; });
}

void FestivalModule::HandleMissingCoins() {
  Platform::ToastShort("You need more festival coins.");
  if (Payment::Current()) MenuLink::Open("coin store");
}

void FestivalModule::OpenLetterBox(RewardsCallback onRewards) {
  const int64_t cost = FestivalModel::OpenLetterBoxCost();
  if (onRewards_ || cost < 0) return;
  if (FestivalModel::CoinNum() < cost) return HandleMissingCoins();
  letterCountsBeforeBox_ = LetterCounts();
  boxConnection_ = NetMgr::Instance().ConnectionId();
  boxRequest_ = NetMgr::Instance().OpenActivityBoxRequest(FestivalModel::kActivity, /*boxId=*/0);
  StartWaiting(std::move(onRewards), boxRequest_);
}

void FestivalModule::BuyOrSellLetters(const std::vector<std::pair<int, int>>& deals,
                                      RewardsCallback onRewards) {
  if (onRewards_ || deals.empty()) return;
  std::vector<ActivityGoodsDealItem> items;
  for (const auto& [id, num] : deals) items.push_back({id, num});
  StartWaiting(std::move(onRewards),
               NetMgr::Instance().ActivityGoodsDealRequest(FestivalModel::kActivity, items));
}

// ---- the server's answers

void FestivalModule::GetActivityResponse(const std::shared_ptr<const CCGetActivityResponse>& answer) {
  if (!FestivalModel::State().Apply(*answer)) return;
  const bool isNewConnection = boxConnection_ != NetMgr::Instance().ConnectionId();
  if (isNewConnection) ShowLettersOfLostAnswer();
}

/// Shows the letters from a box whose answer was lost with the connection. Rebuilds the answer from the
/// letters that the player has got since the request. Does nothing if no answer was lost.
void FestivalModule::ShowLettersOfLostAnswer() {
  const auto before = std::exchange(letterCountsBeforeBox_, {}), now = LetterCounts();
  const auto answer = std::make_shared<CCOpenActivityBoxResponse>();
  answer->set_activity_id(FestivalModel::kActivity);
  for (size_t letter = 0; letter < before.size(); ++letter)
    for (int64_t added = now[letter] - before[letter]; added > 0; --added) {
      auto& item = *answer->add_items();
      item.set_type(Var::FESTIVAL_ITEM_TYPE_ALPHABET);
      item.set_id(int(letter));
      item.set_num(1);
    }
  if (!answer->items().empty()) ResponseOpenActivityBox(answer, boxRequest_);
}

/// The player has earned festival coins: shows them at the edge of the screen.
void FestivalModule::ResponseGetActivityContent(
    const std::shared_ptr<const CCHandleActivityContentResponse>& answer) {
  if (!FestivalModel::State().Apply(*answer)) return;
  if (auto* counters = ShowingWidgetMgr::Instance())
    for (const auto& item : answer->items())
      if (item.num() > 0) counters->ShowWidget(item.type(), item.id(), item.num());
}

void FestivalModule::ResponseGetActivityExchange(
    const std::shared_ptr<const CCHandleActivityExchangeResponse>& answer) {
  if (answer->activity_id() != FestivalModel::kActivity) return;
  FestivalModel::State().Apply(*answer);
  PrizeExchange::HandleAnswer(*answer);
}

/// Ends the request, and passes its rewards to the callback. If the player doesn't wait for them any more,
/// the next menu shows them.
template <class Answer>
void FestivalModule::FinishRequest(const Answer& answer, int request) {
  if (answer.activity_id() != FestivalModel::kActivity) return;
  const auto onRewards = IsWaitingFor(request) ? std::exchange(onRewards_, {}) : RewardsCallback();
  if (onRewards) NetWaiting::Hide(*this);
  if (answer.result() != Var::RESULT_OK) {
    if (onRewards) Platform::ToastShort("Request is invalid.");
    return NetMgr::Instance().GetActivityReqeust();  // the refusal means that the page shows outdated data
  }
  const auto rewards = RewardItem1::ConvertFrom(answer.items());
  if (onRewards) return onRewards(rewards);
  DlgQueue::Add(*this, [rewards] { return PrizeExchange::ShowRewards(rewards); });
}

void FestivalModule::ResponseOpenActivityBox(const std::shared_ptr<const CCOpenActivityBoxResponse>& answer,
                                             int request) {
  letterCountsBeforeBox_.clear();
  // While the player watches the box open, no screen may show its letters yet.
  if (IsWaitingFor(request) && answer->result() == Var::RESULT_OK)
    for (const auto& item : answer->items())
      if (item.type() == Var::FESTIVAL_ITEM_TYPE_ALPHABET) FestivalModel::hiddenLetters.push_back(item.id());
  FestivalModel::State().Apply(*answer);
  FinishRequest(*answer, request);
}

void FestivalModule::ResponseGoodsDeal(const std::shared_ptr<const CCActivityGoodsDealResponse>& answer,
                                       int request) {
  FestivalModel::State().Apply(*answer);
  FinishRequest(*answer, request);
}
