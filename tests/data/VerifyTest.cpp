#include "data/match/Verify.h"

#include <gmock/gmock.h>

#include <limits>

#include "pool/ComputerMatch.h"
#include "pool/SpecStat.h"

using namespace com::halvorine::proto;

namespace {

CCVerifyRequestStatus Request(const pool::PoolTable& table, float strength, float px, float py, float angle,
                              int contest) {
  return ProtoHelper::CreateCCVerifyRequestStatus(
      ProtoHelper::CreateCCShootStatus(0, true, angle, px, py, strength, table.balls,
                                       table.roundstate.callPocket_HoleId),
      table.roundstate, contest, table.isFirstShoot);
}

std::string ToText(const CCRoundResultStatus& result) { return result.ShortDebugString(); }

/// Records the data of each shot, like an online match.
struct Online : pool::PoolContext {
  bool IsNet() const override { return true; }
};

/// Plays whole matches with the computer opponent's shots, and with spin. Each shot is repeated from its
/// record alone, without the shots before it. Returns how many results differ.
template <class Rule, class AI>
int CountDifferentResults(int firstSeed, int contest, int flags) {
  constexpr int matches = 12;
  int shots = 0, different = 0;
  for (int seed = firstSeed; seed < firstSeed + matches; seed++) {
    Online online;
    Match<Rule> match(seed);
    match.rule.SetContext(&online);
    auto& [rule, table, listener] = match;
    const auto rack = ProtoHelper::CreateCCBalls(table.balls);
    rule.isBallPosFromNet = true;
    rule.SetCCBalls(ProtoHelper::BallPlaces(rack));
    table.roundstate.rule = flags;
    struct Host : pool::PoolAIHost {
      pool::PoolTable& table;
      explicit Host(pool::PoolTable& table) : table(table) {}
      int GetAITargetPocketId() const override { return -1; }
      bool IsAIFreeBall() const override {
        return table.roundstate.isFreeBall || table.roundstate.campstate == 0;
      }
      bool isTargetPocketPicking() const override { return false; }
      void AI_PushOut() override { static_cast<pool::VSRule*>(table.rule)->onPushOut(table.roundstate); }
      void AI_GiveUp() override {}
    } host(table);
    AI ai(table, host);
    ai.SetAILv(true, 0, pool::PoolRule::MAX_STRENGTH, 2 + seed % 3);
    ai.random = pool::PoolRandom(seed);
    pool::PoolRandom spin(seed);
    while (table.roundstate.state != pool::PoolRule::STATE_END && shots < 200 * matches) {
      ai.EnterThink();
      if (ai.HandleThink() == pool::PoolAIBase::Next::PutBall)
        table.balls[0].SetPosition(ai.getTarX(), ai.getTarY());
      table.roundstate.callPocket_HoleId = ai.GetTargetPocketId();
      const float px = spin.Between(-0.7f, 0.7f), py = spin.Between(-0.7f, 0.7f);
      const auto request = Request(table, ai.getStrength(), px, py, ai.getAngle(), contest);
      EXPECT_TRUE(table.clickAndGetResult(ai.getStrength(), px, py, ai.getAngle()));
      pool::SpecStat::stat(table.roundstate);
      const auto reported = ProtoHelper::CreateCCRoundResultStatus(table.balls, table.roundstate, 0);
      const auto replayed = Verify::HandleRequest(request, rack).rrs();
      shots++;
      if (ToText(replayed) != ToText(reported) && different++ == 0) {
        ADD_FAILURE() << "match " << seed << ", shot " << shots << "\n"
                      << ToText(reported) << "\n"
                      << ToText(replayed);
      }
      rule.SetStateToNextRound(table.roundstate);
    }
  }
  EXPECT_GT(shots, matches * 5);
  return different;
}

TEST(Verify, AShotRepeatedFromItsRecordHasTheSameResult) {
  // In some of these shots the cue ball hits a ball in the first step. That ball must be at rest.
  EXPECT_EQ((CountDifferentResults<pool::EightBallVsRule, pool::PoolAI8Ball>(35, Verify::CONTEST_8, 1)), 0);
  EXPECT_EQ((CountDifferentResults<pool::NineBallVsRule, pool::PoolAI9Ball>(100, Verify::CONTEST_9, 0)), 0);
}

/// Returns a shot that pots ball 8 in the upper right pocket.
CCVerifyRequestStatus PotsTheEight(int camp, int calledPocket) {
  Match<pool::EightBallVsRule> match;
  match.KeepOnly({{0, 500, 0, true}, {1, -800, 300, true}, {8, 900, 400, true}, {9, -800, -300, true}});
  if (camp == 2) match.table.balls[1].isAvailable = match.table.balls[1].visible = false;
  match.table.roundstate.campstate = camp;
  match.table.roundstate.callPocket_HoleId = calledPocket;
  match.table.roundstate.rule = pool::PoolRule::POCKET8BALL;
  return Request(match.table, 3000, 0, 0, 45, Verify::CONTEST_T8);
}

TEST(Verify, TheResultOfAShotFollowsTheRules) {
  constexpr int kPocket = 2;
  const auto result = [](const CCVerifyRequestStatus& request) {
    return Verify::HandleRequest(request).rrs();
  };
  EXPECT_EQ(result(PotsTheEight(2, kPocket)).win(), 0) << "a tournament must use the rules of 8-ball";
  EXPECT_EQ(result(PotsTheEight(2, 0)).win(), 1) << "the 8 was potted in another pocket than called";
  EXPECT_EQ(result(PotsTheEight(3, kPocket)).win(), 1) << "there are stripes left";

  // A break that pots the 8: the balls return to their positions at the start of the match.
  Match<pool::EightBallVsRule> racked(7);
  const auto rack = ProtoHelper::CreateCCBalls(racked.table.balls);
  const auto restarted = Verify::HandleRequest(PotsTheEight(0, -1), rack).rrs();
  EXPECT_EQ(restarted.camp(), 0);
  EXPECT_EQ(restarted.win(), -1);
  for (int i = 0; i < 16; i++) {
    EXPECT_EQ(restarted.balls(i).pos_x(), rack[i].pos_x());
    EXPECT_TRUE(restarted.balls(i).is_available());
  }

  auto miss = PotsTheEight(3, -1);
  miss.mutable_shoot_status()->set_aim_angle(90);
  EXPECT_EQ(result(miss).turn(), 2);
  EXPECT_TRUE(result(miss).fouled());
  EXPECT_EQ(result(miss).free_ball_state(), 1);
  miss.set_camp(0);
  EXPECT_EQ(result(miss).free_ball_state(), -1) << "the opponent must break again, from the head spot";
  miss.set_turn(2);
  EXPECT_EQ(result(miss).turn(), 1);

  auto invalid = miss;
  invalid.mutable_shoot_status()->set_strength(std::numeric_limits<float>::quiet_NaN());
  EXPECT_FALSE(Verify::HandleRequest(invalid).has_rrs());
  EXPECT_EQ(result({}).balls_size(), 16) << "without a shot, the rack must stay as it is";
}

}  // namespace
