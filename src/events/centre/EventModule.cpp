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
/// but the banner for a win at the player's table may still follow.
bool IsWonElsewhere() {
  const GameData& data = GameData::Instance();
  if (data.netData.outPlayWinData.isValid) return data.poolData.isTour;  // otherwise its table shows it
  return !GameMgr::Instance().IsInPlay();
}

/// Returns whether the banner after this win shows its prize. That is so for the steps of a tier, but not for
/// the prize at the end of the tier.
bool IsOnBanner(int win) {
  const TierModel tier = TierModel::Current(win - 1);
  return tier.data &&
         std::ranges::count(tier.data->PreWinRewardDatas, win, &EventDailyWinRewardData::m_TargetNum) > 0;
}
}  // namespace

EventModule* EventModule::Get() { return ModuleManager::Instance().GetModule<EventModule>(); }

EventModule::EventModule() {
  ANSWERS(Show, GetEventDataResponse, UpdateActivityContentResponse, GetRefreshDailyTaskResponse,
          GetWinResponse)
}

void EventModule::Create(const Args& args) {
  BusinessModule::Create(args);
  // Requests all activities at once: the festivals use the same answer.
  GlobalEvent::onLoginSuccess.AddListener(*this, [] { NetMgr::Instance().GetActivityReqeust(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] {
    End();
    win_.reset();
    winAtTable_ = 0;
  });
  EventModel::State().onChanged.AddListener(*this,
                                            [] { MenuLink::Badge("daily tasks", EventModel::Waiting()); });
}

// ---- the player's requests

void EventModule::Begin(Request wish, int id) {
  pendingRequest_ = wish;
  requestedId_ = id;
  NetWaiting::Show(*this, [this] { pendingRequest_ = Request::None; });
}

void EventModule::End() {
  pendingRequest_ = Request::None;
  NetWaiting::Hide(*this);
}

void EventModule::Show(const Arg&) {
  if (EventModel::State().WasReceived()) {
    // If the server doesn't say when new tasks arrive, they may have arrived already.
    if (EventModel::State().NextRefreshTime() == 0) NetMgr::Instance().GetActivityReqeust();
    return void(DlgPanelCtr::Open<EventView>(0.1f));
  }
  Begin(Request::Show);
  NetMgr::Instance().GetActivityReqeust();
}

void EventModule::Collect(int contentId) {
  Begin(Request::Collect, contentId);
  NetMgr::Instance().HandleActivityContentRequest(Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD,
                                                  EventModel::kActivity, {contentId}, {});
}

void EventModule::Refresh(int task) {
  Begin(Request::Refresh, task);
  NetMgr::Instance().RefreshComDailyActContentReqeust(task);
}

/// Called when the server refuses a request. The page shows outdated data then, so it is requested again.
void EventModule::Refused() {
  End();
  Platform::ToastShort("Request is invalid.");
  NetMgr::Instance().GetActivityReqeust();
}

// ---- the server's answers

void EventModule::GetEventDataResponse(const std::shared_ptr<const CCGetActivityResponse>& answer) {
  EventModel::State().Apply(*answer);
  if (pendingRequest_ != Request::Show || !EventModel::State().WasReceived()) return;
  End();
  Show({});
}

/// The server also sends this whenever it has counted something. So only the record of the requested prize
/// ends the waiting.
void EventModule::UpdateActivityContentResponse(
    const std::shared_ptr<const CCHandleActivityContentResponse>& answer) {
  if (answer->activity_id() != EventModel::kActivity) return;
  if (!EventModel::State().Apply(*answer)) {
    if (pendingRequest_ == Request::Collect) Refused();
    return;
  }
  const auto& records = answer->content_data_items();
  const bool isAsked = pendingRequest_ == Request::Collect &&
                       std::any_of(records.begin(), records.end(), [this](auto& record) {
                         return record.id() == requestedId_ && record.rewarded();
                       });
  if (isAsked) End();
  if (answer->items().empty()) return;
  const auto show = [rewards = RewardItem1::ConvertFrom(answer->items())] {
    return PrizeExchange::ShowRewards(rewards);
  };
  // The banner at the table shows this prize, or has shown it already. So it is skipped here, once.
  if (!isAsked && EventModel::State().WinsToday() == winAtTable_ && IsOnBanner(winAtTable_))
    return void(winAtTable_ = 0);
  if (!isAsked) return DlgQueue::Add(*this, show);
  // First the task disappears from the list.
  after(*this, DailyTaskView::kLeave, [this, show] { DlgQueue::Answer(*this, show); });
}

void EventModule::GetRefreshDailyTaskResponse(
    const std::shared_ptr<const CCRefreshComDailyActContentResponse>& answer) {
  const bool isDone = EventModel::State().Apply(*answer);
  if (pendingRequest_ == Request::Refresh) isDone ? End() : Refused();
}

void EventModule::GetWinResponse(const std::shared_ptr<const CCDailyWinReward>& reward) {
  if (!IsWonElsewhere()) win_.reset();
  if (!EventModel::State().Apply(*reward)) return;
  Win win{.times = reward->win_times()};
  int& known = GameData::Instance().settingData.vouchersForTwoWins;
  for (const auto& item : reward->items()) {
    if (item.type() != Var::ITEM_TYPE_HAMPER_COIN) continue;
    const RewardItem1 got = RewardItem1::ConvertFrom(item);
    win.vouchers = got;
    known = int(got.HasVipPart() ? got.PreNum : got.Num);
  }
  win.next = known;
  winAtTable_ = IsWonElsewhere() ? 0 : win.times;
  if (winAtTable_) win_ = win;
}
