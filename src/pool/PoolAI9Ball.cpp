#include "pool/PoolAI9Ball.h"

namespace pool {

void PoolAI9Ball::CheckPushOut(const RoundState& state) {
  pushout = state.pushOutState == PoolRule::PUSH_OUT_START;
  giveUp = state.pushOutState == PoolRule::PUSH_OUT_GIVEUP && !state.isFreeBall;
}

}  // namespace pool
