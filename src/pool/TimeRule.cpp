#include "pool/TimeRule.h"

#include <algorithm>
#include <utility>

namespace pool {

namespace {

// Seconds that a whole potted rack adds, by difficulty and by `matchCount`: how often newMatch was called.
// Later racks add no time.
constexpr int kRacksWithTime = 6;
constexpr int addTime[3][kRacksWithTime] = {
    {480, 180, 120, 90, 60, 30},
    {240, 180, 120, 90, 60, 30},
    {180, 90, 60, 45, 30, 15},
};

// Wider than the cloth: a ball outside has left the table.
constexpr PoolRule::Corners kBounds = {-1225, 1217, 625, -605};

}  // namespace

void TimeRule::resetRoundState(RoundState& state) {
  state = {};
  state.state = STATE_WAITING;
  state.restTime = 2 * 60 * 1000;
  state.counttime = !isPractice;
}

bool TimeRule::checkFreeballArea(const RoundState& state, PoolBall& cueBall) const {
  cueBall.x = std::clamp(cueBall.x, kBounds.left, kBounds.right);
  cueBall.y = std::clamp(cueBall.y, kBounds.bottom, kBounds.top);
  return false;  // always, although the ball is inside the area now
}

void TimeRule::onClick(RoundState& state, std::span<PoolBall> balls) {
  state.state = STATE_RUNNING;
  state.counttime = !isPractice;
}

bool TimeRule::onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) {
  if (ballid == 0) return false;
  // The first pot gives 100 points, each further pot in a row 30 more. Each difficulty doubles the points.
  state.playerScore[0] += (state.combo * 30 + 100) << difficulty;
  state.combo++;
  state.potInOneBreak++;
  const int objectBalls = static_cast<int>(balls.size()) - 1;
  if (state.matchCount < kRacksWithTime && objectBalls > 0) {
    state.restTime += addTime[difficulty][state.matchCount] * 1000 / objectBalls;
  }
  return false;
}

void TimeRule::onRoundOver(RoundState& state, std::span<PoolBall> balls) {
  for (PoolBall& ball : balls) {
    const bool inside = ball.x >= kBounds.left && ball.x <= kBounds.right && ball.y >= kBounds.bottom &&
                        ball.y <= kBounds.top;
    if (!inside) ball.isAvailable = ball.visible = false;
  }
  state.state = STATE_WAITING;
  if (!balls.empty() && !balls[0].isAvailable) {
    putBall(balls, 0, kHeadSpotX, 0, /*ignoreOtherBalls=*/isPractice);
    if (isPractice) state.state = STATE_FREEBALL;
  }
  if (state.restTime < 1) state.state = STATE_END;
  state.counttime = !isPractice;
  if (state.potInOneBreak == 0) state.combo = 0;
  state.potInOneBreak = 0;
}

void TimeRule::onTimeOver(RoundState& state, std::span<PoolBall> balls) {
  // A running shot continues; then onRoundOver ends the game, because restTime is 0.
  if (state.state != STATE_RUNNING) state.state = STATE_END;
  state.counttime = false;
}

int TimeRule::getHonorType(RoundState& state) const {
  const int time = std::exchange(state.roundTime, 0);
  return time > 5 * 60 * 1000 ? 2 : time > 3 * 60 * 1000 ? 1 : 0;
}

void TimeRule::addHonorScore(RoundState& state, int honortype) const {
  constexpr int kScores[] = {2000, 1000, 500};
  if (honortype < 0 || honortype > 2) return;
  // Each rack doubles the points, up to a limit that avoids an overflow.
  state.playerScore[0] += kScores[honortype] << std::min(state.matchCount, 12) << difficulty;
}

}  // namespace pool
