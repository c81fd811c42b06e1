#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>

/// The one clock of the house's world, Unix ms in UTC. It can jump ahead; everything that would have happened
/// meanwhile then happens in its order, each at its own moment.
class ServerClock {
 public:
  static constexpr int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute, kDay = 24 * kHour;

  int64_t Now() const { return moment_ ? *moment_ : Wall() + ahead; }
  int64_t Day() const { return Now() / kDay; }                  ///< changes at midnight
  int64_t Week() const { return WeekOf(Day()); }                ///< changes on Monday
  static int64_t WeekOf(int64_t day) { return (day + 3) / 7; }  ///< the first day of all was a Thursday

  /// At that moment of the clock, or at once when it has passed.
  void At(int64_t moment, std::function<void()> call) { waiting_.emplace(moment, std::move(call)); }
  /// A pause that only keeps things natural; `pace` can do away with it.
  void After(double seconds, std::function<void()> call) {
    At(Now() + int64_t(seconds * 1000 * pace), std::move(call));
  }

  /// What runs now would have happened meanwhile.
  bool IsJumping() const { return moment_ && *moment_ > Wall() + ahead; }

  void Run() { RunUntil(Wall() + ahead); }  ///< what is due
  void Jump(int64_t ms);
  std::optional<int64_t> Next() const {  ///< when something is due
    return waiting_.empty() ? std::nullopt : std::optional(waiting_.begin()->first);
  }

  double pace = 1;    ///< 0: pauses take no time, for tests
  double speed = 1;   ///< of the machine's clock: a script that plays faster wants a house that does, too
  int64_t ahead = 0;  ///< ms, of the machine's own clock
  std::function<int64_t()> wall = MachineTime;

 private:
  static int64_t MachineTime();
  int64_t Wall() const { return start_ + int64_t(double(wall() - start_) * speed); }
  void RunUntil(int64_t end);

  std::multimap<int64_t, std::function<void()>> waiting_;
  std::optional<int64_t> moment_;  ///< while something runs
  int64_t start_ = MachineTime();
};
