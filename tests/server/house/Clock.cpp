#include "server/house/Clock.h"

#include <chrono>

int64_t HouseClock::MachineTime() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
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
