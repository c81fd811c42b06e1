#include "pool/VSRule.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "pool/PoolMath.h"

namespace pool {

namespace {

constexpr int kBlack = 8;
constexpr int kMinBreakContacts = 3;  // contacts with cushions that a break without a pot needs

bool IsSolid(int id) { return id >= 1 && id < kBlack; }
bool IsStripe(int id) { return id > kBlack; }

// Returns whether the player to shoot plays solids. Only for decided groups: `campstate` is then the group of
// player 0.
bool PlaysSolids(const RoundState& state) {
  return (state.campstate == PoolRule::CAMP_STATE_SOLIDE_COLOR) == (state.currentPlayer == 0);
}

}  // namespace

void VSRule::OnTip(int tipId, int playId) const {
  if (tipId >= 0 && m_Listener) m_Listener->Tip(tipId, playId);
}

void VSRule::SetCCBalls(std::span<const BallPlace> places) {
  ccballs.clear();
  for (const BallPlace& place : places) {
    if (place.IsValid()) {
      ccballs.push_back(place);
    } else {
      Context().Log(LogLevel::Warning, "Ignored a ball with an invalid position in the received rack: " +
                                           std::to_string(place.id));
    }
  }
}

VSRule::Spot VSRule::RackSpot(int column, int row) {
  constexpr float pitch = 2 * (BALL_RADIUS + 2);
  const float c = static_cast<float>(column), j = static_cast<float>(row);
  // 505: x of the foremost ball.
  // - 0.5f: random racks then move each ball by 0 to 1 mm, so the average position is exact.
  // In every other column, the outer balls are a little further forward, so that the rack is loose.
  const float forward = column % 2 == 0 ? -2.0f * static_cast<float>(std::abs(row - column / 2)) : 0;
  return {505 + c * pitch * PoolMath::CosDeg(30) + forward - 0.5f,
          -c * pitch * PoolMath::SinDeg(30) + j * pitch - 0.5f};
}

void VSRule::PlaceFromNet(std::span<PoolBall> balls) const {
  for (PoolBall& ball : balls) ball.isAvailable = ball.visible = false;
  for (const BallPlace& place : ccballs) {
    if (place.id >= static_cast<int>(balls.size())) continue;
    balls[place.id].Reset(/*resetQuat=*/true);
    balls[place.id].Update(place);
  }
}

void VSRule::resetRoundState(RoundState& state) {
  const int modeFlags = state.rule;
  state = {};
  state.rule = modeFlags;
  state.state = STATE_WAITING;
}

bool VSRule::isAvailableTarget(const RoundState& state, std::span<const PoolBall> balls, int id) const {
  if (id == 0) return false;
  if (state.campstate == CAMP_STATE_BREAKOFF) return true;

  const auto isInPlayersGroup = [&](int ball) {
    if (state.campstate == CAMP_STATE_OPEN) return ball != 0 && ball != kBlack;
    return PlaysSolids(state) ? IsSolid(ball) : IsStripe(ball);
  };
  if (id != kBlack) return isInPlayersGroup(id);
  // The 8 may be hit when the player's group is potted.
  return std::ranges::none_of(
      balls, [&](const PoolBall& ball) { return ball.isAvailable && isInPlayersGroup(ball.id); });
}

bool VSRule::checkFreeballArea(const RoundState& state, PoolBall& cueBall) const {
  const Corners area = isUnderlineFreeball(state) ? freeAreaCorners : insideTableCorners;
  return cueBall.x - BALL_RADIUS >= area.left && cueBall.x + BALL_RADIUS <= area.right &&
         cueBall.y + BALL_RADIUS <= area.top && cueBall.y - BALL_RADIUS >= area.bottom;
}

void VSRule::onClick(RoundState& state, std::span<PoolBall> balls) {
  state.state = STATE_RUNNING;
  state.isFreeBall = false;
  foulTipId = -1;  // the tip of a foul may still be set after a break or the end of a match
}

bool VSRule::RecordCueBallHit(RoundState& state, int ballid1, int ballid2) {
  if (ballid1 != 0 && ballid2 != 0) return false;
  const int hit = ballid1 + ballid2;  // the number of the other ball, because the cue ball is 0
  state.ballRoundStates[hit].hitByCueball = true;
  if (state.firsthit > 0) return false;
  state.firsthit = hit;
  return true;
}

void VSRule::Foul(RoundState& state, int tipId) {
  state.fouled = true;
  foulTipId = tipId;
}

void VSRule::onHitBall(RoundState& state, int ballid1, int ballid2, std::span<PoolBall> balls) {
  if (!RecordCueBallHit(state, ballid1, ballid2) || isAvailableTarget(state, balls, state.firsthit)) return;
  const bool isOnBlack = isAvailableTarget(state, balls, kBlack);  // the player's group is potted
  // The other tips name the player's group. They don't fit before the groups are decided, or when the player
  // must hit the 8.
  if (state.campstate < CAMP_STATE_SOLIDE_COLOR || isOnBlack) return Foul(state, TIP_FOUL_BADSTROCKE);
  Foul(state, PlaysSolids(state) ? TIP_FOUL_BADHIT_SLOID : TIP_FOUL_BADHIT_STRIP);
}

void VSRule::onHitBlocker(RoundState& state, int ballid, int blockerid) {
  state.blockcount++;
  // PoolRule.cpp lists the cushions: 0 to 3 are the outer edge, from 10 on the pockets' jaws.
  const bool isRail = blockerid >= 4 && blockerid <= 9;
  if (isRail) state.ballRoundStates[ballid].blocked = true;
}

void VSRule::RecordPot(RoundState& state, int ballid, std::span<PoolBall> balls, bool valid) {
  if (ballid == 0) {
    state.fouled = true;
  } else {
    state.potCnt++;
    state.ballRoundStates[ballid].potted = true;
    if (state.firstpot < 0) state.firstpot = ballid;
    if (valid) state.validPotCnt++, state.combo++;
  }
  if (m_Listener) m_Listener->OnPotBall(balls[ballid]);
}

bool VSRule::onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) {
  const bool valid = isAvailableTarget(state, balls, ballid);
  if (ballid == kBlack) {
    if (!valid) state.fouled = true;
    state.pooledball8 = true;
    state.targetPocket_HoleId = hole.id;
  }
  RecordPot(state, ballid, balls, valid);
  return valid;
}

void VSRule::checkBallPosition(PoolBall& ball) const {
  // Only for the straight parts of the cushions: a ball in a pocket's opening stays where it is. The limits
  // are those of the small pockets, for every table.
  constexpr float endRail = 432.2f, sideFrom = 75.1f, sideTo = 927.5f;
  constexpr float r = BALL_RADIUS;
  const float x = ball.x, y = ball.y;

  const bool atEndRail = y + r < endRail && y - r > -endRail;
  if (x - r < insideTableCorners.left && atEndRail) {
    ball.x = insideTableCorners.left + r;
  } else if (x + r > insideTableCorners.right && atEndRail) {
    ball.x = insideTableCorners.right - r;
  }
  const bool atSideRail = (x - r > -sideTo && x + r < -sideFrom) || (x - r > sideFrom && x + r < sideTo);
  if (y + r > insideTableCorners.top && atSideRail) {
    ball.y = insideTableCorners.top - r;
  } else if (y - r < insideTableCorners.bottom && atSideRail) {
    ball.y = insideTableCorners.bottom + r;
  }
}

void VSRule::onRoundOver(RoundState& state, std::span<PoolBall> balls) {
  state.state = STATE_WAITING;
  if (state.campstate == CAMP_STATE_BREAKOFF) {
    JudgeBreak(state, balls);
  } else {
    if (CheckOver(state, balls)) return;
    CheckFoul(state, balls);
    if (state.campstate == CAMP_STATE_OPEN) CheckCamp(state);
  }
  EndRound(state, state.fouled || state.validPotCnt < 1);
}

void VSRule::JudgeBreak(RoundState& state, std::span<PoolBall> balls) {
  if (!balls[kBlack].isAvailable) {
    Restart(state, balls);
  } else if (!balls[0].isAvailable || (state.validPotCnt < 1 && state.blockcount < kMinBreakContacts)) {
    HandleIllegalBreak(state, balls);  // `campstate` stays: the next shot is judged as a break, too
  } else {
    state.campstate = CAMP_STATE_OPEN;
  }
}

void VSRule::Restart(RoundState& state, std::span<PoolBall> balls) {
  OnTip(TIP_BREAKING_RESTART, state.currentPlayer);
  resetBalls(balls);
  state.combo = 0;
  state.Reset();  // also clears the pots, so `onRoundOver` passes the turn: the opponent breaks
}

void VSRule::HandleIllegalBreak(RoundState& state, std::span<PoolBall> balls) {
  OnTip(TIP_BREAKING_ILLEGEN, state.currentPlayer);
  state.fouled = true;
  PutOnHeadSpot(balls);
}

void VSRule::PutOnHeadSpot(std::span<PoolBall> balls) const {
  // putBall leaves a gap of 1 mm to other balls. If the cue ball fits on the spot without this gap, it stays
  // there.
  const bool fits = canPut(balls, 0, kHeadSpotX, 0);
  putBall(balls, 0, kHeadSpotX, 0, /*ignoreOtherBalls=*/fits);
}

bool VSRule::CheckOver(RoundState& state, std::span<const PoolBall> balls) {
  if (balls[kBlack].isAvailable) return false;

  // More than one valid pot: the shot has also potted the last ball of the group, which isn't allowed.
  const bool isLegalPot = state.pooledball8 && !state.fouled && state.validPotCnt <= 1;
  if (!isLegalPot) {
    state.lastFouledPlayer = state.currentPlayer;
    setLose(state);
  } else if (IsCallPocketBall(state) && state.callPocket_HoleId != state.targetPocket_HoleId) {
    setLose(state);
  } else {
    setWin(state);
  }
  return true;
}

void VSRule::CheckFoul(RoundState& state, std::span<PoolBall> balls) {
  // The players see only the tip for the last foul.
  if (state.validPotCnt < 1 && state.blockcount == 0) Foul(state, TIP_FOUL_BADSTROCKE);
  if (state.firsthit < 0) Foul(state, TIP_FOUL_CUE_NOHIT);
  RespotCueBall(state, balls);
  AnnounceFoul(state);
}

void VSRule::RespotCueBall(RoundState& state, std::span<PoolBall> balls) {
  const bool potted = !balls[0].isAvailable;
  if (potted) Foul(state, TIP_FOUL_CUE_POT);
  if (potted || (state.fouled && !checkFreeballArea(state, balls[0])))
    putBall(balls, 0, 0, 0, /*ignoreOtherBalls=*/false);
}

void VSRule::AnnounceFoul(RoundState& state) {
  OnTip(foulTipId, state.currentPlayer);
  foulTipId = -1;
  state.isFreeBall = state.fouled && state.pushOutState != PUSH_OUT_RUNNING;  // a push-out has no penalty
  if (state.isFreeBall) OnTip(TIP_FREEBALL, 1 - state.currentPlayer);
}

void VSRule::CheckCamp(RoundState& state) {
  if (state.fouled || state.validPotCnt < 1) return;
  const bool solidsForPlayer0 = IsSolid(state.firstpot) == (state.currentPlayer == 0);
  state.campstate = solidsForPlayer0 ? CAMP_STATE_SOLIDE_COLOR : CAMP_STATE_STRIP_COLOR;
  if (m_Listener) m_Listener->ConfirmCamp();
}

void VSRule::EndRound(RoundState& state, bool passTurn) {
  if (passTurn) {
    switchPlayer(state);
  } else if (m_Listener) {
    m_Listener->OnContinueTurn();
  }
  if (!Context().IsNet()) SetStateToNextRound(state);
}

void VSRule::switchPlayer(RoundState& state) {
  if (m_Listener) m_Listener->SwitchPlayer();
  state.isSwitchPlayer = true;
}

void VSRule::onTimeOver(RoundState& state, std::span<PoolBall> balls) {
  OnTip(TIP_FOUL_TIMEOVER, state.currentPlayer);
  if (state.campstate == CAMP_STATE_BREAKOFF) OnTip(TIP_BREAKING, 1 - state.currentPlayer);
  state.fouled = state.isFreeBall = true;
  EndRound(state, /*passTurn=*/true);
}

void VSRule::onPushOut(RoundState& state) {
  state.pushOutState = PUSH_OUT_RUNNING;
  OnTip(TIP_PUSHOUT, state.currentPlayer);
}

void VSRule::giveUpStrick(RoundState& state, std::span<PoolBall> balls) {
  OnTip(TIP_GIVEUP_STRICK, state.currentPlayer);
  state.pushOutState = PUSH_OUT_END;
  EndRound(state, /*passTurn=*/true);
}

void VSRule::EndMatch(RoundState& state, int winner) {
  state.state = STATE_END;
  state.winner = winner;
  if (m_Listener) m_Listener->OnWin(winner);
}

void VSRule::setWin(RoundState& state) { EndMatch(state, state.currentPlayer); }

void VSRule::setLose(RoundState& state) { EndMatch(state, 1 - state.currentPlayer); }

}  // namespace pool
