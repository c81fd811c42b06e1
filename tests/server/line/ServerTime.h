#pragma once
#include <algorithm>
#include <chrono>

/// The machine's time, without what a script's game has lost. On a busy machine the game can't keep its pace;
/// then the house waits, so that 10 seconds at one are 10 seconds at the other: its clock stands, and never
/// goes back, else a day would begin twice. For the server's thread.
struct ServerTime {
  using duration = std::chrono::steady_clock::duration;
  using rep = duration::rep;
  using period = duration::period;
  using time_point = std::chrono::time_point<ServerTime>;
  static constexpr bool is_steady = false;  // it stands at times

  static time_point now() {
    return now_ = std::max(now_, time_point(std::chrono::steady_clock::now().time_since_epoch() - lost_));
  }
  static void Lose(duration time) { lost_ += time; }

 private:
  static inline duration lost_{0};
  static inline time_point now_;
};
