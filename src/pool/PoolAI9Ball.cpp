/*
 * Sets both decisions from the one pushOutState, so at most one is true.
 */
#include "pool/PoolAI9Ball.h"

#include "pool/NineBallVsRule.h"

namespace pool {

void PoolAI9Ball::CheckPushOut(const RoundState& state) {
  pushout = state.pushOutState == PoolRule::PUSH_OUT_START;
  giveUp = NineBallVsRule::MayGiveUp(state);
}

}  // namespace pool
