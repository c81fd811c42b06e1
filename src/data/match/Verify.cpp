/*
 * Rebuilds a table from a request, plays the recorded stroke on it and turns the outcome into a
 * response. `HandleRequest` creates its own table, rule, listener and context for each call, so
 * one replay can't influence the next. The rule is connected first, then `SetUp` fills in the
 * balls and the round, and the stroke comes last because it depends on all of them.
 */
#include "data/match/Verify.h"

#include "core/log/Debuger.h"
#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"
#include "pool/PoolTable.h"
#include "pool/SpecStat.h"
#include "proto/check.h"
#include "proto/match.h"

using namespace com::halvorine::proto;

namespace {

constexpr const char* kTag = "Verify";

/// Passes the turn. The other events of the rule are not needed here.
class VerifyPoolRuleListener : public pool::RuleListener {
 public:
  explicit VerifyPoolRuleListener(pool::PoolTable& table) : m_PoolTable(table) {}
  // The response is built from this same round state, so a passed turn shows up in the result.
  void SwitchPlayer() override { m_PoolTable.roundstate.SwitchPlayer(); }

 private:
  pool::PoolTable& m_PoolTable;
};

class Context : public pool::PoolContext {
  bool IsNet() const override { return true; }  // otherwise the rule clears the shot's data too early
  void Log(pool::LogLevel level, std::string_view text) override {
    level == pool::LogLevel::Info ? Debuger::Log(kTag, text) : Debuger::LogWarning(kTag, text);
  }
};

void SetUp(pool::PoolTable& table, const CCVerifyRequestStatus& request) {
  const CCShootStatus& shot = request.shoot_status();
  // Comes first, so that it can't wipe the values set below.
  table.reset();
  table.isFirstShoot = request.is_first_shoot();
  table.SetBalls(ProtoHelper::BallPlaces(shot.balls()));
  pool::RoundState& round = table.roundstate;
  round.campstate = request.camp();
  // Turn 2 becomes index 1. Any other value, such as 1 or an unset 0, becomes index 0.
  round.currentPlayer = request.turn() == 2 ? 1 : 0;
  round.combo = request.comb();
  round.rule = request.rule();
  round.pushOutState = request.pushout_state();
  round.callPocket_HoleId = shot.target_pocket_id();
}

}  // namespace

CCVerifyResponseStatus Verify::HandleRequest(const CCVerifyRequestStatus& request,
                                             const ProtoHelper::CCBalls& rack) {
  Context context;
  pool::EightBallVsRule eightBall;
  // Random positions would let two replays of the same request end differently.
  eightBall.IsRandomPos = false;
  pool::NineBallVsRule nineBall;
  // Only contest type 1 selects 9-ball. Tournament 8-ball (2) uses the same rule as 8-ball (0).
  pool::VSRule& rule = request.contest_type() == CONTEST_9 ? static_cast<pool::VSRule&>(nineBall) : eightBall;
  pool::PoolTable table;
  VerifyPoolRuleListener listener(table);
  rule.SetListener(&listener);
  rule.SetContext(&context);
  table.setRule(&rule);
  SetUp(table, request);
  rule.isBallPosFromNet = true;
  // Must follow `SetUp` and precede the stroke: without a rack, the balls on the table are the
  // fallback, and they have to be in their places from before the shot.
  rule.SetCCBalls(ProtoHelper::BallPlaces(rack.empty() ? ProtoHelper::CreateCCBalls(table.balls) : rack));

  const CCShootStatus& shot = request.shoot_status();
  // A reference, not a copy: after the stroke it shows the new state of the round.
  const pool::RoundState& round = table.roundstate;
  if (Debuger::EnableLog) {
    Debuger::Log(kTag, "---1: aim_angle={} aim_px={} aim_py={} strength={} pushOutState={} IsFirstShoot={}",
                 shot.aim_angle(), shot.aim_px(), shot.aim_py(), shot.strength(), round.pushOutState,
                 table.isFirstShoot);
    Debuger::Log(kTag, "**** 1 balls: " + BallsText(table.balls));
  }
  CCVerifyResponseStatus response;
  // `rrs` stays unset here, so a caller that reads it gets default values and no balls.
  if (!table.clickAndGetResult(shot.strength(), shot.aim_px(), shot.aim_py(), shot.aim_angle()))
    return response;
  // Needs the finished round, and has to run before the response is built from that round.
  pool::SpecStat::stat(table.roundstate);
  if (Debuger::EnableLog) Debuger::Log(kTag, "~~~~~~ 1 balls: " + FlagsText(round));
  *response.mutable_rrs() = ProtoHelper::CreateCCRoundResultStatus(table.balls, round, /*confirm_state=*/0);
  return response;
}

std::string Verify::BallsText(std::span<const pool::PoolBall> balls) {
  std::string text;
  for (const auto& ball : balls)
    text += fmt::format("--ball id={} x={} y={} v={} a={}", ball.id, ball.x, ball.y, ball.visible,
                        ball.isAvailable);
  return text;
}

// The index in `ballRoundStates` serves as the ball's id.
std::string Verify::FlagsText(const pool::RoundState& round) {
  std::string text;
  for (size_t id = 0; id < round.ballRoundStates.size(); id++) {
    const auto& ball = round.ballRoundStates[id];
    text += fmt::format("--ball id={} hitByCueball={} blocked={} potted={}", id, ball.hitByCueball,
                        ball.blocked, ball.potted);
  }
  return text;
}
