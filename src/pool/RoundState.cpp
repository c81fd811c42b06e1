/*
 * Clears the match state at two nested levels, new break and single shot, and derives the
 * ball-in-hand code from it.
 */
#include "pool/RoundState.h"

#include "pool/PoolRule.h"

namespace pool {

int RoundState::FreeBallState() const {
  if (!isFreeBall) return -1;
  return campstate == PoolRule::CAMP_STATE_BREAKOFF ? 0 : 1;
}

void RoundState::Reset() {
  campstate = PoolRule::CAMP_STATE_BREAKOFF;
  pushOutState = PoolRule::PUSH_OUT_NONE;
  callPocket_HoleId = targetPocket_HoleId = -1;
  foulCount = {};
  ResetShot();
}

void RoundState::ResetShot() {
  fouled = isSwitchPlayer = pooledball8 = pooledball9 = false;
  // The empty value can't be 0, because that is the cue ball's number.
  firsthit = firstpot = -1;
  validPotCnt = potCnt = blockcount = 0;
  ResetBallRoundStates();
}

}  // namespace pool
