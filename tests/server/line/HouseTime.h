#pragma once
#include <chrono>

/// The machine's time, without what a script's game has lost. On a busy machine the game can't keep its pace;
/// then the house waits, so that 10 seconds at one are 10 seconds at the other. For the server's thread.
struct HouseTime {
  using duration = std::chrono::steady_clock::duration;
  using rep = duration::rep;
  using period = duration::period;
  using time_point = std::chrono::time_point<HouseTime>;
  static constexpr bool is_steady = false;  // what is lost is taken back at once

  static time_point now() { return time_point(std::chrono::steady_clock::now().time_since_epoch() - lost_); }
  static void Lose(duration time) { lost_ += time; }

 private:
  static inline duration lost_{0};
};
