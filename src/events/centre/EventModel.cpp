/*
 * Derives what the event centre shows from the shared state and the game's tables: win tiers,
 * visible events, open tasks and unclaimed prizes. Nothing is cached, so each call reflects the
 * last answer.
 */
#include "events/centre/EventModel.h"

#include <algorithm>

#include "core/time/TimeUtil.h"

// ---- tiers

float TierModel::Fraction() const {
  // With a base of 3, a maximum of 10 and progress 5, this gives 2/7. A tier without any wins of
  // its own counts as full, which avoids a division by zero.
  const int winsInTier = MaxProgress - BaseProgress;
  return winsInTier > 0 ? float(Progress - BaseProgress) / float(winsInTier) : 1;
}

std::vector<TierModel> TierModel::AllTiers(int wins) {
  std::vector<TierModel> tiers;
  int base = 0;
  for (const auto* data : EventDailyWinRewardData::StageDatas()) {
    // Maxima count from the first win, not per tier. With maxima 3 and 8, 5 wins give 3 of 0 to 3,
    // then 5 of 3 to 8. `std::max` keeps the range valid for `std::clamp` if a table's maximum
    // falls below the previous one.
    const int end = std::max(data->MaxProgress(), base);
    tiers.push_back({data, base, std::clamp(wins, base, end), end});
    base = end;
  }
  return tiers;
}

TierModel TierModel::Current(int wins) {
  const auto tiers = AllTiers(wins);
  const auto firstUnfilled =
      std::find_if(tiers.begin(), tiers.end(), [](auto& tier) { return !tier.IsFull(); });
  // When all tiers are full, the last one stays current. An empty table gives a default tier.
  return firstUnfilled != tiers.end() ? *firstUnfilled : tiers.empty() ? TierModel() : tiers.back();
}

// ---- events and tasks. The server's tables may be newer: what the game's tables don't contain is left out

std::vector<EventModel::Event> EventModel::RunningEvents() {
  // This is a copy, so erasing doesn't touch the shared state.
  auto events = State().RunningEvents();
  std::erase_if(events, [](auto& event) { return !EventData::GetDataById(event.id); });
  return events;
}

std::vector<EventModel::Event> EventModel::ComingSoon() {
  constexpr int64_t kDayMs = TimeUtil::SECONDS_IN_DAY * 1000;
  const int64_t tomorrow = TimeUtil::CurrentTimeMills_Server() + kDayMs;
  const auto running = RunningEvents();
  auto events = State().AnnouncedEvents();
  // An announced event stays only if a running event of its type ends within 24 hours. If that one
  // ends in 5 hours, the next is shown; if in 30 hours, it is not.
  std::erase_if(events, [&](const Event& next) {
    return !EventData::GetDataById(next.id) ||
           std::none_of(running.begin(), running.end(),
                        [&](const Event& event) { return event.type == next.type && event.end < tomorrow; });
  });
  return events;
}

std::vector<EventModel::Task> EventModel::Tasks() {
  std::vector<Task> tasks;
  for (const auto& task : State().DailyTasks())
    if (const auto* data = EventDailyTaskData::GetDataById(task.id);
        data && StatusOf(*data) != Status::Collected)
      tasks.push_back({data, task.refreshedTimes});
  return tasks;
}

EventModel::Status EventModel::StatusOf(int contentId, int target) {
  const auto& progress = State().ProgressOf(contentId);
  // `rewarded` is tested first, because the progress of a claimed prize can still be at its
  // target.
  return progress.rewarded             ? Status::Collected
         : progress.progress >= target ? Status::CanCollect
                                       : Status::Unavailable;
}

int EventModel::UnclaimedRewards(const Event& event) {
  const auto* data = EventData::GetDataById(event.id);
  if (!data) return 0;
  const auto goals = data->GetRewardsData();
  return int(std::count_if(goals.begin(), goals.end(),
                           [](auto* goal) { return StatusOf(*goal) == Status::CanCollect; }));
}

int EventModel::UnclaimedTasks() {
  const auto tasks = Tasks();
  return int(std::count_if(tasks.begin(), tasks.end(),
                           [](auto& task) { return StatusOf(*task.data) == Status::CanCollect; }));
}

int EventModel::AllUnclaimed() {
  int unclaimed = UnclaimedTasks();
  for (const Event& event : RunningEvents()) unclaimed += UnclaimedRewards(event);
  return unclaimed;
}
