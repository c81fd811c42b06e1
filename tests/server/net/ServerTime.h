#pragma once
#include <algorithm>
#include <chrono>

/// The machine's time, minus the time that a script's game has lost. On a busy machine, the game runs slower
/// than real time. The server's clock then stops for the lost time, so that 10 seconds are equally long for
/// both. The clock never goes back, because then a day could begin twice. Only for the server's thread.
struct ServerTime {
  using duration = std::chrono::steady_clock::duration;
  using rep = duration::rep;
  using period = duration::period;
  using time_point = std::chrono::time_point<ServerTime>;
  static constexpr bool is_steady = false;  // because `Pause` stops it

  static time_point now() {
    return now_ = std::max(now_, time_point(std::chrono::steady_clock::now().time_since_epoch() - paused_));
  }
  static void Pause(duration time) { paused_ += time; }

 private:
  static inline duration paused_{0};
  static inline time_point now_;
};
