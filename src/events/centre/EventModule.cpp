#include "events/centre/EventModule.h"

#include <algorithm>

#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/SettingData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "engine/tween/Tween.h"
#include "events/centre/DailyTaskView.h"
#include "events/centre/EventModel.h"
#include "events/centre/EventView.h"
#include "events/festival/PrizeExchange.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/activities.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"

namespace {
/// Returns whether the last win was in a match whose table the player doesn't see. Such a win has no banner,
/// but the banner for an earlier win may still follow.
bool IsWonWithoutTable() {
  const GameData& data = GameData::Instance();
  // `outPlayWinData` is valid if the match has ended before the player reached its table. In a tournament,
  // the bracket shows the result; otherwise the table opens and shows it.
  if (data.netData.outPlayWinData.isValid) return data.poolData.isTour;
  return !GameMgr::Instance().IsInPlay();
}

/// Returns whether today's win number `win` reaches a step of a tier, not its end. Only the banner shows the
/// prize of a step. The great prize at the end of a tier also has a dialog.
bool IsStepOfTier(int win) {
  const TierModel tier = TierModel::Current(win - 1);  // the tier to which this win was added
  return tier.data &&
         std::ranges::count(tier.data->PreWinRewardDatas, win, &EventDailyWinRewardData::m_TargetNum) > 0;
}
}  // namespace

EventModule* EventModule::Get() { return ModuleManager::Instance().GetModule<EventModule>(); }

EventModule::EventModule() {
  MESSAGE_HANDLERS(Show, GetEventDataResponse, UpdateActivityContentResponse, GetRefreshDailyTaskResponse,
                   GetWinResponse)
}

void EventModule::Create(const Args& args) {
  BusinessModule::Create(args);
  // Requests all activities at once: the festivals use the same answer.
  GlobalEvent::onLoginSuccess.AddListener(*this, [] { NetMgr::Instance().GetActivityReqeust(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] {
    StopWaiting();
    win_.reset();
    winWithBanner_ = 0;
  });
  EventModel::State().onChanged.AddListener(
      *this, [] { MenuLink::SetBadge("daily tasks", EventModel::AllUnclaimed()); });
}

// ---- the player's requests

void EventModule::StartWaiting(Request request, int id) {
  pendingRequest_ = request;
  requestedId_ = id;
  NetWaiting::Show(*this, [this] { pendingRequest_ = Request::None; });
}

void EventModule::StopWaiting() {
  pendingRequest_ = Request::None;
  NetWaiting::Hide(*this);
}

void EventModule::Show(const Arg&) {
  if (EventModel::State().WasReceived()) {
    // If the server doesn't say when new tasks arrive, they may have arrived already.
    if (EventModel::State().NextRefreshTime() == 0) NetMgr::Instance().GetActivityReqeust();
    return void(DlgPanelCtr::Open<EventView>(0.1f));
  }
  StartWaiting(Request::Show);
  NetMgr::Instance().GetActivityReqeust();
}

void EventModule::Collect(int contentId) {
  StartWaiting(Request::Collect, contentId);
  NetMgr::Instance().HandleActivityContentRequest(Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD,
                                                  EventModel::kActivity, {contentId});
}

void EventModule::Refresh(int task) {
  StartWaiting(Request::Refresh, task);
  NetMgr::Instance().RefreshComDailyActContentReqeust(task);
}

/// Called when the server refuses a request. Then the page shows outdated data, so this requests new data.
void EventModule::HandleRefusal() {
  StopWaiting();
  Platform::ToastShort("Request is invalid.");
  NetMgr::Instance().GetActivityReqeust();
}

// ---- the server's answers

void EventModule::GetEventDataResponse(const std::shared_ptr<const CCGetActivityResponse>& answer) {
  EventModel::State().Apply(*answer);
  if (pendingRequest_ != Request::Show || !EventModel::State().WasReceived()) return;
  StopWaiting();
  Show({});
}

/// The server also sends this message whenever a task or an event makes progress. So only the record of the
/// requested prize ends the waiting.
void EventModule::UpdateActivityContentResponse(
    const std::shared_ptr<const CCHandleActivityContentResponse>& answer) {
  if (answer->activity_id() != EventModel::kActivity) return;
  if (!EventModel::State().Apply(*answer)) {
    if (pendingRequest_ == Request::Collect) HandleRefusal();
    return;
  }
  const auto& records = answer->content_data_items();
  const bool isRequested = pendingRequest_ == Request::Collect &&
                           std::any_of(records.begin(), records.end(), [this](auto& record) {
                             return record.id() == requestedId_ && record.rewarded();
                           });
  if (isRequested) StopWaiting();
  if (answer->items().empty()) return;
  const auto show = [rewards = RewardItem1::ConvertFrom(answer->items())] {
    return PrizeExchange::ShowRewards(rewards);
  };
  // The banner at the table shows the prize of this step, or has already shown it. So the prize needs no
  // dialog.
  if (!isRequested && EventModel::State().WinsToday() == winWithBanner_ && IsStepOfTier(winWithBanner_)) {
    winWithBanner_ = 0;
    return;
  }
  if (!isRequested) return DlgQueue::Add(*this, show);
  // The dialog opens when the task has disappeared from the list.
  after(*this, DailyTaskView::kDisappearSeconds, [this, show] { DlgQueue::AddAnswerDialog(*this, show); });
}

void EventModule::GetRefreshDailyTaskResponse(
    const std::shared_ptr<const CCRefreshComDailyActContentResponse>& answer) {
  const bool isDone = EventModel::State().Apply(*answer);
  if (pendingRequest_ == Request::Refresh) isDone ? StopWaiting() : HandleRefusal();
}

void EventModule::GetWinResponse(const std::shared_ptr<const CCDailyWinReward>& reward) {
  // After a win without a table, `win_` stays: the banner for the earlier win may still follow.
  if (!IsWonWithoutTable()) win_.reset();
  if (!EventModel::State().Apply(*reward)) return;
  Win win{.winsToday = reward->win_times()};
  // Only every second win gives vouchers. After the other wins, the banner shows the stored amount.
  int& vouchersForTwoWins = GameData::Instance().settingData.vouchersForTwoWins;
  for (const auto& item : reward->items()) {
    if (item.type() != Var::ITEM_TYPE_HAMPER_COIN) continue;
    const RewardItem1 vouchers = RewardItem1::ConvertFrom(item);
    win.vouchers = vouchers;
    // PreNum is the amount without the VIP bonus.
    vouchersForTwoWins = int(vouchers.HasVipPart() ? vouchers.PreNum : vouchers.Num);
  }
  win.nextVouchers = vouchersForTwoWins;
  winWithBanner_ = IsWonWithoutTable() ? 0 : win.winsToday;
  if (winWithBanner_) win_ = win;
}
