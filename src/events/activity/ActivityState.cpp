#include "events/activity/ActivityState.h"

#include <utility>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "net/NetMgr.h"
#include "net/TakePlayer.h"
#include "proto/account.h"
#include "proto/activities.h"
#include "proto/hampers.h"
#include "proto/shared.h"

/// Reads the parts that answers have in common; each answer has some of them.
struct ActivityState::Reader {
  ActivityState& state;

  void Goods(const CCActivityGoods& goods) {
    for (const CCItem& item : goods.items()) state.goods_[{item.type(), item.id()}] = item.num();
  }
  template <class List>
  void Prices(const List& costs) {
    for (const CCActivityComCostItem& cost : costs) {
      const CCItem& item = cost.cost_item();
      if (cost.activity_id() == state.activity_)
        state.prices_[cost.target_name()] = {item.type(), item.id(), item.num()};
    }
  }
  void Content(const CCActivityContentDataItem& item) {
    state.content_[item.id()] = {item.progress(), item.done_times(), item.completed(), item.rewarded(),
                                 item.next_refresh_time()};
  }
  void Exchange(const CCActivityExchangeDataItem& item) {
    state.exchanged_[item.id()] = item.exhange_times();
  }
  void Daily(const CCComDailyActivityData& daily) {
    state.winsToday_ = daily.win_times();
    state.dailyTasks_.clear();
    for (const auto& task : daily.items()) state.dailyTasks_.push_back({task.id(), task.refreshed_times()});
  }
  template <class List>
  static std::vector<Event> Events(const List& items) {
    std::vector<Event> events;
    for (const CCComComActTypeDataItem& item : items)
      events.push_back({item.type_id(), item.type_type(), item.start_time(), item.end_time()});
    return events;
  }

  void Whole(const CCActivityItem& item) {
    Goods(item.goods());
    Prices(item.com_cost_items());
    state.content_.clear();
    for (const auto* list : {&item.task_data(), &item.purchase_data(), &item.event_data()})
      for (const auto& content : list->items()) Content(content);
    state.exchanged_.clear();
    for (const auto& exchange : item.exchange_data().items()) Exchange(exchange);
    state.endTime_ = item.end_time();
    state.exchangeEndTime_ = item.exchange_end_time();
    state.nextRefreshTime_ = item.next_refresh_time();
    const auto& events = item.com_activity_data().com_com_act_data();
    state.running_ = Events(events.items());
    state.announced_ = Events(events.next_items());
    Daily(item.com_activity_data().com_daily_act_data());
  }
  /// Returns false if the activity is not in the list, which means that it isn't running.
  bool List(const CCGetActivityResponse& answer) {
    state.wasReceived_ = true;
    for (const auto& item : answer.activity_items())
      if (item.activity_id() == state.activity_) {
        Whole(item);
        return state.listed_ = true;
      }
    state.listed_ = false;
    return false;
  }

  template <class Answer>
  void Parts(const Answer& answer) {
    if constexpr (requires { answer.goods(); }) Goods(answer.goods());
    if constexpr (requires { answer.activity_goods(); }) Goods(answer.activity_goods());
    if constexpr (requires { answer.activity_cost_items(); }) Prices(answer.activity_cost_items());
    if constexpr (requires { answer.exchange_data_item(); })
      if (answer.has_exchange_data_item()) Exchange(answer.exchange_data_item());
    if constexpr (requires { answer.content_data_items(); })
      for (const auto& content : answer.content_data_items()) Content(content);
    if constexpr (requires { answer.content_data_item(); })
      if (answer.has_content_data_item()) Content(answer.content_data_item());
    if constexpr (requires { answer.com_act_valid(); })
      if (answer.com_act_valid()) Daily(answer.com_activity_data().com_daily_act_data());
    if constexpr (requires { answer.com_daily_act_data(); })
      if (answer.has_com_daily_act_data()) Daily(answer.com_daily_act_data());
    if constexpr (requires { answer.win_times(); }) state.winsToday_ = answer.win_times();
  }
};

ActivityState& ActivityState::Of(int activity) {
  static auto& states = *new std::map<int, ActivityState>;
  return states.try_emplace(activity, activity).first->second;
}

ActivityState::ActivityState(int activity) : activity_(activity) {
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { Forget(); });
}

/// Clears the data when another account logs in.
void ActivityState::Forget() {
  wasReceived_ = listed_ = false;
  goods_.clear();
  prices_.clear();
  content_.clear();
  exchanged_.clear();
  endTime_ = exchangeEndTime_ = nextRefreshTime_ = 0;
  running_.clear();
  announced_.clear();
  dailyTasks_.clear();
  winsToday_ = 0;
  onChanged.Invoke();
}

template <class Answer>
bool ActivityState::Apply(const Answer& answer) {
  constexpr bool isWin = std::is_same_v<Answer, CCDailyWinReward>;  // a win counts, even if it isn't paid
  if (!isWin && answer.result() != Var::RESULT_OK) {
    if (std::is_same_v<Answer, CCGetActivityResponse> && std::exchange(endTime_, 0)) onChanged.Invoke();
    return false;
  }
  Reader reader{*this};
  if constexpr (std::is_same_v<Answer, CCGetActivityResponse>) {
    const bool listed = reader.List(answer);
    onChanged.Invoke();
    return listed;
  } else {
    if constexpr (requires { answer.activity_id(); }) {
      if (answer.activity_id() != activity_) return false;
    } else if (activity_ != Var::DAILY_EVENT_ID) {
      return false;  // answers without an id belong to the event centre
    }
    reader.Parts(answer);
    if constexpr (requires { answer.has_player(); })
      if (answer.has_player() && answer.player().id() == GameData::Instance().playerData.id) {
        TakePlayer(answer);
        NetMgr::Instance().onPlayerUpdated.Invoke();
      }
    onChanged.Invoke();
    return true;
  }
}

template bool ActivityState::Apply(const CCGetActivityResponse&);
template bool ActivityState::Apply(const CCHandleActivityContentResponse&);
template bool ActivityState::Apply(const CCHandleActivityExchangeResponse&);
template bool ActivityState::Apply(const CCGetHamperResponse&);
template bool ActivityState::Apply(const CCHandleHamperResponse&);
template bool ActivityState::Apply(const CCOpenActivityBoxResponse&);
template bool ActivityState::Apply(const CCActivityGoodsDealResponse&);
template bool ActivityState::Apply(const CCRefreshComDailyActContentResponse&);
template bool ActivityState::Apply(const CCDailyWinReward&);
template bool ActivityState::Apply(const CCPraiseReward&);

int64_t ActivityState::Has(int type, int id) const {
  const auto at = goods_.find({type, id});
  return at == goods_.end() ? 0 : at->second;
}
const ActivityState::Price* ActivityState::PriceOf(std::string_view name) const {
  const auto at = prices_.find(name);
  return at == prices_.end() ? nullptr : &at->second;
}
const ActivityState::Progress& ActivityState::ProgressOf(int contentId) const {
  static const Progress kNothing;
  const auto at = content_.find(contentId);
  return at == content_.end() ? kNothing : at->second;
}
int ActivityState::TimesExchanged(int row) const {
  const auto at = exchanged_.find(row);
  return at == exchanged_.end() ? 0 : at->second;
}
