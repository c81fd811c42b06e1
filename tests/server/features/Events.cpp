#include "core/values/Var.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"
#include "data/tables/play/VsModeData.h"
#include "server/house/Activity.h"

// The event centre: three tasks a day, rewards for the day's wins, and two events at the same time. Each
// event takes two weeks, and every Monday a new one begins.

namespace {

constexpr int kCentre = Var::DAILY_EVENT_ID, kFirstTask = 10000, kTasks = 3;
constexpr int kVouchers = 10;  // for every second win
constexpr int64_t kWeek = 7 * ServerClock::kDay, kFirstMonday = 4 * ServerClock::kDay;

struct EventsState {
  int64_t day = -1;  ///< day of these tasks and wins
  int wins = 0;
  std::map<std::string, int64_t> rounds;           ///< round of each event in `records`, by event
  std::vector<CCComDailyActDataItem> tasks;        ///< today's tasks, without the collected ones
  std::vector<CCActivityContentDataItem> records;  ///< progress of the tasks and of the events' goals
  int64_t playedOn = -1;                           ///< last day on which the player played a match
  SAVED(EventsState, day, wins, rounds, tasks, records, playedOn)
};

/// An event and its dates.
struct Running {
  const EventData* data;
  int64_t start, end;
  int64_t round;  ///< number of the event, which identifies its repetitions
};

class EventCentre {
 public:
  explicit EventCentre(TestServer& server) : server_(server) {}

  EventsState& Of(Account& account) {
    auto& state = account.state<EventsState>();
    if (state.day != server_.clock.Day()) {
      state.day = server_.clock.Day();
      state.wins = 0;
      state.tasks.clear();
      std::erase_if(state.records, [](auto& record) { return record.id() >= kFirstTask; });
      for (int i = 0; i < kTasks; ++i)
        if (const int id = Draw(account, state)) AddTask(state, id);
    }
    for (const Running& event : Events()) {
      int64_t& round = state.rounds[std::to_string(event.data->m_Id)];
      if (std::exchange(round, event.round) == event.round) continue;
      for (const auto* goal : event.data->GetRewardsData())
        std::erase_if(state.records, [goal](auto& record) { return record.id() == goal->m_Id; });
    }
    return state;
  }

  /// The two running events. The first one ends next Monday.
  std::vector<Running> Events() const { return {Nth(-1), Nth(0)}; }
  /// The event that follows the first one.
  Running Next() const { return Nth(1); }

  CCActivityContentDataItem& Record(EventsState& state, int id) {
    for (auto& record : state.records)
      if (record.id() == id) return record;
    state.records.emplace_back().set_id(id);
    return state.records.back();
  }

  void FillDaily(CCComDailyActivityData& daily, const EventsState& state) const {
    for (const auto& task : state.tasks) *daily.add_items() = task;
    daily.set_win_times(state.wins);
    daily.set_last_refresh_time(state.day * ServerClock::kDay);
  }

  void List(ListActivities& list) {
    EventsState& state = Of(list.account);
    auto& item = *list.answer.add_activity_items();
    item.set_activity_id(kCentre);
    item.set_end_time(server_.RunsUntil(kCentre));
    item.set_next_refresh_time((state.day + 1) * ServerClock::kDay);
    FillGoods(*item.mutable_goods(), list.account, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
    FillPrices(server_, list.account, kCentre, *item.mutable_com_cost_items());
    for (const auto& task : state.tasks) *item.mutable_task_data()->add_items() = Record(state, task.id());
    auto& events = *item.mutable_com_activity_data()->mutable_com_com_act_data();
    for (const Running& event : Events()) {
      for (const auto* goal : event.data->GetRewardsData())
        *item.mutable_event_data()->add_items() = Record(state, goal->m_Id);
      Fill(*events.add_items(), event, event.data->m_Id);
    }
    Fill(*events.add_next_items(), Next(), Events().front().data->m_Id);
    FillDaily(*item.mutable_com_activity_data()->mutable_com_daily_act_data(), state);
  }

  void Count(Did& did) {
    EventsState& state = Of(did.account);
    std::vector<int> moved;
    const auto count = [&](int id, Deed deed, int target) {
      auto& record = Record(state, id);
      const int progress = std::min(Progress(did.deeds, deed, record.progress()), target);
      if (progress == record.progress()) return;
      record.set_progress(progress);
      record.set_completed(progress >= target);
      moved.push_back(id);
    };
    for (const auto& task : state.tasks)
      if (const auto* data = EventDailyTaskData::GetDataById(task.id()))
        count(task.id(), DeedOf(data->m_VisitName), data->m_TargetNum);
    const bool isNewDay = Played(did.deeds) && std::exchange(state.playedOn, state.day) != state.day;
    for (const Running& event : Events())
      for (const auto* goal : event.data->GetRewardsData()) {
        if (isNewDay && goal->m_VisitName.find("EVERYDAY") != std::string::npos) {
          auto& record = Record(state, goal->m_Id);
          record.set_progress(std::min(record.progress() + 1, goal->m_TargetNum));
          moved.push_back(goal->m_Id);
        } else {
          count(goal->m_Id, DeedOf(goal->m_VisitName), goal->m_TargetNum);
        }
      }
    if (!moved.empty()) Tell(did.account, moved);
  }

  /// Sends the new progress to the player, after the message that has caused it, such as a match's result.
  void Tell(Account& account, std::vector<int> moved) {
    server_.clock.After(0, [this, moved = std::move(moved), player = account.shared_from_this()] {
      CCHandleActivityContentResponse push;
      push.set_result(Var::RESULT_OK);
      push.set_activity_id(kCentre);
      push.set_type(Var::HANDLE_ACTIVITY_CONTENT_CHECK_PROGRESS);
      for (const int id : moved) *push.add_content_data_items() = Record(Of(*player), id);
      FillGoods(*push.mutable_goods(), *player, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
      player->Send(push);
    });
  }

  void Collect(HandleContent& wish) {
    if (wish.request.activity_id() != kCentre) return;
    auto& [account, request, answer] = wish;
    if (request.type() != Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD || request.target_ids_size() != 1)
      return answer.set_result(Var::RESULT_ERR_INVALID);
    EventsState& state = Of(account);
    const int id = request.target_ids(0);
    answer.set_result(id < kFirstTask ? CollectGoal(account, state, id, answer)
                                      : CollectTask(account, state, id, answer));
    FillGoods(*answer.mutable_goods(), account, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
  }

  /// Replaces a task that the player doesn't like. The new task can't be replaced again.
  void Swap(Account& account, const CCRefreshComDailyActContentRequest& request,
            CCRefreshComDailyActContentResponse& answer) {
    EventsState& state = Of(account);
    const auto old = std::find_if(state.tasks.begin(), state.tasks.end(),
                                  [&](auto& task) { return task.id() == request.content_id(); });
    const int id = Draw(account, state);
    if (request.activity_id() != kCentre || old == state.tasks.end() || old->refreshed_times() > 0 || !id)
      return answer.set_result(Var::RESULT_ERR_INVALID);
    std::erase_if(state.records, [&](auto& record) { return record.id() == old->id(); });
    old->set_id(id);
    old->set_refreshed_times(1);
    *answer.mutable_content_data_item() = Record(state, id);
    FillDaily(*answer.mutable_com_daily_act_data(), state);
  }

  /// Counts a win of the day. Every second win gives vouchers, and some wins also give a reward.
  void Win(MatchOver& over) {
    if (!over.won || over.account.isBot) return;
    EventsState& state = Of(over.account);
    ++state.wins;
    auto& reward = *over.answer.mutable_daily_win_reward();
    reward.set_result(Var::RESULT_OK);
    reward.set_activity_id(kCentre);
    reward.set_win_times(state.wins);
    if (state.wins % 2 == 0)
      *reward.add_items() =
          ItemEx(Gift(over.account, Var::VIP_BONUS_ID_VOUHER_EARN, Var::ITEM_TYPE_HAMPER_COIN, 0, kVouchers));
    FillGoods(*reward.mutable_goods(), over.account, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
    for (const auto& row : EventDailyWinRewardData::Datas())
      if (row.m_TargetNum == state.wins && row.RewardItem) GiveStep(over.account, *row.RewardItem);
  }

  int64_t shift = 0;  ///< weeks that commands have moved the events ahead

 private:
  static bool Played(const Deeds& deeds) {
    return deeds.contains(Deed::Plays8) || deeds.contains(Deed::Plays9) || deeds.contains(Deed::PlaysTour) ||
           deeds.contains(Deed::WinsTour);
  }
  int64_t Monday() const { return (server_.Now() - kFirstMonday) / kWeek * kWeek + kFirstMonday; }
  /// The event that begins this number of weeks after the last Monday.
  Running Nth(int weeks) const {
    const int64_t start = Monday() + weeks * kWeek, round = start / kWeek + shift;
    const auto* data = EventData::Datas().At(int(round % EventData::Datas().size()));
    return {data, start, start + int64_t(data->m_Duration) * 1000, round};
  }
  static void Fill(CCComComActTypeDataItem& item, const Running& event, int type) {
    item.set_type_id(event.data->m_Id);
    item.set_type_type(type);
    item.set_start_time(event.start);
    item.set_end_time(event.end);
  }

  /// Chooses a random task that the player can do and hasn't had today; 0 if there is none.
  int Draw(Account& account, const EventsState& state) {
    std::vector<int> ids;
    for (const auto& row : EventDailyTaskData::Datas()) {
      const bool isTaken = std::any_of(state.records.begin(), state.records.end(),
                                       [&](auto& record) { return record.id() == row.m_Id; });
      if (!isTaken && account.player.lv() + 1 >= LevelFor(DeedOf(row.m_VisitName))) ids.push_back(row.m_Id);
    }
    return ids.empty() ? 0 : ids[size_t(server_.Random(int(ids.size())))];
  }
  static int LevelFor(Deed deed) {
    const int room = deed == Deed::PlaysTour || deed == Deed::WinsTour ? Var::TYPE_8BALL_TOUR_START_ID
                     : deed == Deed::Plays9 || deed == Deed::Wins9     ? Var::TYPE_9BALL_START_ID + 1
                                                                       : 1;
    const auto* mode = VsModeData::GetVsModeDataById(room);
    return mode ? mode->m_LockLv : 1;
  }
  void AddTask(EventsState& state, int id) {
    state.tasks.emplace_back().set_id(id);
    state.tasks.back().set_refreshed_times(0);
    Record(state, id);
  }

  int CollectTask(Account& account, EventsState& state, int id, CCHandleActivityContentResponse& answer) {
    const auto task =
        std::find_if(state.tasks.begin(), state.tasks.end(), [id](auto& own) { return own.id() == id; });
    const auto* data = EventDailyTaskData::GetDataById(id);
    if (task == state.tasks.end() || !data || !data->RewardItem ||
        Record(state, id).progress() < data->m_TargetNum)
      return Var::RESULT_ERR_INVALID;
    const RewardItem& reward = *data->RewardItem;
    *answer.add_items() = ItemEx(Gift(account, -1, reward.Type, reward.Id, reward.Num));
    auto& record = Record(state, id);
    record.set_rewarded(true);
    *answer.add_content_data_items() = record;
    state.tasks.erase(task);
    answer.set_com_act_valid(true);
    FillDaily(*answer.mutable_com_activity_data()->mutable_com_daily_act_data(), state);
    return Var::RESULT_OK;
  }

  int CollectGoal(Account& account, EventsState& state, int id, CCHandleActivityContentResponse& answer) {
    for (const Running& event : Events())
      for (const auto* goal : event.data->GetRewardsData()) {
        auto& record = Record(state, id);
        if (goal->m_Id != id || record.rewarded() || record.progress() < goal->m_TargetNum) continue;
        record.set_rewarded(true);
        for (const auto& reward : goal->RewardItems)
          if (reward) *answer.add_items() = ItemEx(Gift(account, -1, reward->Type, reward->Id, reward->Num));
        *answer.add_content_data_items() = record;
        return Var::RESULT_OK;
      }
    return Var::RESULT_ERR_INVALID;
  }

  /// Gives a reward for the day's wins. It is sent after the match's result, which must only contain the
  /// coins of the match.
  void GiveStep(Account& account, const RewardItem& reward) {
    server_.clock.After(0, [reward, player = account.shared_from_this()] {
      CCHandleActivityContentResponse push;
      push.set_result(Var::RESULT_OK);
      push.set_activity_id(kCentre);
      push.set_type(Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD);
      *push.add_items() = ItemEx(Gift(*player, -1, reward.Type, reward.Id, reward.Num));
      *push.mutable_player() = player->player;
      player->Send(push);
    });
  }

  TestServer& server_;
};

/// Notifies all players online when a festival begins or ends.
void AwaitSeason(TestServer& server, int activity) {
  const Season season = server.SeasonOf(activity);
  for (const int64_t moment : {season.start, season.end, season.exchangeEnd})
    if (moment > server.Now()) server.clock.At(moment, [&server] { TellActivities(server); });
}

/// Sets the time of a festival, regardless of the date. It ends the other festival if that is running,
/// because both use the same coins.
void Celebrate(TestServer& server, int activity, const Season& season) {
  for (const int other : {Var::CUR_FESTIVAL_ACTIVITY_ID, Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0})
    if (other != activity && season.Runs(server.Now())) server.Celebrate(other, {0, 1, 1});
  server.Celebrate(activity, season);
  AwaitSeason(server, activity);
  TellActivities(server);
}

void Calendar(TestServer& server) {
  for (const auto& season : {std::pair("festival", int(Var::CUR_FESTIVAL_ACTIVITY_ID)),
                             std::pair("midsummer", int(Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0))}) {
    const std::string which = season.first;
    const int activity = season.second;
    server.on<Opened>([&server, activity](Opened&) { AwaitSeason(server, activity); });
    server.AddCommand(which + " on", "it begins now, for two weeks", [&server, activity](const Order&) {
      const int64_t now = server.Now();
      Celebrate(server, activity, {now, now + 2 * kWeek, now + 3 * kWeek});
    });
    server.AddCommand(which + " ends TIME", "it ends then; a week remains for exchanging",
                      [&server, activity](const Order& order) {
                        const int64_t end = server.Now() + order.Time(0);
                        Celebrate(server, activity, {server.Now(), end, end + kWeek});
                      });
    server.AddCommand(which + " over", "it and its week for exchanging are over",
                      [&server, activity](const Order&) {
                        Celebrate(server, activity, {0, 1, 1});
                      });
  }
}

}  // namespace

void Events(TestServer& server) {
  const auto centre = std::make_shared<EventCentre>(server);
  NoteDeeds(server);
  Calendar(server);
  server.on<ListActivities>([centre](ListActivities& list) { centre->List(list); });
  server.on<HandleContent>([centre](HandleContent& wish) { centre->Collect(wish); });
  server.on<Did>([centre](Did& did) { centre->Count(did); });
  server.on<MatchOver>([centre](MatchOver& over) { centre->Win(over); });
  server.on<NewDay>([&server](NewDay&) {
    if (!server.clock.IsJumping()) TellActivities(server);  // after a jump, every game logs in again
  });

  server.Answer<CCGetActivityReqeust, CCGetActivityResponse>([&server](auto& account, auto&, auto& answer) {
    server.Raise(ListActivities{account, answer});
  });
  server.Answer<CCHandleActivityContentRequest, CCHandleActivityContentResponse>(
      [&server](auto& account, auto& request, auto& answer) {
        answer.set_activity_id(request.activity_id());
        answer.set_result(Var::RESULT_ERR_INVALID);
        server.Raise(HandleContent{account, request, answer});
      });
  server.Answer<CCRefreshComDailyActContentRequest, CCRefreshComDailyActContentResponse>(
      [centre](auto& account, auto& request, auto& answer) { centre->Swap(account, request, answer); });

  server.AddCommand("event next", "the next event takes its place now", [&server, centre](const Order&) {
    ++centre->shift;
    TellActivities(server);
  });
  server.AddCommand("wins N", "so many of today's wins", [&server, centre](const Order& order) {
    centre->Of(order.Player()).wins = int(order.Number(0));
    TellActivities(server, order.Player());
  });
  server.AddCommand("tasks done", "today's tasks can be collected", [&server, centre](const Order& order) {
    EventsState& state = centre->Of(order.Player());
    for (const auto& task : state.tasks)
      if (const auto* data = EventDailyTaskData::GetDataById(task.id()))
        centre->Record(state, task.id()).set_progress(data->m_TargetNum);
    TellActivities(server, order.Player());
  });
  server.AddCommand("goals done", "so can all prizes of the events", [&server, centre](const Order& order) {
    EventsState& state = centre->Of(order.Player());
    for (const Running& event : centre->Events())
      for (const auto* goal : event.data->GetRewardsData())
        centre->Record(state, goal->m_Id).set_progress(goal->m_TargetNum);
    TellActivities(server, order.Player());
  });
  server.AddCommand("vouchers N", "so many vouchers", [&server](const Order& order) {
    order.Player().Goods(Var::ITEM_TYPE_HAMPER_COIN) = order.Number(0);
    TellActivities(server, order.Player());
  });
}
