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
      ProtoHelper::CreateCCShootStatus(/*cue_id=*/0, /*has_shooted=*/true, angle, px, py, strength,
                                       table.balls, table.roundstate.callPocket_HoleId),
      table.roundstate, contest, table.isFirstShoot);
}

std::string ToText(const CCRoundResultStatus& result) { return result.ShortDebugString(); }

/// As in an online match, the rule keeps the data of each shot until `SetStateToNextRound` is called.
struct Online : pool::PoolContext {
  bool IsNet() const override { return true; }
};

/// Plays whole matches with the computer opponent's shots, and with spin. Each shot is repeated from its
/// record alone, without the shots before it. Returns how many results differ.
template <class Rule, class AI>
int CountDifferentResults(int firstSeed, int contest, int ruleFlags) {
  constexpr int matches = 12, maxShotsPerMatch = 200, minShotsPerMatch = 5;
  int shots = 0, different = 0;
  for (int seed = firstSeed; seed < firstSeed + matches; seed++) {
    Online online;
    Match<Rule> match(seed);
    match.rule.SetContext(&online);
    auto& [rule, table, listener] = match;
    const auto rack = ProtoHelper::CreateCCBalls(table.balls);
    rule.isBallPosFromNet = true;
    rule.SetCCBalls(ProtoHelper::BallPlaces(rack));
    table.roundstate.rule = ruleFlags;
    struct Host : pool::PoolAIHost {
      pool::PoolTable& table;
      explicit Host(pool::PoolTable& table) : table(table) {}
      int GetAITargetPocketId() const override { return -1; }
      bool IsAIFreeBall() const override {
        return table.roundstate.isFreeBall ||
               table.roundstate.campstate == pool::PoolRule::CAMP_STATE_BREAKOFF;
      }
      bool isTargetPocketPicking() const override { return false; }
      void AI_PushOut() override { static_cast<pool::VSRule*>(table.rule)->onPushOut(table.roundstate); }
      void AI_GiveUp() override {}
    } host(table);
    AI ai(table, host);
    const int level = 2 + seed % 3;  // the three best of the levels 0 to 4
    ai.SetAILv(/*isNetVs=*/true, /*playerLv=*/0, pool::PoolRule::MAX_STRENGTH, level);
    ai.random = pool::PoolRandom(seed);
    pool::PoolRandom spin(seed);
    while (table.roundstate.state != pool::PoolRule::STATE_END && shots < maxShotsPerMatch * matches) {
      ai.EnterThink();
      if (ai.HandleThink() == pool::PoolAIBase::Next::PutBall)
        table.balls[0].SetPosition(ai.getTarX(), ai.getTarY());
      table.roundstate.callPocket_HoleId = ai.GetTargetPocketId();
      const float px = spin.Between(-0.7f, 0.7f), py = spin.Between(-0.7f, 0.7f);
      const auto request = Request(table, ai.getStrength(), px, py, ai.getAngle(), contest);
      EXPECT_TRUE(table.clickAndGetResult(ai.getStrength(), px, py, ai.getAngle()));
      pool::SpecStat::stat(table.roundstate);
      const auto reported =
          ProtoHelper::CreateCCRoundResultStatus(table.balls, table.roundstate, /*confirm_state=*/0);
      const auto replayed = Verify::HandleRequest(request, rack).rrs();
      shots++;
      const bool isSame = ToText(replayed) == ToText(reported);
      if (!isSame && different == 0) {
        ADD_FAILURE() << "match " << seed << ", shot " << shots << "\n"
                      << ToText(reported) << "\n"
                      << ToText(replayed);
      }
      if (!isSame) ++different;
      rule.SetStateToNextRound(table.roundstate);
    }
  }
  EXPECT_GT(shots, minShotsPerMatch * matches) << "the matches were too short for a test";
  return different;
}

TEST(Verify, AShotRepeatedFromItsRecordHasTheSameResult) {
  // In some of these shots the cue ball hits a ball in the first step. That ball must have no spin left from
  // the shot before, because the record doesn't contain any.
  EXPECT_EQ((CountDifferentResults<pool::EightBallVsRule, pool::PoolAI8Ball>(
                /*firstSeed=*/35, Verify::CONTEST_8, pool::PoolRule::POCKET8BALL)),
            0);
  EXPECT_EQ((CountDifferentResults<pool::NineBallVsRule, pool::PoolAI9Ball>(
                /*firstSeed=*/100, Verify::CONTEST_9, pool::PoolRule::STANDARD)),
            0);
}

constexpr int kBreak = 0, kSolids = 2, kStripes = 3;  // as in the messages
constexpr int kUpperRightPocket = 2, kOtherPocket = 0, kNoPocket = -1;

/// Returns a shot that pots ball 8 in the upper right pocket. A player of the solids has potted all of them,
/// a player of the stripes has one left.
CCVerifyRequestStatus PotsTheEight(int camp, int calledPocket) {
  Match<pool::EightBallVsRule> match;
  match.KeepOnly({{0, 500, 0, true}, {1, -800, 300, true}, {8, 900, 400, true}, {9, -800, -300, true}});
  if (camp == kSolids) match.table.balls[1].isAvailable = match.table.balls[1].visible = false;
  match.table.roundstate.campstate = camp;
  match.table.roundstate.callPocket_HoleId = calledPocket;
  match.table.roundstate.rule = pool::PoolRule::POCKET8BALL;
  return Request(match.table, /*strength=*/3000, /*px=*/0, /*py=*/0, /*angle=*/45, Verify::CONTEST_T8);
}

TEST(Verify, TheResultOfAShotFollowsTheRules) {
  // In a result, `win` is 0 if the player who shoots has won, 1 for the opponent, and -1 if the match goes
  // on. `turn` is who shoots next: 1 or 2.
  const auto result = [](const CCVerifyRequestStatus& request) {
    return Verify::HandleRequest(request).rrs();
  };
  EXPECT_EQ(result(PotsTheEight(kSolids, kUpperRightPocket)).win(), 0)
      << "a tournament must use the rules of 8-ball";
  EXPECT_EQ(result(PotsTheEight(kSolids, kOtherPocket)).win(), 1)
      << "the 8 was potted in another pocket than called";
  EXPECT_EQ(result(PotsTheEight(kStripes, kUpperRightPocket)).win(), 1) << "a stripe is left";

  // A break that pots the 8: the balls return to their positions at the start of the match.
  Match<pool::EightBallVsRule> racked(/*seed=*/7);
  const auto rack = ProtoHelper::CreateCCBalls(racked.table.balls);
  const auto restarted = Verify::HandleRequest(PotsTheEight(kBreak, kNoPocket), rack).rrs();
  EXPECT_EQ(restarted.camp(), kBreak);
  EXPECT_EQ(restarted.win(), -1) << "this shot must not decide the match";
  for (int i = 0; i < 16; i++) {
    EXPECT_EQ(restarted.balls(i).pos_x(), rack[i].pos_x());
    EXPECT_TRUE(restarted.balls(i).is_available());
  }

  // The cue ball hits no ball.
  auto miss = PotsTheEight(kStripes, kNoPocket);
  miss.mutable_shoot_status()->set_aim_angle(90);
  EXPECT_EQ(result(miss).turn(), 2);
  EXPECT_TRUE(result(miss).fouled());
  constexpr int kNoBallInHand = -1, kBallInHand = 1;
  EXPECT_EQ(result(miss).free_ball_state(), kBallInHand);
  miss.set_camp(kBreak);
  EXPECT_EQ(result(miss).free_ball_state(), kNoBallInHand)
      << "the opponent must break again, from the head spot";
  miss.set_turn(2);
  EXPECT_EQ(result(miss).turn(), 1);

  auto invalid = miss;
  invalid.mutable_shoot_status()->set_strength(std::numeric_limits<float>::quiet_NaN());
  EXPECT_FALSE(Verify::HandleRequest(invalid).has_rrs());
  EXPECT_EQ(result({}).balls_size(), 16) << "without a shot, the rack must stay as it is";
}

}  // namespace
