#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/Notice.h"

/// What the server last said about one activity: the event centre (10000), the winter festival (5), midsummer
/// (3). Modules hand it every answer, views read from it and redraw on `onChanged`:
///   ActivityState& festival = ActivityState::Of(Var::CUR_FESTIVAL_ACTIVITY_ID);
///   if (!festival.Apply(answer)) return;
///   const int64_t coins = festival.Has(Var::FESTIVAL_ITEM_TYPE_COIN);
class ActivityState : public Alive {
 public:
  /// The game's one for that activity.
  static ActivityState& Of(int activity);
  explicit ActivityState(int activity);

  /// Any answer of the activities, asked for or not: 370 to 376, 378, a won match's `CCDailyWinReward`, and
  /// what a like brings. Takes over what it says, the own player's record too. False: refused, or another
  /// activity's; then nothing has changed, but that an activity missing in the list (370) is over, and that a
  /// refused list ends a festival: its prizes can still be exchanged.
  template <class Answer>
  bool Apply(const Answer& answer);
  Notice<> onChanged;

  /// One thing to do: a festival's task, a goal of an event, a task of the day.
  struct Progress {
    int progress = 0, doneTimes = 0;
    bool completed = false, rewarded = false;
    int64_t nextRefreshTime = 0;  ///< server time, as all moments here
  };
  struct Price {
    int type = 0, id = 0;
    int64_t num = 0;
  };

  /// The server's last list has it. False too before there was one: see `WasReceived`.
  bool IsListed() const { return listed_; }
  bool WasReceived() const { return wasReceived_; }

  int64_t Has(int type, int id = 0) const;            ///< 0 for what was never named
  const Price* PriceOf(std::string_view name) const;  ///< "ACT_TN_OPEN_HAMPERBOX_0_5"; null until it is known
  const Progress& ProgressOf(int contentId) const;    ///< nothing done, when the server has no record
  int TimesExchanged(int row) const;
  int64_t EndTime() const { return endTime_; }
  int64_t ExchangeEndTime() const { return exchangeEndTime_; }
  int64_t NextRefreshTime() const { return nextRefreshTime_; }  ///< new tasks come

  // ---- the event centre's own
  struct Event {
    int id = 0, type = 0;
    int64_t start = 0, end = 0;
  };
  struct DailyTask {
    int id = 0, refreshedTimes = 0;
  };
  const std::vector<Event>& Running() const { return running_; }
  const std::vector<Event>& Announced() const { return announced_; }
  const std::vector<DailyTask>& DailyTasks() const { return dailyTasks_; }
  int WinsToday() const { return winsToday_; }

 private:
  struct Reader;  // of the answers
  void Forget();

  const int activity_;
  bool wasReceived_ = false, listed_ = false;
  std::map<std::pair<int, int>, int64_t> goods_;  // by type and id
  std::map<std::string, Price, std::less<>> prices_;
  std::map<int, Progress> content_;
  std::map<int, int> exchanged_;
  int64_t endTime_ = 0, exchangeEndTime_ = 0, nextRefreshTime_ = 0;
  std::vector<Event> running_, announced_;
  std::vector<DailyTask> dailyTasks_;
  int winsToday_ = 0;
};
