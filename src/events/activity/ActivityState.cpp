/*
 * Keeps one shared state per activity and fills it from the server's answers. `Apply` rejects
 * refused or foreign answers, then a `Reader` copies either a whole activity from the list or just
 * the fields that the answer's type has. After that `onChanged` tells the views to read again
 * through the getters. A change of account empties the states but keeps the objects, so references
 * from `Of` stay valid.
 */
#include "events/activity/ActivityState.h"

#include <utility>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "net/NetMgr.h"
#include "net/UpdatePlayer.h"
#include "proto/account.h"
#include "proto/activities.h"
#include "proto/hampers.h"
#include "proto/shared.h"

/// Copies the fields that several answers have in common into the state.
struct ActivityState::Reader {
  ActivityState& state;

  void ReadGoods(const CCActivityGoods& goods) {
    for (const CCItem& item : goods.items()) {
      // Only letters have different kinds. The id of coins and vouchers has no meaning.
      const bool isLetter = item.type() == Var::FESTIVAL_ITEM_TYPE_ALPHABET;
      // The number replaces the old one and isn't added to it. Coins are stored under id 0
      // whatever id the server sends, which is the default id of `AmountOf`; a letter with id 3 is
      // found only with id 3.
      state.goods_[{item.type(), isLetter ? item.id() : 0}] = item.num();
    }
  }
  template <class List>
  void ReadPrices(const List& costs) {
    for (const CCActivityComCostItem& cost : costs) {
      const CCItem& item = cost.cost_item();
      // A list can hold costs of several activities, so those of others are skipped. Names that
      // are missing in the answer keep their last price.
      if (cost.activity_id() == state.activity_)
        state.prices_[cost.target_name()] = {item.type(), item.id(), item.num()};
    }
  }
  void ReadProgress(const CCActivityContentDataItem& item) {
    state.progressById_[item.id()] = {item.progress(), item.done_times(), item.completed(), item.rewarded(),
                                      item.next_refresh_time()};
  }
  void ReadExchange(const CCActivityExchangeDataItem& item) {
    state.timesExchanged_[item.id()] = item.exhange_times();
  }
  void ReadDailyTasks(const CCComDailyActivityData& daily) {
    state.winsToday_ = daily.win_times();
    // The list is replaced as a whole, so a task that the server no longer sends disappears.
    state.dailyTasks_.clear();
    for (const auto& task : daily.items()) state.dailyTasks_.push_back({task.id(), task.refreshed_times()});
  }
  template <class List>
  static std::vector<Event> ToEvents(const List& items) {
    std::vector<Event> events;
    for (const CCComComActTypeDataItem& item : items)
      events.push_back({item.type_id(), item.type_type(), item.start_time(), item.end_time()});
    return events;
  }

  void ReadActivity(const CCActivityItem& item) {
    ReadGoods(item.goods());
    ReadPrices(item.com_cost_items());
    // The records are emptied once, before the loop, because tasks, purchases and events share
    // this map. Clearing it for each list would lose the lists before it. Goods and prices are not
    // emptied, only overwritten.
    state.progressById_.clear();
    for (const auto* list : {&item.task_data(), &item.purchase_data(), &item.event_data()})
      for (const auto& content : list->items()) ReadProgress(content);
    state.timesExchanged_.clear();
    for (const auto& exchange : item.exchange_data().items()) ReadExchange(exchange);
    state.endTime_ = item.end_time();
    state.exchangeEndTime_ = item.exchange_end_time();
    state.nextRefreshTime_ = item.next_refresh_time();
    const auto& events = item.com_activity_data().com_com_act_data();
    state.runningEvents_ = ToEvents(events.items());
    state.announcedEvents_ = ToEvents(events.next_items());
    ReadDailyTasks(item.com_activity_data().com_daily_act_data());
  }
  /// Returns false if the activity is not in the list, which means that it isn't running.
  bool ReadList(const CCGetActivityResponse& answer) {
    // This is set even if the activity turns out to be missing, so that "not running" differs from
    // "not yet known".
    state.wasReceived_ = true;
    for (const auto& item : answer.activity_items())
      if (item.activity_id() == state.activity_) {
        ReadActivity(item);
        state.isListed_ = true;
        return true;
      }
    // Only the flag changes. Goods, prices and times keep their last values.
    state.isListed_ = false;
    return false;
  }

  template <class Answer>
  void ReadFields(const Answer& answer) {
    // Each `requires` asks at compile time whether the answer's type has the field, so one
    // function serves all messages. A new message with the same field names needs no code here.
    // Single submessages are also tested with `has_...`, because an absent one reads as default
    // values and would store an empty record under id 0. Empty lists need no test, as their loops
    // do nothing.
    if constexpr (requires { answer.goods(); }) ReadGoods(answer.goods());
    if constexpr (requires { answer.activity_goods(); }) ReadGoods(answer.activity_goods());
    if constexpr (requires { answer.activity_cost_items(); }) ReadPrices(answer.activity_cost_items());
    if constexpr (requires { answer.exchange_data_item(); })
      if (answer.has_exchange_data_item()) ReadExchange(answer.exchange_data_item());
    if constexpr (requires { answer.content_data_items(); })
      for (const auto& content : answer.content_data_items()) ReadProgress(content);
    if constexpr (requires { answer.content_data_item(); })
      if (answer.has_content_data_item()) ReadProgress(answer.content_data_item());
    if constexpr (requires { answer.com_act_valid(); })
      if (answer.com_act_valid()) ReadDailyTasks(answer.com_activity_data().com_daily_act_data());
    if constexpr (requires { answer.com_daily_act_data(); })
      if (answer.has_com_daily_act_data()) ReadDailyTasks(answer.com_daily_act_data());
    // This comes after the daily tasks, so the answer's own count of wins has the last word.
    if constexpr (requires { answer.win_times(); }) state.winsToday_ = answer.win_times();
  }
};

ActivityState& ActivityState::Of(int activity) {
  // The map is never destroyed, so states can still be used while the program exits. Its elements
  // don't move when others are added, which keeps returned references valid.
  static auto& states = *new std::map<int, ActivityState>;
  // The first argument is the key, the second goes to the constructor. An existing state is
  // returned unchanged.
  return states.try_emplace(activity, activity).first->second;
}

ActivityState::ActivityState(int activity) : activity_(activity) {
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { Clear(); });
}

void ActivityState::Clear() {
  wasReceived_ = isListed_ = false;
  goods_.clear();
  prices_.clear();
  progressById_.clear();
  timesExchanged_.clear();
  endTime_ = exchangeEndTime_ = nextRefreshTime_ = 0;
  runningEvents_.clear();
  announcedEvents_.clear();
  dailyTasks_.clear();
  winsToday_ = 0;
  onChanged.Invoke();
}

template <class Answer>
bool ActivityState::Apply(const Answer& answer) {
  constexpr bool isWin = std::is_same_v<Answer, CCDailyWinReward>;  // a win counts, even without a reward
  // `std::exchange` returns the old end time, so the views are told only when it was not 0 before.
  // A second refusal in a row changes nothing and stays silent. The result is false in both cases.
  if (!isWin && answer.result() != Var::RESULT_OK) {
    // A refused list ends the activity. But a festival's goods can still be exchanged for prizes.
    if (std::is_same_v<Answer, CCGetActivityResponse> && std::exchange(endTime_, 0)) onChanged.Invoke();
    return false;
  }
  Reader reader{*this};
  if constexpr (std::is_same_v<Answer, CCGetActivityResponse>) {
    const bool isListed = reader.ReadList(answer);
    // The views are also told when the activity is missing, since `isListed_` may have changed.
    onChanged.Invoke();
    return isListed;
  } else {
    // Answers with an id must match this state. Modules can therefore offer the same answer to
    // several states, and only the matching one takes it.
    if constexpr (requires { answer.activity_id(); }) {
      if (answer.activity_id() != activity_) return false;
    } else if (activity_ != Var::DAILY_EVENT_ID) {
      return false;  // answers without an id belong to the event centre
    }
    reader.ReadFields(answer);
    // The record may belong to another player, so only the own id is accepted. It is updated
    // before `onChanged`, so views that redraw then see the new goods and the new player data
    // together.
    if constexpr (requires { answer.has_player(); })
      if (answer.has_player() && answer.player().id() == GameData::Instance().playerData.id) {
        UpdatePlayer(answer);
        NetMgr::Instance().onPlayerUpdated.Invoke();
      }
    onChanged.Invoke();
    return true;
  }
}

// The template's body is visible only in this file, so each answer type needs a line here. Calling
// `Apply` elsewhere with a type that isn't listed fails at link time.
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

int64_t ActivityState::AmountOf(int type, int id) const {
  const auto at = goods_.find({type, id});
  return at == goods_.end() ? 0 : at->second;
}
const ActivityState::Price* ActivityState::PriceOf(std::string_view name) const {
  // The map's `std::less<>` allows a search by `string_view` without building a string. The
  // returned pointer is valid until `Clear` empties the prices.
  const auto at = prices_.find(name);
  return at == prices_.end() ? nullptr : &at->second;
}
const ActivityState::Progress& ActivityState::ProgressOf(int contentId) const {
  // One shared empty record stands for all unknown ids, so callers needn't check for null.
  // References to real records end when the next list empties the map, so don't keep them.
  static const Progress kNothing;
  const auto at = progressById_.find(contentId);
  return at == progressById_.end() ? kNothing : at->second;
}
int ActivityState::TimesExchanged(int exchangeId) const {
  const auto at = timesExchanged_.find(exchangeId);
  return at == timesExchanged_.end() ? 0 : at->second;
}
