#pragma once
#include <vector>

#include "core/values/Var.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"
#include "events/activity/ActivityState.h"

/// A tier of the prizes for today's wins. It begins where the previous tier ends.
struct TierModel {
  const EventDailyWinRewardData* data = nullptr;  ///< null: there are no tiers
  /// Numbers of wins. For the tier from 3 to 9 wins, after 6 wins: 3, 6 and 9.
  int BaseProgress = 0, Progress = 0, MaxProgress = 0;

  bool IsFull() const { return Progress >= MaxProgress; }
  float Fraction() const;  ///< how full the tier is: 0 to 1

  /// Returns all tiers of the day, for a player who has won `wins` matches today.
  static std::vector<TierModel> AllTiers(int wins);
  /// Returns the tier to which the next win adds, or the last tier if all are full.
  static TierModel Current(int wins);
};

/// The data of the event centre for today, read from `ActivityState`.
struct EventModel {
  static constexpr int kActivity = Var::DAILY_EVENT_ID;
  static ActivityState& State() { return ActivityState::Of(kActivity); }

  using Event = ActivityState::Event;
  static std::vector<Event> RunningEvents();
  /// Returns the announced events that replace a running event soon: it has the same type and ends within a
  /// day.
  static std::vector<Event> ComingSoon();

  struct Task {
    const EventDailyTaskData* data;
    int refreshedTimes;
  };
  /// Returns the tasks that the player can still do or claim. Claimed tasks are left out here, because the
  /// server may pay a prize without sending a new list.
  static std::vector<Task> Tasks();

  /// The state of a prize. Unavailable: the player hasn't reached the goal yet.
  enum class Status { Unavailable, CanCollect, Collected };
  static Status StatusOf(const EventRewardsData& goal) { return StatusOf(goal.m_Id, goal.m_TargetNum); }
  static Status StatusOf(const EventDailyTaskData& task) { return StatusOf(task.m_Id, task.m_TargetNum); }

  // ---- number of prizes that the player can claim
  static int UnclaimedRewards(const Event& event);
  static int UnclaimedTasks();
  static int AllUnclaimed();  ///< for all events and tasks

 private:
  static Status StatusOf(int contentId, int target);
};
