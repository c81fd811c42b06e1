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

void VerifyResult::BallStatus::updateByPoolBall(const pool::PoolBall& ball) {
  *this = {ball.id, ball.IsVisible(), ball.x, ball.y, ball.isAvailable};
}

VerifyResult::VerifyResultStatus VerifyResult::compute(const ShootStatus& shot) {
  com::halvorine::proto::CCVerifyRequestStatus request;
  request.set_camp(pool::PoolRule::CAMP_STATE_OPEN);
  const auto scene = PlaySceneCtr::Instance();
  if (scene && GameMgr::Exists() && GameMgr::Instance().IsInPlay()) {
    request.set_is_first_shoot(scene->poolCtr->M_PoolTable().isFirstShoot);
    request.set_camp(scene->poolCtr->GameRoundState().campstate);
  }
  request.set_turn(1);
  request.set_contest_type(Verify::CONTEST_8);
  auto& told = *request.mutable_shoot_status();
  told = ProtoHelper::CreateCCShootStatus(shot.cue_id, shot.has_shooted, shot.aim_angle, shot.aim_px,
                                          shot.aim_py, shot.strength, {}, shot.target_pocket_id);
  for (const BallStatus& ball : shot.balls) {
    auto& place = *told.add_balls();
    place.set_ball_id(ball.ball_id);
    place.set_pos_x(ball.pos_x);
    place.set_pos_y(ball.pos_y);
    place.set_is_visible(ball.is_visible);
    place.set_is_available(ball.is_available);
  }

  const auto answer = Verify::HandleRequest(request);
  const auto& came = answer.rrs();
  const auto& pots = came.pot_status();
  VerifyResultStatus result{.fouled = came.fouled(),
                            .pot_status = {pots.pot(), pots.comb(), pots.n_in_one(),
                                           pots.has_combintion_shooted(), pots.has_bank_shooted()},
                            .camp = came.camp(),
                            .free_ball_state = came.free_ball_state(),
                            .reset_balls = came.reset_balls(),
                            .win = came.win(),
                            .pushout_state = came.pushout_state()};
  for (const auto& ball : came.balls())
    result.balls.push_back(
        {ball.ball_id(), ball.is_visible(), ball.pos_x(), ball.pos_y(), ball.is_available()});
  return result;
}

bool VerifyResult::test(float aim_angle, float aim_px, float aim_py, float strength,
                        const std::vector<BallStatus>& balls, const std::vector<BallStatus>& result_balls) {
  const ShootStatus shot{
      .aim_angle = aim_angle, .aim_px = aim_px, .aim_py = aim_py, .strength = strength, .balls = balls};
  const auto once = compute(shot).balls, again = compute(shot).balls;
  bool same = once == again;
  for (const BallStatus& wanted : result_balls) {
    const auto ended = std::ranges::find(once, wanted.ball_id, &BallStatus::ball_id);
    if (ended != once.end() && *ended == wanted) continue;
    same = false;
    Debuger::LogWarning(kTag, "expected {}, but: {}", Text(wanted),
                        ended == once.end() ? "none" : Text(*ended));
  }
  return same;
}
