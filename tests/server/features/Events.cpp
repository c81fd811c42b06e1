#include "core/values/Var.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"
#include "data/tables/play/VsModeData.h"
#include "server/core/Activity.h"

// The event centre: three tasks a day, rewards for the day's wins, and two events at the same time. Each
// event takes two weeks, and every Monday a new one begins.

namespace {

constexpr int kCentre = Var::DAILY_EVENT_ID;
constexpr int kFirstTask = 10000;  // ids of tasks begin here; smaller ids are goals of events
constexpr int kTasks = 3;
constexpr int kVouchers = 10;  // for every second win; the type of vouchers is ITEM_TYPE_HAMPER_COIN
constexpr int64_t kWeek = 7 * ServerClock::kDay, kFirstMonday = 4 * ServerClock::kDay;  // ms since 1970

struct EventsState {
  int64_t day = -1;  ///< day of these tasks and wins
  int wins = 0;
  /// The last known `DatedEvent::round`, by event. When it changes, the event's goals start again.
  std::map<std::string, int64_t> rounds;
  std::vector<CCComDailyActDataItem> tasks;        ///< today's tasks, without the collected ones
  std::vector<CCActivityContentDataItem> records;  ///< progress of the tasks and of the events' goals
  int64_t playedOn = -1;                           ///< last day on which the player played a match
  SAVED(EventsState, day, wins, rounds, tasks, records, playedOn)
};

/// An event of the event centre, and its dates.
struct DatedEvent {
  const EventData* data;
  int64_t start, end;
  int64_t round;  ///< number of the week in which the event begins: differs when the event is repeated
};

class EventCentre {
 public:
  explicit EventCentre(TestServer& server) : server_(server) {}

  /// Returns the player's state. A new day brings new tasks, and a new event new goals.
  EventsState& StateOf(Account& account) {
    auto& state = account.state<EventsState>();
    if (state.day != server_.clock.Day()) {
      state.day = server_.clock.Day();
      state.wins = 0;
      state.tasks.clear();
      std::erase_if(state.records, [](auto& record) { return record.id() >= kFirstTask; });
      for (int i = 0; i < kTasks; ++i)
        if (const int id = DrawTask(account, state)) AddTask(state, id);
    }
    for (const DatedEvent& event : Events()) {
      int64_t& round = state.rounds[std::to_string(event.data->m_Id)];
      if (round == event.round) continue;
      round = event.round;
      for (const auto* goal : event.data->GetRewardsData())
        std::erase_if(state.records, [goal](auto& record) { return record.id() == goal->m_Id; });
    }
    return state;
  }

  /// The two running events. The first one ends next Monday.
  std::vector<DatedEvent> Events() const { return {EventAt(-1), EventAt(0)}; }
  /// The event that replaces the first one.
  DatedEvent NextEvent() const { return EventAt(1); }

  CCActivityContentDataItem& FindRecord(EventsState& state, int id) {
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

  void AddToList(ListActivities& list) {
    EventsState& state = StateOf(list.account);
    auto& item = *list.answer.add_activity_items();
    item.set_activity_id(kCentre);
    item.set_end_time(server_.EndTimeIfRunning(kCentre));
    item.set_next_refresh_time((state.day + 1) * ServerClock::kDay);
    FillGoods(*item.mutable_goods(), list.account, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
    FillPrices(server_, list.account, kCentre, *item.mutable_com_cost_items());
    for (const auto& task : state.tasks)
      *item.mutable_task_data()->add_items() = FindRecord(state, task.id());
    auto& events = *item.mutable_com_activity_data()->mutable_com_com_act_data();
    for (const DatedEvent& event : Events()) {
      for (const auto* goal : event.data->GetRewardsData())
        *item.mutable_event_data()->add_items() = FindRecord(state, goal->m_Id);
      FillEvent(*events.add_items(), event, event.data->m_Id);
    }
    FillEvent(*events.add_next_items(), NextEvent(), Events().front().data->m_Id);
    FillDaily(*item.mutable_com_activity_data()->mutable_com_daily_act_data(), state);
  }

  /// Adds what the player has done to today's tasks and to the goals of the events.
  void CountActions(ActionsDone& done) {
    EventsState& state = StateOf(done.account);
    std::vector<int> changedIds;
    const auto count = [&](int id, PlayerAction action, int target) {
      auto& record = FindRecord(state, id);
      const int progress = std::min(NewProgress(done.actions, action, record.progress()), target);
      if (progress == record.progress()) return;
      record.set_progress(progress);
      record.set_completed(progress >= target);
      changedIds.push_back(id);
    };
    for (const auto& task : state.tasks)
      if (const auto* data = EventDailyTaskData::GetDataById(task.id()))
        count(task.id(), ActionOf(data->m_VisitName), data->m_TargetNum);
    const auto countsDays = [](const auto& goal) {  // days with a match
      return goal.m_VisitName.find("EVERYDAY") != std::string::npos;
    };
    const bool isFirstMatchToday = HasPlayed(done.actions) && state.playedOn != state.day;
    if (isFirstMatchToday) state.playedOn = state.day;
    for (const DatedEvent& event : Events())
      for (const auto* goal : event.data->GetRewardsData()) {
        if (isFirstMatchToday && countsDays(*goal)) {
          auto& record = FindRecord(state, goal->m_Id);
          record.set_progress(std::min(record.progress() + 1, goal->m_TargetNum));
          changedIds.push_back(goal->m_Id);
        } else {
          count(goal->m_Id, ActionOf(goal->m_VisitName), goal->m_TargetNum);
        }
      }
    if (!changedIds.empty()) SendProgress(done.account, changedIds);
  }

  /// Sends the new progress to the player, after the message that has caused it, such as a match's result.
  void SendProgress(Account& account, std::vector<int> changedIds) {
    const auto send = [this, changedIds = std::move(changedIds), player = account.shared_from_this()] {
      CCHandleActivityContentResponse push;
      push.set_result(Var::RESULT_OK);
      push.set_activity_id(kCentre);
      push.set_type(Var::HANDLE_ACTIVITY_CONTENT_CHECK_PROGRESS);
      for (const int id : changedIds) *push.add_content_data_items() = FindRecord(StateOf(*player), id);
      FillGoods(*push.mutable_goods(), *player, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
      player->Send(push);
    };
    server_.clock.AfterPause(0, send);
  }

  void HandleContent(ContentRequest& content) {
    if (content.request.activity_id() != kCentre) return;
    auto& [account, request, answer] = content;
    if (request.type() != Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD || request.target_ids_size() != 1)
      return answer.set_result(Var::RESULT_ERR_INVALID);
    EventsState& state = StateOf(account);
    const int id = request.target_ids(0);
    answer.set_result(id < kFirstTask ? CollectGoal(account, state, id, answer)
                                      : CollectTask(account, state, id, answer));
    FillGoods(*answer.mutable_goods(), account, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
  }

  /// Replaces a task that the player doesn't like. The new task can't be replaced again.
  void ReplaceTask(Account& account, const CCRefreshComDailyActContentRequest& request,
                   CCRefreshComDailyActContentResponse& answer) {
    EventsState& state = StateOf(account);
    const auto old = std::find_if(state.tasks.begin(), state.tasks.end(),
                                  [&](auto& task) { return task.id() == request.content_id(); });
    const int id = DrawTask(account, state);
    if (request.activity_id() != kCentre || old == state.tasks.end() || old->refreshed_times() > 0 || !id)
      return answer.set_result(Var::RESULT_ERR_INVALID);
    std::erase_if(state.records, [&](auto& record) { return record.id() == old->id(); });
    old->set_id(id);
    old->set_refreshed_times(1);
    *answer.mutable_content_data_item() = FindRecord(state, id);
    FillDaily(*answer.mutable_com_daily_act_data(), state);
  }

  /// Counts a win of the day. Every second win gives vouchers, and some wins also give a reward.
  void CountWin(MatchOver& over) {
    if (!over.won || over.account.isBot) return;
    EventsState& state = StateOf(over.account);
    ++state.wins;
    auto& reward = *over.answer.mutable_daily_win_reward();
    reward.set_result(Var::RESULT_OK);
    reward.set_activity_id(kCentre);
    reward.set_win_times(state.wins);
    if (state.wins % 2 == 0)
      *reward.add_items() = ToItemEx(
          GiveBonus(over.account, Var::VIP_BONUS_ID_VOUHER_EARN, Var::ITEM_TYPE_HAMPER_COIN, 0, kVouchers));
    FillGoods(*reward.mutable_goods(), over.account, {{Var::ITEM_TYPE_HAMPER_COIN, 0}});
    for (const auto& row : EventDailyWinRewardData::Datas())
      if (row.m_TargetNum == state.wins && row.RewardItem) GiveWinReward(over.account, *row.RewardItem);
  }

  int64_t weeksAhead = 0;  ///< weeks that commands have moved the events ahead

 private:
  static bool HasPlayed(const ActionCounts& actions) {
    return actions.contains(PlayerAction::Plays8) || actions.contains(PlayerAction::Plays9) ||
           actions.contains(PlayerAction::PlaysTour) || actions.contains(PlayerAction::WinsTour);
  }
  int64_t LastMonday() const { return (server_.Now() - kFirstMonday) / kWeek * kWeek + kFirstMonday; }
  /// The event that begins this number of weeks after the last Monday.
  DatedEvent EventAt(int weeks) const {
    const int64_t start = LastMonday() + weeks * kWeek, round = start / kWeek + weeksAhead;
    const auto* data = EventData::Datas().At(int(round % EventData::Datas().size()));
    return {data, start, start + int64_t(data->m_Duration) * 1000, round};
  }
  /// `type` connects a future event with the running event that it will replace: both have the same type.
  static void FillEvent(CCComComActTypeDataItem& item, const DatedEvent& event, int type) {
    item.set_type_id(event.data->m_Id);
    item.set_type_type(type);
    item.set_start_time(event.start);
    item.set_end_time(event.end);
  }

  /// Returns the id of a random task that the player can do; 0: there is none. Never returns one of today's
  /// tasks, not even a task whose reward has been collected.
  int DrawTask(Account& account, const EventsState& state) {
    std::vector<int> ids;
    for (const auto& row : EventDailyTaskData::Datas()) {
      const bool isTaken = std::any_of(state.records.begin(), state.records.end(),
                                       [&](auto& record) { return record.id() == row.m_Id; });
      if (!isTaken && account.player.lv() + 1 >= MinLevel(ActionOf(row.m_VisitName))) ids.push_back(row.m_Id);
    }
    return ids.empty() ? 0 : ids[size_t(server_.Random(int(ids.size())))];
  }
  /// Returns the level that unlocks the first mode in which the player can do this. Levels count from 1.
  static int MinLevel(PlayerAction action) {
    const int mode =
        action == PlayerAction::PlaysTour || action == PlayerAction::WinsTour ? Var::TYPE_8BALL_TOUR_START_ID
        : action == PlayerAction::Plays9 || action == PlayerAction::Wins9     ? Var::TYPE_9BALL_START_ID + 1
                                                                              : 1;
    const auto* modeData = VsModeData::GetVsModeDataById(mode);
    return modeData ? modeData->m_LockLv : 1;
  }
  void AddTask(EventsState& state, int id) {
    state.tasks.emplace_back().set_id(id);
    FindRecord(state, id);
  }

  int CollectTask(Account& account, EventsState& state, int id, CCHandleActivityContentResponse& answer) {
    const auto task =
        std::find_if(state.tasks.begin(), state.tasks.end(), [id](auto& task) { return task.id() == id; });
    const auto* data = EventDailyTaskData::GetDataById(id);
    if (task == state.tasks.end() || !data || !data->RewardItem ||
        FindRecord(state, id).progress() < data->m_TargetNum)
      return Var::RESULT_ERR_INVALID;
    const RewardItem& reward = *data->RewardItem;
    *answer.add_items() = GiveOrReplace(server_, account, kNoVipBonus, reward.Type, reward.Id, reward.Num);
    auto& record = FindRecord(state, id);
    record.set_rewarded(true);
    *answer.add_content_data_items() = record;
    state.tasks.erase(task);
    answer.set_com_act_valid(true);
    FillDaily(*answer.mutable_com_activity_data()->mutable_com_daily_act_data(), state);
    return Var::RESULT_OK;
  }

  int CollectGoal(Account& account, EventsState& state, int id, CCHandleActivityContentResponse& answer) {
    for (const DatedEvent& event : Events())
      for (const auto* goal : event.data->GetRewardsData()) {
        auto& record = FindRecord(state, id);
        if (goal->m_Id != id || record.rewarded() || record.progress() < goal->m_TargetNum) continue;
        record.set_rewarded(true);
        for (const auto& reward : goal->RewardItems)
          if (reward)
            *answer.add_items() =
                GiveOrReplace(server_, account, kNoVipBonus, reward->Type, reward->Id, reward->Num);
        *answer.add_content_data_items() = record;
        return Var::RESULT_OK;
      }
    return Var::RESULT_ERR_INVALID;
  }

  /// Gives a reward for the day's wins. It is sent after the match's result, which must only contain the
  /// coins of the match.
  void GiveWinReward(Account& account, const RewardItem& reward) {
    server_.clock.AfterPause(0, [this, reward, player = account.shared_from_this()] {
      CCHandleActivityContentResponse push;
      push.set_result(Var::RESULT_OK);
      push.set_activity_id(kCentre);
      push.set_type(Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD);
      *push.add_items() = GiveOrReplace(server_, *player, kNoVipBonus, reward.Type, reward.Id, reward.Num);
      *push.mutable_player() = player->player;
      player->Send(push);
    });
  }

  TestServer& server_;
};

/// Notifies all players online when a festival begins, when it ends, and when the time for exchanging
/// its goods is over.
void ScheduleFestivalMessages(TestServer& server, int activity) {
  const Season season = server.SeasonOf(activity);
  for (const int64_t time : {season.start, season.end, season.exchangeEnd})
    if (time > server.Now()) server.clock.At(time, [&server] { SendActivities(server); });
}

constexpr Season kPast{.start = 0, .end = 1, .exchangeEnd = 1};  // in 1970

/// Sets the time of a festival, regardless of the date. If it begins now, the other festival ends, because
/// both use the same coins.
void SetFestival(TestServer& server, int activity, const Season& season) {
  for (const int other : {Var::CUR_FESTIVAL_ACTIVITY_ID, Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0})
    if (other != activity && season.IsRunning(server.Now())) server.SetSeason(other, kPast);
  server.SetSeason(activity, season);
  ScheduleFestivalMessages(server, activity);
  SendActivities(server);
}

void AddFestivalCommands(TestServer& server) {
  for (const auto& season : {std::pair("festival", int(Var::CUR_FESTIVAL_ACTIVITY_ID)),
                             std::pair("midsummer", int(Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0))}) {
    const std::string name = season.first;
    const int activity = season.second;
    server.on<ServerStarted>(
        [&server, activity](ServerStarted&) { ScheduleFestivalMessages(server, activity); });
    server.AddCommand(name + " on", "this festival begins now, for two weeks",
                      [&server, activity](const Command&) {
                        const int64_t now = server.Now();
                        SetFestival(server, activity, {now, now + 2 * kWeek, now + 3 * kWeek});
                      });
    server.AddCommand(name + " ends TIME",
                      "this festival ends after this time; players can exchange its goods for one more week",
                      [&server, activity](const Command& command) {
                        const int64_t end = server.Now() + command.Time(0);
                        SetFestival(server, activity, {server.Now(), end, end + kWeek});
                      });
    server.AddCommand(name + " over", "this festival is over, and so is the week for exchanging its goods",
                      [&server, activity](const Command&) { SetFestival(server, activity, kPast); });
  }
}

}  // namespace

void Events(TestServer& server) {
  const auto centre = std::make_shared<EventCentre>(server);
  WatchPlayerActions(server);
  AddFestivalCommands(server);
  server.on<ListActivities>([centre](ListActivities& list) { centre->AddToList(list); });
  server.on<ContentRequest>([centre](ContentRequest& content) { centre->HandleContent(content); });
  server.on<ActionsDone>([centre](ActionsDone& done) { centre->CountActions(done); });
  server.on<MatchOver>([centre](MatchOver& over) { centre->CountWin(over); });
  server.on<NewDay>([&server](NewDay&) {
    if (!server.clock.IsJumping()) SendActivities(server);  // after a jump, every game logs in again
  });

  server.Answer<CCGetActivityReqeust, CCGetActivityResponse>([&server](auto& account, auto&, auto& answer) {
    server.Raise(ListActivities{account, answer});
  });
  server.Answer<CCHandleActivityContentRequest, CCHandleActivityContentResponse>(
      [&server](auto& account, auto& request, auto& answer) {
        answer.set_activity_id(request.activity_id());
        answer.set_result(Var::RESULT_ERR_INVALID);
        server.Raise(ContentRequest{account, request, answer});
      });
  server.Answer<CCRefreshComDailyActContentRequest, CCRefreshComDailyActContentResponse>(
      [centre](auto& account, auto& request, auto& answer) {
        centre->ReplaceTask(account, request, answer);
      });

  server.AddCommand("event next", "the next event of the event centre begins now",
                    [&server, centre](const Command&) {
                      ++centre->weeksAhead;
                      SendActivities(server);
                    });
  server.AddCommand("wins N", "sets the player's number of wins today",
                    [&server, centre](const Command& command) {
                      centre->StateOf(command.Player()).wins = int(command.Number(0));
                      SendActivities(server, command.Player());
                    });
  server.AddCommand("tasks done", "the player has done today's tasks, and can collect their rewards",
                    [&server, centre](const Command& command) {
                      EventsState& state = centre->StateOf(command.Player());
                      for (const auto& task : state.tasks)
                        if (const auto* data = EventDailyTaskData::GetDataById(task.id()))
                          centre->FindRecord(state, task.id()).set_progress(data->m_TargetNum);
                      SendActivities(server, command.Player());
                    });
  server.AddCommand("goals done", "the player has reached all goals of the current events",
                    [&server, centre](const Command& command) {
                      EventsState& state = centre->StateOf(command.Player());
                      for (const DatedEvent& event : centre->Events())
                        for (const auto* goal : event.data->GetRewardsData())
                          centre->FindRecord(state, goal->m_Id).set_progress(goal->m_TargetNum);
                      SendActivities(server, command.Player());
                    });
  server.AddCommand("vouchers N", "sets the player's vouchers", [&server](const Command& command) {
    command.Player().Goods(Var::ITEM_TYPE_HAMPER_COIN) = command.Number(0);
    SendActivities(server, command.Player());
  });
}
