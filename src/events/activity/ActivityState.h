#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/Notice.h"

/// The server's last data about an activity: the event centre (id 10000), the winter festival (5) or
/// midsummer (3). Modules pass every answer to this class. Views read from it, and redraw on `onChanged`:
///   ActivityState& festival = ActivityState::Of(Var::CUR_FESTIVAL_ACTIVITY_ID);
///   if (!festival.Apply(answer)) return;
///   const int64_t coins = festival.AmountOf(Var::FESTIVAL_ITEM_TYPE_COIN);
class ActivityState : public Alive {
 public:
  /// Returns the shared state of an activity.
  static ActivityState& Of(int activity);
  explicit ActivityState(int activity);

  /// Copies the data of an answer, including the player's record. Accepts all messages about activities,
  /// requested or not: the codes 370 to 376 and 378, `CCDailyWinReward` after a won match, and
  /// `CCPraiseReward` for a like. Returns false if the server has refused, or if the answer is about another
  /// activity. Then nothing changes, with two exceptions: an activity that is missing in the list (code 370)
  /// is over, and a refused list sets the end time to 0. So a festival ends, but its goods can still be
  /// exchanged for prizes. A won match counts even if its reward was refused.
  template <class Answer>
  bool Apply(const Answer& answer);
  Notice<> onChanged;

  /// The progress of a festival's task, an event's goal or a daily task.
  struct Progress {
    int progress = 0, doneTimes = 0;
    bool completed = false, rewarded = false;
    int64_t nextRefreshTime = 0;  ///< ms, server time, like all times in this class
  };
  struct Price {
    int type = 0, id = 0;
    int64_t num = 0;
  };

  /// Returns whether the server's last list contains this activity. Also false before the first list: see
  /// `WasReceived`.
  bool IsListed() const { return isListed_; }
  bool WasReceived() const { return wasReceived_; }

  /// Returns how many goods of that type the player has; 0 if never received. `id`: of a letter.
  int64_t AmountOf(int type, int id = 0) const;
  const Price* PriceOf(std::string_view name) const;  ///< `name`: "ACT_TN_..."; null if unknown
  const Progress& ProgressOf(int contentId) const;    ///< no progress if the server has no record
  int TimesExchanged(int exchangeId) const;           ///< `exchangeId`: id in `ActivityExchangeData`
  int64_t EndTime() const { return endTime_; }
  int64_t ExchangeEndTime() const { return exchangeEndTime_; }
  int64_t NextRefreshTime() const { return nextRefreshTime_; }  ///< when new daily tasks arrive; 0: unknown

  // ---- only for the event centre
  struct Event {
    int id = 0, type = 0;
    int64_t start = 0, end = 0;
  };
  struct DailyTask {
    int id = 0, refreshedTimes = 0;
  };
  const std::vector<Event>& RunningEvents() const { return runningEvents_; }
  const std::vector<Event>& AnnouncedEvents() const { return announcedEvents_; }
  const std::vector<DailyTask>& DailyTasks() const { return dailyTasks_; }
  int WinsToday() const { return winsToday_; }

 private:
  struct Reader;
  void Clear();

  const int activity_;
  bool wasReceived_ = false, isListed_ = false;
  std::map<std::pair<int, int>, int64_t> goods_;  // by type and id
  std::map<std::string, Price, std::less<>> prices_;
  std::map<int, Progress> progressById_;
  std::map<int, int> timesExchanged_;
  int64_t endTime_ = 0, exchangeEndTime_ = 0, nextRefreshTime_ = 0;
  std::vector<Event> runningEvents_, announcedEvents_;
  std::vector<DailyTask> dailyTasks_;
  int winsToday_ = 0;
};
