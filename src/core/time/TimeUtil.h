#pragma once
#include <compare>
#include <cstdint>
#include <string>

/// A length of time. The parts are whole and add up: Days, then Hours up to 23.
struct TimeSpan {
  int64_t ms = 0;
  int64_t Days() const { return ms / 86400000; }
  int Hours() const { return int(ms / 3600000 % 24); }
  double TotalHours() const { return double(ms) / 3600000; }
  auto operator<=>(const TimeSpan&) const = default;
};

/// A moment as the player's wall shows it.
struct DateTime {
  int Year = 1, Month = 1, Day = 1, Hour = 0, Minute = 0, Second = 0, Millisecond = 0;
  int DayOfWeek = 0;  ///< 0: Sunday
  auto operator<=>(const DateTime&) const = default;
};

/// The game's one clock. Device time is local time in milliseconds since the year 1, not Unix time. It stands
/// still within a step and does not follow changes of the system's clock or zone. The login answer teaches
/// the gap to the server's clock, which counts Unix milliseconds; countdowns and requests use server time.
class TimeUtil {
 public:
  static constexpr int64_t SECONDS_IN_DAY = 86400, SECONDS_IN_HOURS = 3600, SECONDS_IN_MINUTE = 60;

  static inline int64_t TIMEGAPMILLS = 0;        ///< server time minus device time
  static inline bool isServerTimeValid = false;  ///< the gap has been learned
  static inline int64_t startTime = 0;           ///< transaction id of the last login request
  static inline int64_t endTime = 0;             ///< device time of the last login answer

  static int64_t CurrentTimeMills();
  static int64_t CurrentTimeSeconds() { return CurrentTimeMills() / 1000; }
  /// Before the first login answer this is device time.
  static int64_t CurrentTimeMills_Server() { return CurrentTimeMills() + TIMEGAPMILLS; }
  static void UpdateTimeGapMills(int64_t serverTimeMills);
  static bool Over24HoursUntilNow(int64_t prevMillSec);

  /// Local date and time of a moment in Unix milliseconds. Both names do the same.
  static DateTime Timestamp2LocalDateTime(int64_t timeStamp);
  static DateTime TimeStamp2UtcDateTime(int64_t timeStamp) { return Timestamp2LocalDateTime(timeStamp); }
  static TimeSpan TimeSpanToNow_Server(int64_t serverTimeStamp);    ///< how long ago
  static TimeSpan TimeSpanFromNow_Server(int64_t serverTimeStamp);  ///< how long until then

  // Countdowns. What is negative or no number counts as 0
  static std::string GetTimeString_hms(int64_t seconds);     ///< "01:02:03"; hours grow beyond two digits
  static std::string GetTimeString_ms(float seconds);        ///< "02:03"; minutes grow beyond two digits
  static std::string GetTimeWithColonFormat(int64_t mills);  ///< "1d 01:02:03", without days "01:02:03"
};
