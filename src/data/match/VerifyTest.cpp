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

CCVerifyRequestStatus& Request() {
  static auto& vRequestStatus = *new CCVerifyRequestStatus;
  return vRequestStatus;
}

bool CheckBall(const CCBall& one, const CCBall& other) {
  const bool same = one.pos_x() == other.pos_x() && one.pos_y() == other.pos_y() &&
                    one.is_available() == other.is_available() && one.is_visible() == other.is_visible();
  if (!same)
    Debuger::LogWarning(kTag, "ball {}: x={} y={} a={}, but x={} y={} a={}", one.ball_id(), one.pos_x(),
                        one.pos_y(), one.is_available(), other.pos_x(), other.pos_y(), other.is_available());
  return same;
}

bool CheckPotStatus(const CCPotStatus& one, const CCPotStatus& other) {
  return one.pot() == other.pot() && one.comb() == other.comb() && one.n_in_one() == other.n_in_one() &&
         one.has_combintion_shooted() == other.has_combintion_shooted() &&
         one.has_bank_shooted() == other.has_bank_shooted();
}
}  // namespace

void VerifyTest::TestClientStart(const pool::PoolTable& table, float aim_angle, float aim_px, float aim_py,
                                 float strength, int vs_mode_id, bool is_first_shoot) {
  const pool::RoundState& round = table.roundstate;
  Request() = ProtoHelper::CreateCCVerifyRequestStatus(
      ProtoHelper::CreateCCShootStatus(0, true, aim_angle, aim_px, aim_py, strength, table.balls,
                                       round.callPocket_HoleId),
      round, Verify::ContestType(vs_mode_id), is_first_shoot);
}

bool VerifyTest::TestClient(const CCRoundResultStatus& rrs) {
  ProtoHelper::CCBalls rack;
  for (const BallState& ball : GameData::Instance().poolData.balls) ball.CopyTo(*rack.Add());
  return CheckRrs(Verify::HandleRequest(Request(), rack).rrs(), rrs);
}

bool VerifyTest::CheckRrs(const CCRoundResultStatus& one, const CCRoundResultStatus& other) {
  const bool same = std::equal(one.balls().begin(), one.balls().end(), other.balls().begin(),
                               other.balls().end(), CheckBall) &&
                    CheckPotStatus(one.pot_status(), other.pot_status()) && one.fouled() == other.fouled() &&
                    one.camp() == other.camp() && one.turn() == other.turn() &&
                    one.free_ball_state() == other.free_ball_state() &&
                    one.reset_balls() == other.reset_balls() && one.win() == other.win() &&
                    one.pushout_state() == other.pushout_state();
  if (!same)
    Debuger::LogWarning(kTag, "the replay says {}, the report {}", one.ShortDebugString(),
                        other.ShortDebugString());
  return same;
}
