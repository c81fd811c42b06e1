/*
 * Runs planned calls in order of time, with the clock showing each call's own moment.
 */
#include "server/house/Clock.h"

#include <chrono>

#include "server/line/ServerTime.h"

int64_t ServerClock::MachineTime() {
  using namespace std::chrono;
  static const auto before = system_clock::now().time_since_epoch() - ServerTime::now().time_since_epoch();
  return duration_cast<milliseconds>(before + ServerTime::now().time_since_epoch()).count();
}

void ServerClock::RunUntil(int64_t end) {
  int64_t moment = waiting_.empty() ? end : waiting_.begin()->first;
  while (!waiting_.empty() && waiting_.begin()->first <= end) {
    const auto call = waiting_.extract(waiting_.begin());
    // A call planned for the past during this run sees the current moment, so time never steps
    // back.
    moment_ = moment = std::max(moment, call.key());
    call.mapped()();
  }
  moment_.reset();
}

void ServerClock::Jump(int64_t ms) {
  // Runs first, because `IsJumping` compares with the old `ahead`.
  RunUntil(Wall() + ahead + ms);
  ahead += ms;
}
