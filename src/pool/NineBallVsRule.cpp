#include "pool/NineBallVsRule.h"

#include <algorithm>
#include <utility>

namespace pool {

namespace {

constexpr int kNine = 9;
constexpr int kMinBreakContacts = 4;  // contacts with cushions that a break without a pot needs
constexpr float kFootSpotX = 705;     // the 9 returns here if an illegal break has potted it

// Call at the end of each shot after the break, and when the time is over. The right to push out lasts for
// one shot, and so does the opponent's right to hand the turn back.
void AdvancePushOut(RoundState& state) {
  if (state.pushOutState == PoolRule::PUSH_OUT_RUNNING) {
    state.pushOutState = PoolRule::PUSH_OUT_GIVEUP;
  } else if (state.pushOutState != PoolRule::PUSH_OUT_NONE) {
    state.pushOutState = PoolRule::PUSH_OUT_END;
  }
}

}  // namespace

void NineBallVsRule::resetBalls(std::span<PoolBall> balls) {
  if (isBallPosFromNet) return PlaceFromNet(balls);

  // Column and row of each ball in the rack.
  constexpr int kDiamond[][2] = {{0, 0}, {1, 0}, {1, 1}, {2, 0}, {2, 1}, {2, 2}, {3, 1}, {3, 2}, {4, 2}};
  PlaceBall(balls[0], kHeadSpotX, 0);
  int ball = 1;
  for (const auto& [column, row] : kDiamond) {
    const Spot spot = RackSpot(column, row);
    PlaceBall(balls[ball++], spot.x, spot.y);
  }
  std::swap(balls[5].x, balls[kNine].x);  // the 9 belongs in the middle
  std::swap(balls[5].y, balls[kNine].y);
}

bool NineBallVsRule::isAvailableTarget(const RoundState& state, std::span<const PoolBall> balls,
                                       int id) const {
  if (id == 0) return false;
  return IsValidPushOut(state) || std::none_of(balls.begin() + 1, balls.begin() + id,
                                               [](const PoolBall& ball) { return ball.isAvailable; });
}

void NineBallVsRule::onHitBall(RoundState& state, int ballid1, int ballid2, std::span<PoolBall> balls) {
  if (!RecordCueBallHit(state, ballid1, ballid2) || isAvailableTarget(state, balls, state.firsthit)) return;
  Foul(state, TIP_FOUL_BADSTROCKE);
}

bool NineBallVsRule::onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls,
                               const PoolHole& hole) {
  if (ballid == kNine) {
    state.pooledball9 = true;
    state.targetPocket_HoleId = hole.id;
  }
  RecordPot(state, ballid, balls, /*valid=*/true);
  return ballid != 0;
}

void NineBallVsRule::onRoundOver(RoundState& state, std::span<PoolBall> balls) {
  state.state = STATE_WAITING;
  const bool wasPushOut = IsValidPushOut(state);
  if (state.campstate == CAMP_STATE_BREAKOFF) {
    if (JudgeBreak(state, balls)) return;
  } else {
    CheckFoul(state, balls);
    if (CheckOver(state, balls)) return;
    AdvancePushOut(state);
  }
  // A push-out always passes the turn, and its fouls give no ball in hand.
  if (wasPushOut) state.fouled = state.isFreeBall = false;
  EndRound(state, wasPushOut || state.fouled || state.validPotCnt < 1);
}

bool NineBallVsRule::JudgeBreak(RoundState& state, std::span<PoolBall> balls) {
  if (!balls[kNine].isAvailable) {
    if (!state.fouled && balls[0].isAvailable) {
      setWin(state);
      return true;
    }
    HandleIllegalBreak(state, balls);
    putBall(balls, kNine, kFootSpotX, 0, /*ignoreOtherBalls=*/false);
  } else if (!balls[0].isAvailable || (state.validPotCnt < 1 && state.blockcount < kMinBreakContacts)) {
    HandleIllegalBreak(state, balls);
  } else {
    state.campstate = CAMP_STATE_OPEN;
    state.pushOutState = PUSH_OUT_START;
    if (state.fouled)
      OnTip(TIP_FOUL_BADSTROCKE, state.currentPlayer);  // no ball in hand, but the turn passes
  }
  return false;
}

void NineBallVsRule::CheckFoul(RoundState& state, std::span<PoolBall> balls) {
  // The players see only the tip for the last foul.
  if (!IsValidPushOut(state)) {
    if (state.validPotCnt < 1 && state.blockcount == 0) Foul(state, TIP_FOUL_BADSTROCKE);
    if (state.firsthit < 0) Foul(state, TIP_FOUL_CUE_NOHIT);
  }
  RespotCueBall(state, balls);
  AnnounceFoul(state);
}

bool NineBallVsRule::CheckOver(RoundState& state, std::span<PoolBall> balls) {
  if (!state.pooledball9) return false;
  if (IsValidPushOut(state) || state.fouled) {
    putBall(balls, kNine, 0, 0, /*ignoreOtherBalls=*/false);  // back to the middle of the table
    return false;
  }
  if (IsCallPocketBall(state) && state.callPocket_HoleId != state.targetPocket_HoleId) {
    setLose(state);
  } else {
    setWin(state);
  }
  return true;
}

void NineBallVsRule::onTimeOver(RoundState& state, std::span<PoolBall> balls) {
  AdvancePushOut(state);
  VSRule::onTimeOver(state, balls);
}

}  // namespace pool
