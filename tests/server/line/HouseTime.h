#pragma once
#include <atomic>
#include <chrono>

/// The machine's time, without what a script's game has lost. On a busy machine the game can't keep its pace;
/// then the house waits, so that 10 seconds at one are 10 seconds at the other.
struct HouseTime {
  using duration = std::chrono::nanoseconds;
  using rep = duration::rep;
  using period = duration::period;
  using time_point = std::chrono::time_point<HouseTime>;
  static constexpr bool is_steady = true;

  static time_point now() {
    const duration since = std::chrono::steady_clock::now().time_since_epoch();
    duration last = last_, now = since - lost_.load();
    while (now > last && !last_.compare_exchange_weak(last, now)) {
    }
    return time_point(std::max(now, last));  // stands still until what was lost is over
  }
  static void Lose(duration time) { lost_ = lost_.load() + time; }

 private:
  static inline std::atomic<duration> lost_{duration(0)}, last_{duration(0)};
};
