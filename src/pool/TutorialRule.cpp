/*
 * Runs a one-ball lesson: onPotBall notes that ball 1 fell, and onRoundOver reads the note to end
 * the lesson or let the player continue. Only resetBalls clears the note.
 */
#include "pool/TutorialRule.h"

namespace pool {

void TutorialRule::resetBalls(std::span<PoolBall> balls) {
  PlaceBall(balls[0], 0, 0);
  PlaceBall(balls[1], 0, 0);  // puts the ball back into play; the next line moves it to its position
  SetPosAtPocket(balls[1], /*id=*/0);
  pooledBall1 = false;
}

void TutorialRule::SetPosAtPocket(PoolBall& ball, int id) const { ball.SetPosition(603.9f, -301); }

// Sets only these four fields; counters such as combo keep their values.
void TutorialRule::resetRoundState(RoundState& state) {
  state.state = STATE_WAITING;
  state.campstate = CAMP_STATE_OPEN;
  state.isFreeBall = state.fouled = false;
}

bool TutorialRule::onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) {
  if (ballid == 1) pooledBall1 = true;
  if (m_Listener) m_Listener->OnPotBall(balls[ballid]);
  return true;
}

void TutorialRule::onRoundOver(RoundState& state, std::span<PoolBall> balls) {
  state.state = STATE_WAITING;
  // Comes first, so potting both balls in one shot still ends the lesson.
  if (pooledBall1) {
    if (m_Listener) m_Listener->OnRoundOver();
    return;
  }
  state.isFreeBall = !balls[0].isAvailable;
  if (state.isFreeBall) putBall(balls, 0, 0, 0, /*ignoreOtherBalls=*/false);
  if (m_Listener) m_Listener->OnContinueTurn();
}

}  // namespace pool
