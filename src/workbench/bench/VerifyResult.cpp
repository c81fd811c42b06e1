/*
 * Turns a shot given as plain structs into a request message, passes it to `Verify` and turns the
 * answer back into plain structs. A running match supplies only the camp and whether this is the
 * first shot; the balls come from the caller. `test` builds on `compute`: it runs the same shot
 * twice and compares the balls with each other and with the expected ones.
 */
#include "workbench/bench/VerifyResult.h"

#include <algorithm>

#include "core/log/Debuger.h"
#include "data/match/ProtoHelper.h"
#include "data/match/Verify.h"
#include "match/PlaySceneCtr.h"
#include "match/PoolCtr.h"
#include "proto/check.h"
#include "ui/GameMgr.h"

namespace {
constexpr auto kTag = "VerifyResult";

std::string Text(const VerifyResult::BallStatus& ball) {
  return fmt::format("ball id={} x={} y={} v={} a={}", ball.ball_id, ball.pos_x, ball.pos_y, ball.is_visible,
                     ball.is_available);
}
}  // namespace

// The values are positional, so their order must be that of the fields in `BallStatus`.
void VerifyResult::BallStatus::updateByPoolBall(const pool::PoolBall& ball) {
  *this = {ball.id, ball.IsVisible(), ball.x, ball.y, ball.isAvailable};
}

VerifyResult::VerifyResultStatus VerifyResult::compute(const ShootStatus& shot) {
  com::halvorine::proto::CCVerifyRequestStatus request;
  request.set_camp(pool::PoolRule::CAMP_STATE_OPEN);
  const auto scene = PlaySceneCtr::Instance();
  // Outside a match, the camp stays open and the first-shot flag stays unset.
  if (scene && GameMgr::Exists() && GameMgr::Instance().IsInPlay()) {
    request.set_is_first_shoot(scene->poolCtr->M_PoolTable().isFirstShoot);
    request.set_camp(scene->poolCtr->GameRoundState().campstate);
  }
  request.set_turn(1);  // the player at this device shoots
  request.set_contest_type(Verify::CONTEST_8);
  auto& shootStatus = *request.mutable_shoot_status();
  // This assigns the whole message, so the balls must be added after it, or they would be lost.
  shootStatus = ProtoHelper::CreateCCShootStatus(shot.cue_id, shot.has_shooted, shot.aim_angle, shot.aim_px,
                                                 shot.aim_py, shot.strength, {}, shot.target_pocket_id);
  for (const BallStatus& ball : shot.balls) {
    auto& ballStatus = *shootStatus.add_balls();
    ballStatus.set_ball_id(ball.ball_id);
    ballStatus.set_pos_x(ball.pos_x);
    ballStatus.set_pos_y(ball.pos_y);
    ballStatus.set_is_visible(ball.is_visible);
    ballStatus.set_is_available(ball.is_available);
  }

  const auto answer = Verify::HandleRequest(request);
  const auto& status = answer.rrs();
  const auto& pots = status.pot_status();
  // `turn` and `confirm_state` aren't taken from the answer and keep their defaults, 1 and 0.
  VerifyResultStatus result{.fouled = status.fouled(),
                            .pot_status = {pots.pot(), pots.comb(), pots.n_in_one(),
                                           pots.has_combintion_shooted(), pots.has_bank_shooted()},
                            .camp = status.camp(),
                            .free_ball_state = status.free_ball_state(),
                            .reset_balls = status.reset_balls(),
                            .win = status.win(),
                            .pushout_state = status.pushout_state()};
  for (const auto& ball : status.balls())
    result.balls.push_back(
        {ball.ball_id(), ball.is_visible(), ball.pos_x(), ball.pos_y(), ball.is_available()});
  return result;
}

bool VerifyResult::test(float aim_angle, float aim_px, float aim_py, float strength,
                        const std::vector<BallStatus>& balls, const std::vector<BallStatus>& result_balls) {
  const ShootStatus shot{
      .aim_angle = aim_angle, .aim_px = aim_px, .aim_py = aim_py, .strength = strength, .balls = balls};
  // Equality is exact, also for float positions and the order of the balls: 100 and 100.001
  // differ.
  const auto firstResult = compute(shot).balls, secondResult = compute(shot).balls;
  bool isCorrect = firstResult == secondResult;
  // Balls missing from `result_balls` aren't compared, so an empty list tests only that the shot
  // is repeatable. A difference between the two runs gives false without a log line of its own.
  for (const BallStatus& expected : result_balls) {
    const auto actual = std::ranges::find(firstResult, expected.ball_id, &BallStatus::ball_id);
    if (actual != firstResult.end() && *actual == expected) continue;
    isCorrect = false;
    Debuger::LogWarning(kTag, "expected {}, but: {}", Text(expected),
                        actual == firstResult.end() ? "none" : Text(*actual));
  }
  return isCorrect;
}
