#pragma once
#include <vector>

#include "core/base/ServiceModule.h"
#include "core/time/PriorityQueue.h"
#include "core/time/Timer.h"
#include "engine/base/Loop.h"

/// Runs all timers in the timer phase of each step, in the order in which they are due. Due times are whole
/// milliseconds of game time.
class TimerScheduler : public ServiceModule<TimerScheduler>, public Alive {
 public:
  using Callback = std::function<void()>;

  /// `deferred`: the delay starts at the end of the next timer phase.
  Timer StartTimer(const Alive& owner, float timeSeconds, Callback callback, bool loop,
                   bool deferred = false);
  void StopTimer(Timer timer);
  bool IsTimerActive(Timer timer) const;
  /// Stops all timers of all owners. Called when the player logs out.
  void ClearAll();

 private:
  struct TimerData {
    std::shared_ptr<Callback> callback;
    std::shared_ptr<bool> isOwnerAlive;
    float duration = 0;
    bool loop = false;
    int id = 0;
  };
  struct TimerIdPair {
    int id;
    int64_t keyTime;  // the timer's priority in the queue: ms of game time
  };
  /// Returns 0 for NaN.
  static int64_t ToMilliseconds(float seconds);
  void AddTimer(TimerData timer);
  void FireDueTimers();

  PriorityQueue<int64_t, TimerData> timers;
  std::vector<TimerData> deferredTimers;  // enter the queue at the end of the timer phase
  std::vector<TimerIdPair> activeTimers;  // finds the timers of the queue by their id
  int nextTimerId = 1;
  Handle update_;  // calls `FireDueTimers` while there are timers
};
