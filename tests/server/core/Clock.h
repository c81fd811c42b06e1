#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>

/// The clock of the test server: Unix ms, UTC. When it jumps ahead, it runs all calls that become due, in
/// their order, and each call sees the time for which it was planned.
class ServerClock {
 public:
  static constexpr int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute, kDay = 24 * kHour;

  int64_t Now() const { return currentCallTime_ ? *currentCallTime_ : ScaledWallMs() + aheadMs; }
  int64_t Day() const { return Now() / kDay; }                  ///< changes at midnight
  int64_t Week() const { return WeekOf(Day()); }                ///< changes on Monday
  static int64_t WeekOf(int64_t day) { return (day + 3) / 7; }  ///< day 0 was a Thursday

  /// Runs the call at this time, or as soon as possible if the time has passed.
  void At(int64_t time, std::function<void()> call) { calls_.emplace(time, std::move(call)); }
  /// Runs the call after a pause that only looks natural. Tests set `pauseFactor` to 0 to skip such pauses.
  void AfterPause(double seconds, std::function<void()> call) {
    At(Now() + int64_t(seconds * 1000 * pauseFactor), std::move(call));
  }

  /// Returns whether a jump of the clock has made the running call due.
  bool IsJumping() const { return currentCallTime_ && *currentCallTime_ > ScaledWallMs() + aheadMs; }

  void RunDueCalls() { RunUntil(ScaledWallMs() + aheadMs); }
  void Jump(int64_t ms);  ///< moves the clock ahead, and runs the calls that become due
  std::optional<int64_t> NextCallTime() const {
    return calls_.empty() ? std::nullopt : std::optional(calls_.begin()->first);
  }

  double pauseFactor = 1;  ///< factor for the pauses of `AfterPause`; 0: none, for tests
  /// Speed relative to the machine's clock. A script that plays faster than real time needs a faster server.
  double speed = 1;
  int64_t aheadMs = 0;                          ///< how far this clock is ahead of the machine's
  std::function<int64_t()> wallMs = MachineMs;  ///< replaced by tests

 private:
  static int64_t MachineMs();
  int64_t ScaledWallMs() const { return startMs_ + int64_t(double(wallMs() - startMs_) * speed); }
  void RunUntil(int64_t end);

  std::multimap<int64_t, std::function<void()>> calls_;
  std::optional<int64_t> currentCallTime_;  ///< time of the running call
  int64_t startMs_ = MachineMs();
};
