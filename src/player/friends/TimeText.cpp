#include "player/friends/TimeText.h"

#include <fmt/format.h>

#include "core/time/TimeUtil.h"

namespace {
/// Returns the number of a calendar day. The difference of two numbers is the days between them.
int64_t DayNumber(const DateTime& time) {
  // These years begin in March, so that a leap day is the last day of its year.
  const int month = (time.Month + 9) % 12;  // 0: March, 11: February
  const int year = time.Month >= 3 ? time.Year : time.Year - 1;
  const int64_t daysBeforeYear = 365LL * year + year / 4 - year / 100 + year / 400;
  const int daysBeforeMonth = (month * 306 + 5) / 10;  // 30.6 per month; rounded, it is right for all months
  return daysBeforeYear + daysBeforeMonth + time.Day;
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
