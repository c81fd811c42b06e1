#pragma once
#include <compare>
#include <cstdint>
#include <string>

/// A duration. Days() and Hours() are whole numbers that belong together: Hours() is between 0 and 23.
struct TimeSpan {
  static constexpr int64_t kMsPerHour = 3600000, kMsPerDay = 24 * kMsPerHour;

  int64_t ms = 0;
  int64_t Days() const { return ms / kMsPerDay; }
  int Hours() const { return int(ms / kMsPerHour % 24); }
  double TotalHours() const { return double(ms) / kMsPerHour; }
  auto operator<=>(const TimeSpan&) const = default;
};

/// A local date and time, as the player reads it.
struct DateTime {
  int Year = 1, Month = 1, Day = 1, Hour = 0, Minute = 0, Second = 0, Millisecond = 0;
  int DayOfWeek = 0;  ///< 0: Sunday
  auto operator<=>(const DateTime&) const = default;
};

/// The game's clock. Device time is the local time in milliseconds since the year 1, not Unix time. It stays
/// the same within a step, and ignores changes of the system's clock or time zone. Server time is in Unix
/// milliseconds; the login's answer contains it, and so the gap between both clocks is known. All times that
/// the server sends are in server time.
class TimeUtil {
 public:
  static constexpr int64_t SECONDS_IN_DAY = 86400, SECONDS_IN_HOURS = 3600, SECONDS_IN_MINUTE = 60;

  static inline int64_t TIMEGAPMILLS = 0;        ///< server time minus device time
  static inline bool isServerTimeValid = false;  ///< the gap is known
  static inline int64_t startTime = 0;           ///< device time of the last login request; also its id
  static inline int64_t endTime = 0;             ///< device time of the last login answer

  static int64_t CurrentTimeMills();
  static int64_t CurrentTimeSeconds() { return CurrentTimeMills() / 1000; }
  /// Before the first login answer this is device time.
  static int64_t CurrentTimeMills_Server() { return CurrentTimeMills() + TIMEGAPMILLS; }
  static void UpdateTimeGapMills(int64_t serverTimeMills);
  static bool Over24HoursUntilNow(int64_t prevMillSec);  ///< `prevMillSec`: server time

  /// Returns the local date and time of a Unix time in milliseconds. Both functions do the same.
  static DateTime Timestamp2LocalDateTime(int64_t timeStamp);
  static DateTime TimeStamp2UtcDateTime(int64_t timeStamp) { return Timestamp2LocalDateTime(timeStamp); }
  static TimeSpan TimeSpanToNow_Server(int64_t serverTimeStamp);    ///< time since `serverTimeStamp`
  static TimeSpan TimeSpanFromNow_Server(int64_t serverTimeStamp);  ///< time until `serverTimeStamp`

  // Countdowns. Negative numbers and NaN count as 0.
  static std::string GetTimeString_hms(int64_t seconds);     ///< "01:02:03"; hours grow beyond two digits
  static std::string GetTimeString_ms(float seconds);        ///< "02:03"; minutes grow beyond two digits
  static std::string GetTimeWithColonFormat(int64_t mills);  ///< "1d 01:02:03", without days "01:02:03"
};
