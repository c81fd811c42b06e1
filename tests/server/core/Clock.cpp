#include "server/core/Clock.h"

#include <chrono>

#include "server/net/ServerTime.h"

/// Unix ms. This clock stops whenever `ServerTime` stops.
int64_t ServerClock::MachineMs() {
  using namespace std::chrono;
  static const auto offset = system_clock::now().time_since_epoch() - ServerTime::now().time_since_epoch();
  return duration_cast<milliseconds>(offset + ServerTime::now().time_since_epoch()).count();
}

void ServerClock::RunUntil(int64_t end) {
  int64_t time = calls_.empty() ? end : calls_.begin()->first;
  while (!calls_.empty() && calls_.begin()->first <= end) {
    const auto call = calls_.extract(calls_.begin());
    // A call may plan another call for a time that has passed. Then the clock doesn't go back.
    currentCallTime_ = time = std::max(time, call.key());
    call.mapped()();
  }
  currentCallTime_.reset();
}

void ServerClock::Jump(int64_t ms) {
  RunUntil(ScaledWallMs() + aheadMs + ms);
  aheadMs += ms;
}
