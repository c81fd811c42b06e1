#include "server/core/Season.h"

#include <chrono>

#include "core/values/Var.h"

namespace {
constexpr int64_t kDay = 86400000;

int64_t At(std::chrono::year_month_day date) {
  return int64_t(std::chrono::sys_days(date).time_since_epoch().count()) * kDay;
}
}  // namespace

Season Season::ByDate(int activity, int64_t now) {
  using namespace std::chrono;
  if (activity == Var::DAILY_EVENT_ID) return {0, At(2100y / 1 / 1), 0};
  // In the first week of January, prizes of last year's festival can still be exchanged. So take the year of
  // the date a week ago
  const year_month_day lastWeek(sys_days(days(now / kDay - 7)));
  const year thisYear = lastWeek.year();
  if (activity == Var::CUR_FESTIVAL_ACTIVITY_ID)
    return {At(thisYear / 12 / 1), At((thisYear + years(1)) / 1 / 1), At((thisYear + years(1)) / 1 / 8)};
  if (activity == Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0)
    return {At(thisYear / 6 / 16), At(thisYear / 7 / 1), At(thisYear / 7 / 1)};
  return {};
}
