/*
 * Packs the state of a table into messages, building large ones from small ones. The list of balls
 * goes into a shot, and the shot into a request for verification; the balls and the pot status go
 * into the result of a round. The functions keep no state and copy what they are given, so a
 * message shows the table as it was at the time of the call.
 */
#include "data/match/ProtoHelper.h"

#include "proto/check.h"
#include "proto/match.h"
#include "proto/shared.h"

using namespace com::halvorine::proto;

ProtoHelper::CCBalls ProtoHelper::CreateCCBalls(std::span<const pool::PoolBall> balls) {
  CCBalls all;
  for (const pool::PoolBall& ball : balls) {
    // Add appends an empty entry that the list owns, so the fields are filled in place.
    CCBall& entry = *all.Add();
    entry.set_ball_id(ball.id);
    entry.set_is_available(ball.isAvailable);
    entry.set_is_visible(ball.visible);
    entry.set_pos_x(ball.x);
    entry.set_pos_y(ball.y);
  }
  return all;
}

// Keeps the order of the message and doesn't check that the list is complete.
std::vector<pool::BallPlace> ProtoHelper::BallPlaces(const CCBalls& balls) {
  std::vector<pool::BallPlace> places;
  for (const CCBall& ball : balls)
    places.push_back({ball.ball_id(), ball.pos_x(), ball.pos_y(), ball.is_available()});
  return places;
}

// Call this before the balls move, because their current positions are copied.
CCShootStatus ProtoHelper::CreateCCShootStatus(int cue_id, bool has_shooted, float aim_angle, float aim_px,
                                               float aim_py, float strength,
                                               std::span<const pool::PoolBall> balls, int target_pocket_id) {
  CCShootStatus shot;
  shot.set_cue_id(cue_id);
  shot.set_has_shooted(has_shooted);
  shot.set_aim_angle(aim_angle);
  shot.set_aim_px(aim_px);
  shot.set_aim_py(aim_py);
  shot.set_strength(strength);
  *shot.mutable_balls() = CreateCCBalls(balls);
  shot.set_target_pocket_id(target_pocket_id);
  return shot;
}

// Takes the shot by value and moves it into the request. A caller that still needs its shot passes
// a copy; otherwise it can move it in.
CCVerifyRequestStatus ProtoHelper::CreateCCVerifyRequestStatus(CCShootStatus shot,
                                                               const pool::RoundState& round,
                                                               int contest_type, bool is_first_shoot) {
  CCVerifyRequestStatus request;
  *request.mutable_shoot_status() = std::move(shot);
  request.set_camp(round.campstate);
  // The message counts players from 1, the rules from 0: currentPlayer 0 becomes turn 1.
  request.set_turn(round.currentPlayer + 1);
  request.set_comb(round.combo);
  request.set_rule(round.rule);
  request.set_pushout_state(round.pushOutState);
  request.set_contest_type(contest_type);
  request.set_is_first_shoot(is_first_shoot);
  return request;
}

CCPotStatus ProtoHelper::CreateCCPotStatus(const pool::RoundState& round) {
  CCPotStatus pots;
  pots.set_pot(round.potCnt);
  pots.set_comb(round.combo);
  pots.set_n_in_one(round.nInOne);
  pots.set_has_combintion_shooted(round.combineShot);
  pots.set_has_bank_shooted(round.bankShot);
  return pots;
}

// Read `round` before it is changed for the next turn, because fouls, pots and the turn must
// describe the same shot.
CCRoundResultStatus ProtoHelper::CreateCCRoundResultStatus(std::span<const pool::PoolBall> balls,
                                                           const pool::RoundState& round, int confirm_state) {
  CCRoundResultStatus result;
  *result.mutable_balls() = CreateCCBalls(balls);
  result.set_fouled(round.fouled);
  *result.mutable_pot_status() = CreateCCPotStatus(round);
  result.set_camp(round.campstate);
  result.set_turn(round.currentPlayer + 1);
  result.set_free_ball_state(round.FreeBallState());
  result.set_reset_balls(round.needResetBalls);
  // Unlike the turn, the winner is sent without adding 1.
  result.set_win(round.winner);
  result.set_confirm_state(confirm_state);
  result.set_pushout_state(round.pushOutState);
  return result;
}
