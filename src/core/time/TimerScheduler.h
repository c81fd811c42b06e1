#pragma once
#include <vector>

#include "core/base/ServiceModule.h"
#include "core/time/PriorityQueue.h"
#include "core/time/Timer.h"
#include "engine/base/Loop.h"

/// Runs all timers in the step's timer phase, by due time in whole milliseconds of game time. Idle, it costs
/// nothing.
class TimerScheduler : public ServiceModule<TimerScheduler>, public Alive {
 public:
  using Callback = std::function<void()>;

  /// `deferred`: queued only at the end of the next pass.
  Timer StartTimer(const Alive& owner, float timeSeconds, Callback callback, bool loop,
                   bool deferred = false);
  void StopTimer(Timer timer);
  bool IsTimerActive(Timer timer) const;
  /// Ends every timer, whoever owns it: on logout and when the game restarts.
  void ClearAll();

 private:
  struct TimerData {
    std::shared_ptr<Callback> callback;
    std::shared_ptr<bool> owner;
    float duration = 0;
    bool loop = false;
    int id = 0;
  };
  struct TimerIdPair {
    int id;
    int64_t keyTime;
  };
  static int64_t DueKey(float seconds);
  void AddTimer(TimerData timer);
  void FireDueTimers();

  PriorityQueue<int64_t, TimerData> timers;
  std::vector<TimerData> deferredTimers;
  std::vector<TimerIdPair> activeTimers;
  int nextTimerId = 1;
  Handle work_;  // on while something waits
};
