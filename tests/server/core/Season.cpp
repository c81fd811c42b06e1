#include "server/core/Season.h"

#include <chrono>

#include "core/values/Var.h"

namespace {
constexpr int64_t kDay = 86400000;  // ms

int64_t At(std::chrono::year_month_day date) {
  return int64_t(std::chrono::sys_days(date).time_since_epoch().count()) * kDay;
}
}  // namespace

Season Season::ByDate(int activity, int64_t now) {
  using namespace std::chrono;
  if (activity == Var::DAILY_EVENT_ID) return {0, At(2100y / 1 / 1), 0};  // always open
  // The first week of January still belongs to last year's festival: players can exchange its goods.
  const year_month_day weekAgo(sys_days(days(now / kDay - 7)));
  const year thisYear = weekAgo.year(), nextYear = thisYear + years(1);
  if (activity == Var::CUR_FESTIVAL_ACTIVITY_ID)
    return {At(thisYear / 12 / 1), At(nextYear / 1 / 1), At(nextYear / 1 / 8)};
  if (activity == Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0)
    return {At(thisYear / 6 / 16), At(thisYear / 7 / 1), At(thisYear / 7 / 1)};
  return {};
}
