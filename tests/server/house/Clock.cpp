#include "server/house/Clock.h"

#include <chrono>

#include "server/line/HouseTime.h"

int64_t HouseClock::MachineTime() {
  using namespace std::chrono;
  static const auto before = system_clock::now().time_since_epoch() - HouseTime::now().time_since_epoch();
  return duration_cast<milliseconds>(before + HouseTime::now().time_since_epoch()).count();
}

void HouseClock::RunUntil(int64_t end) {
  int64_t moment = waiting_.empty() ? end : waiting_.begin()->first;
  while (!waiting_.empty() && waiting_.begin()->first <= end) {
    const auto call = waiting_.extract(waiting_.begin());
    moment_ = moment = std::max(moment, call.key());
    call.mapped()();
  }
  moment_.reset();
}

void HouseClock::Jump(int64_t ms) {
  RunUntil(Wall() + ahead + ms);
  ahead += ms;
}
