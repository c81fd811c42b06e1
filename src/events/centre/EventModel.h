#pragma once
#include <vector>

#include "core/values/Var.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"
#include "events/activity/ActivityState.h"

/// A tier of the day's wins: it begins where the last one ended.
struct TierModel {
  const EventDailyWinRewardData* data = nullptr;  ///< null: there are no tiers
  int BaseProgress = 0, Progress = 0, MaxProgress = 0;

  bool IsFull() const { return Progress >= MaxProgress; }
  float Part() const;  ///< 0 to 1

  /// All of them after so many wins.
  static std::vector<TierModel> Of(int wins);
  /// The one that the next win fills; the last one when all are full.
  static TierModel Current(int wins);
};

/// What the event centre has for the player today. All of it comes from `ActivityState`.
struct EventModel {
  static constexpr int kActivity = Var::DAILY_EVENT_ID;
  static ActivityState& State() { return ActivityState::Of(kActivity); }

  using Event = ActivityState::Event;
  static std::vector<Event> Running();
  /// Announced ones show only during the last day of the event that they follow.
  static std::vector<Event> ComingSoon();

  struct Task {
    const EventDailyTaskData* data;
    int refreshedTimes;
  };
  /// Those that can still be done or claimed: a server need not send a new list with what it pays.
  static std::vector<Task> Tasks();

  enum class Status { Unavailable, CanCollect, Collected };
  static Status Of(const EventRewardsData& goal) { return Of(goal.m_Id, goal.m_TargetNum); }
  static Status Of(const EventDailyTaskData& task) { return Of(task.m_Id, task.m_TargetNum); }

  // ---- prizes that wait for the player
  static int UnclaimedRewards(const Event& event);
  static int UnclaimedTasks();
  static int Waiting();  ///< all of them

 private:
  static Status Of(int contentId, int target);
};
