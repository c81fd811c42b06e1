/*
 * Keeps one shot as a verification request, replays it later through `Verify` and compares the
 * outcome field by field with a reported one. `TestClientStart` must run before the shot changes
 * the table, and `TestClient` once the result is known. Both use the same static request, so only
 * the last stored shot can be checked, and a repeated `TestClient` replays that shot again.
 */
#include "data/match/VerifyTest.h"

#include <algorithm>

#include "core/log/Debuger.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/match/Verify.h"
#include "pool/PoolTable.h"
#include "proto/check.h"
#include "proto/match.h"
#include "proto/shared.h"

namespace {
constexpr auto kTag = "VerifyTest";

// Created at the first use and never deleted, so no destructor runs for it when the program exits.
CCVerifyRequestStatus& Request() {
  static auto& request = *new CCVerifyRequestStatus;
  return request;
}

bool CheckBall(const CCBall& replayed, const CCBall& reported) {
  // The positions are compared exactly, without a tolerance, because a replay has to give the very
  // same numbers. The id isn't compared, only logged.
  const bool isSame = replayed.pos_x() == reported.pos_x() && replayed.pos_y() == reported.pos_y() &&
                      replayed.is_available() == reported.is_available() &&
                      replayed.is_visible() == reported.is_visible();
  if (!isSame)
    Debuger::LogWarning(kTag, "ball {} differs: replay x={} y={} a={}, report x={} y={} a={}",
                        replayed.ball_id(), replayed.pos_x(), replayed.pos_y(), replayed.is_available(),
                        reported.pos_x(), reported.pos_y(), reported.is_available());
  return isSame;
}

bool CheckPotStatus(const CCPotStatus& replayed, const CCPotStatus& reported) {
  return replayed.pot() == reported.pot() && replayed.comb() == reported.comb() &&
         replayed.n_in_one() == reported.n_in_one() &&
         replayed.has_combintion_shooted() == reported.has_combintion_shooted() &&
         replayed.has_bank_shooted() == reported.has_bank_shooted();
}
}  // namespace

void VerifyTest::TestClientStart(const pool::PoolTable& table, float aim_angle, float aim_px, float aim_py,
                                 float strength, int vs_mode_id, bool is_first_shoot) {
  const pool::RoundState& round = table.roundstate;
  // Takes the balls and the called pocket as they are now. `HandleRequest` reads neither the cue's
  // id nor the shot flag, so fixed values are enough for them.
  Request() = ProtoHelper::CreateCCVerifyRequestStatus(
      ProtoHelper::CreateCCShootStatus(/*cue_id=*/0, /*has_shooted=*/true, aim_angle, aim_px, aim_py,
                                       strength, table.balls, round.callPocket_HoleId),
      round, Verify::ContestType(vs_mode_id), is_first_shoot);
}

bool VerifyTest::TestClient(const CCRoundResultStatus& rrs) {
  ProtoHelper::CCBalls rack;
  // If there are no balls, the rack stays empty and `HandleRequest` falls back to the positions
  // before the shot.
  for (const BallState& ball : GameData::Instance().poolData.balls) ball.CopyTo(*rack.Add());
  return CheckRrs(Verify::HandleRequest(Request(), rack).rrs(), rrs);
}

bool VerifyTest::CheckRrs(const CCRoundResultStatus& replayed, const CCRoundResultStatus& reported) {
  // Balls are paired by their place in the list, not by id, and lists of different lengths are
  // unequal. The comparison stops at the first difference, so at most one ball is logged, and the
  // later fields are then not compared.
  const bool isSame = std::equal(replayed.balls().begin(), replayed.balls().end(), reported.balls().begin(),
                                 reported.balls().end(), CheckBall) &&
                      CheckPotStatus(replayed.pot_status(), reported.pot_status()) &&
                      replayed.fouled() == reported.fouled() && replayed.camp() == reported.camp() &&
                      replayed.turn() == reported.turn() &&
                      replayed.free_ball_state() == reported.free_ball_state() &&
                      replayed.reset_balls() == reported.reset_balls() && replayed.win() == reported.win() &&
                      replayed.pushout_state() == reported.pushout_state();
  if (!isSame)
    Debuger::LogWarning(kTag, "the results differ: replay {}, report {}", replayed.ShortDebugString(),
                        reported.ShortDebugString());
  return isSame;
}
