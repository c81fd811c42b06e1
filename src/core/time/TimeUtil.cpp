/*
 * Converts between device time, server time and text. Device time is the wall clock plus a fixed
 * zone offset and the years before 1970; server time is device time plus a stored gap, so
 * `UpdateTimeGapMills` must run before comparisons with server timestamps are meaningful. The
 * countdown texts drop fractions of a second.
 */
#include "core/time/TimeUtil.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <ctime>

#include "engine/base/Loop.h"

namespace {
tm LocalTime(int64_t unixMills) {
  // Rounds down before 1970 too: -1 ms becomes second -1, which matches the millisecond 999 in
  // `Timestamp2LocalDateTime`.
  const time_t seconds = time_t(std::floor(double(unixMills) / 1000));
  tm local{};
  localtime_r(&seconds, &local);
  return local;
}
}  // namespace

int64_t TimeUtil::CurrentTimeMills() {
  constexpr int64_t kMsBefore1970 = 62135596800000;  // since the year 1
  // Calculated only once, so that a change of the time zone doesn't change the device time.
  static const int64_t zoneOffsetMs = LocalTime(clockNow().wallMs).tm_gmtoff * int64_t(1000);
  return clockNow().wallMs + zoneOffsetMs + kMsBefore1970;
}

void TimeUtil::UpdateTimeGapMills(int64_t serverTimeMills) {
  isServerTimeValid = true;
  // The gap also cancels the zone offset and the different starting year, so adding it to device
  // time gives Unix milliseconds.
  TIMEGAPMILLS = serverTimeMills - CurrentTimeMills();
}

bool TimeUtil::Over24HoursUntilNow(int64_t prevMillSec) {
  // Exactly 24 hours doesn't count yet.
  return CurrentTimeMills_Server() - prevMillSec > SECONDS_IN_DAY * 1000;
}

DateTime TimeUtil::Timestamp2LocalDateTime(int64_t timeStamp) {
  const tm local = LocalTime(timeStamp);
  return {local.tm_year + 1900,
          local.tm_mon + 1,
          local.tm_mday,
          local.tm_hour,
          local.tm_min,
          local.tm_sec,
          int((timeStamp % 1000 + 1000) % 1000),
          local.tm_wday};
}

TimeSpan TimeUtil::TimeSpanToNow_Server(int64_t serverTimeStamp) {
  return {CurrentTimeMills_Server() - serverTimeStamp};
}
TimeSpan TimeUtil::TimeSpanFromNow_Server(int64_t serverTimeStamp) {
  return {serverTimeStamp - CurrentTimeMills_Server()};
}

std::string TimeUtil::GetTimeString_hms(int64_t seconds) {
  seconds = std::max<int64_t>(seconds, 0);
  return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

std::string TimeUtil::GetTimeString_ms(float seconds) {
  constexpr float kMaxSeconds = 1e12f;  // must fit into int64_t
  // Infinity also counts as 0, and 59.9 shows "00:59".
  const int64_t wholeSeconds = std::isfinite(seconds) ? int64_t(std::clamp(seconds, 0.f, kMaxSeconds)) : 0;
  return fmt::format("{:02}:{:02}", wholeSeconds / 60, wholeSeconds % 60);
}

std::string TimeUtil::GetTimeWithColonFormat(int64_t mills) {
  // For 90061000 ms this gives 90061 seconds and 1 day; the remaining 3661 seconds make "1d
  // 01:01:01".
  const int64_t seconds = std::max<int64_t>(mills, 0) / 1000, days = seconds / SECONDS_IN_DAY;
  return (days ? fmt::format("{}d ", days) : "") + GetTimeString_hms(seconds % SECONDS_IN_DAY);
}
