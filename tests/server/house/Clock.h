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

  int64_t Now() const { return moment_ ? *moment_ : Wall() + ahead; }
  int64_t Day() const { return Now() / kDay; }                  ///< changes at midnight
  int64_t Week() const { return WeekOf(Day()); }                ///< changes on Monday
  static int64_t WeekOf(int64_t day) { return (day + 3) / 7; }  ///< day 0 was a Thursday

  /// Runs the call at this time, or as soon as possible if the time has passed.
  void At(int64_t moment, std::function<void()> call) { waiting_.emplace(moment, std::move(call)); }
  /// Runs the call after a pause that only looks natural. Tests set `pace` to 0 to skip such pauses.
  void After(double seconds, std::function<void()> call) {
    At(Now() + int64_t(seconds * 1000 * pace), std::move(call));
  }

  /// Whether the running call has become due by a jump of the clock.
  bool IsJumping() const { return moment_ && *moment_ > Wall() + ahead; }

  void Run() { RunUntil(Wall() + ahead); }  ///< runs the calls that are due
  void Jump(int64_t ms);
  std::optional<int64_t> Next() const {  ///< time of the next call
    return waiting_.empty() ? std::nullopt : std::optional(waiting_.begin()->first);
  }

  double pace = 1;  ///< factor for the pauses of After; 0: none, for tests
  /// Speed relative to the machine's clock. A script that plays faster than real time needs a faster server.
  double speed = 1;
  int64_t ahead = 0;  ///< ms that this clock is ahead of the machine's
  std::function<int64_t()> wall = MachineTime;

 private:
  static int64_t MachineTime();
  int64_t Wall() const { return start_ + int64_t(double(wall() - start_) * speed); }
  void RunUntil(int64_t end);

  std::multimap<int64_t, std::function<void()>> waiting_;
  std::optional<int64_t> moment_;  ///< time of the running call
  int64_t start_ = MachineTime();
};
