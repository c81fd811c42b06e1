#include "player/friends/TimeText.h"

#include <fmt/format.h>

#include "core/time/TimeUtil.h"

namespace {
/// Returns the number of a calendar day. The difference of two numbers is the days between them. Counts years
/// that begin in March, so that a leap day is the last day of its year.
int64_t DayNumber(const DateTime& time) {
  const int month = (time.Month + 9) % 12, year = time.Year - month / 10;
  return 365LL * year + year / 4 - year / 100 + year / 400 + (month * 306 + 5) / 10 + time.Day;
}
}  // namespace

std::string TimeText::Day(int64_t moment) {
  const DateTime then = TimeUtil::Timestamp2LocalDateTime(moment);
  const DateTime now = TimeUtil::Timestamp2LocalDateTime(TimeUtil::CurrentTimeMills_Server());
  const int64_t days = DayNumber(now) - DayNumber(then);
  if (days <= 0) return "Today";
  if (days == 1) return "Yesterday";
  if (days < 7) return fmt::format("{} days ago", days);
  return fmt::format("{}/{:02}/{:02}", then.Year, then.Month, then.Day);
}

std::string TimeText::Clock(int64_t moment) {
  const DateTime then = TimeUtil::Timestamp2LocalDateTime(moment);
  return fmt::format("{:02}:{:02}", then.Hour, then.Minute);
}

std::string TimeText::Count(int64_t num, const char* unit) {
  return fmt::format("{} {}{}", num, unit, num == 1 ? "" : "s");
}
