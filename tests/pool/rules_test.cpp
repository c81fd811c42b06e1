/*
 * Feeds the rules the events of a shot by hand and checks their verdict, so most tests need no
 * physics. PlayShot calls the rule's callbacks in the order of a real shot; the rule changes the
 * table's round state and tells the listener, and both are compared with what is expected. The two
 * big tests keep their shots as rows of a table, and CheckCase plays each row in a fresh match.
 * Later tests use the table itself for clicks, ticks, racks and received balls, and the last ones
 * check the tutorial, the time rule, the statistics and the racks of the scene.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <utility>

#include "TableSetup.h"
#include "pool/EightBallVsRuleWrapper.h"
#include "pool/EightPoolRule.h"
#include "pool/SpecStat.h"
#include "pool/TimeRule.h"
#include "pool/TutorialRule.h"

using namespace pool;
using testing::ElementsAre;
using testing::Pair;

namespace {

// Only the first value comes from PoolRule. The others count up from it, so they hold only while
// PoolRule numbers its states in this order.
enum { Break = PoolRule::CAMP_STATE_BREAKOFF, Open, Solids, Stripes };  // the group of player 0
constexpr int kCalledPocket = 3;                                        // the called pocket in every test
constexpr int Undecided = -1;                                           // no player has won yet

// Short names for the first tip after a shot.
enum {
  // Stands for an empty list of tips in CheckCase, so it must differ from the real tips.
  NoTip = -1,
  IllegalBreak = VSRule::TIP_BREAKING_ILLEGEN,
  NewRack = VSRule::TIP_BREAKING_RESTART,
  MustHitStripe = VSRule::TIP_FOUL_BADHIT_STRIP,
  MustHitSolid = VSRule::TIP_FOUL_BADHIT_SLOID,
  CueBallPotted = VSRule::TIP_FOUL_CUE_POT,
  NoBallHit = VSRule::TIP_FOUL_CUE_NOHIT,
  BadShot = VSRule::TIP_FOUL_BADSTROCKE,
};

// The events of a shot, without a simulation.
struct Shot {
  int firstHit = 1;  // 0: nothing
  // They drop in this order, and 0 is the cue ball: {1, 0} is ball 1 and then a scratch.
  std::vector<int> pots = {};
  // Without a pot, three are enough for a break in eight-ball but one too few in nine-ball.
  int cushions = 3;  // contacts of the cue ball with a cushion
  int pocket = kCalledPocket;
};

template <class Rule>
struct RuleTest : Match<Rule> {
  // Bound to the table of this very object. A copied RuleTest would still refer to the state of
  // the first one. The base depends on Rule, so its members need `this->`.
  RoundState& state = this->table.roundstate;

  // Takes balls off without telling the rule, so they count as gone before the shot and not as
  // potted by it.
  void RemoveBalls(const std::vector<int>& balls) {
    for (const int id : balls) this->table.balls[id].OnPottedOver();
  }
  // Cushions are reported after the first hit, because a legal shot needs a cushion after the
  // contact. With firstHit 0 the rule hears of no contact at all, even if the cue ball touches a
  // cushion.
  void PlayShot(const Shot& shot) {
    this->rule.onClick(state, this->table.balls);
    if (shot.firstHit > 0) this->rule.onHitBall(state, shot.firstHit, 0, this->table.balls);
    for (int i = 0; i < shot.cushions; i++) this->rule.onHitBlocker(state, /*ballid=*/0, /*blockerid=*/6);
    for (const int id : shot.pots) {
      // The ball is out of play before the rule hears of the pot, and OnPottedOver follows only
      // afterwards. A rule that looks at the table in onPotBall therefore no longer finds this
      // ball there.
      this->table.balls[id].isAvailable = false;
      this->rule.onPotBall(state, id, this->table.balls, this->table.holes[shot.pocket]);
      this->table.balls[id].OnPottedOver();
    }
    this->rule.onRoundOver(state, this->table.balls);
  }
};

// One row of a test. The defaults let a row name only what is special about it. Positional and
// named values can't be mixed within one pair of braces in standard C++, so a row that names
// `flags` or `pushOut` must name its other values too.
struct Case {
  const char* what;
  struct {
    int groups = Open;
    int player = 0;  // who shoots
    std::vector<int> potted = {};
    int flags = PoolRule::STANDARD, pushOut = PoolRule::PUSH_OUT_NONE;
  } before;
  Shot shot;
  struct {
    int winner = Undecided;
    // The defaults here are fixed and not copied from `before`: a row that starts with Solids must
    // say so again. The end of a match doesn't pass the turn, so rows with a winner leave this at
    // 0 even if player 1 wins.
    int player = 0;  // who shoots next
    int groups = Open;
    int tip = NoTip;  // the first tip
    bool ballInHand = false;
    int pushOut = PoolRule::PUSH_OUT_NONE;
  } after;
};

// Writes the situation straight into the round state, plays the shot and compares everything that
// a shot may change. The match is new for each case, so no row depends on an earlier one.
template <class Rule>
void CheckCase(const Case& c) {
  const auto& [what, before, shot, after] = c;
  SCOPED_TRACE(what);
  RuleTest<Rule> test;
  test.RemoveBalls(before.potted);
  test.state.campstate = before.groups;
  test.state.currentPlayer = before.player;
  test.state.rule = before.flags;
  test.state.callPocket_HoleId = kCalledPocket;
  test.state.pushOutState = before.pushOut;
  test.PlayShot(shot);
  EXPECT_EQ(test.state.winner, after.winner);
  // The winner is checked in the state and in what the listener was told. While nobody has won,
  // both must be -1.
  EXPECT_EQ(test.listener.winner, after.winner);
  EXPECT_EQ(test.state.state, after.winner < 0 ? PoolRule::STATE_WAITING : PoolRule::STATE_END);
  EXPECT_EQ(test.listener.tips.empty() ? NoTip : test.listener.tips[0].first, after.tip);
  EXPECT_EQ(test.state.currentPlayer, after.player);
  EXPECT_EQ(test.state.campstate, after.groups);
  EXPECT_EQ(test.state.isFreeBall, after.ballInHand);
  const bool hasFreeBallTip =
      testing::Value(test.listener.tips, testing::Contains(Pair(+VSRule::TIP_FREEBALL, testing::_)));
  EXPECT_EQ(hasFreeBallTip, after.ballInHand)
      << "the next player must see this tip exactly when they have the ball in hand";
  EXPECT_EQ(test.state.pushOutState, after.pushOut);
  // The sum also catches a shot that reports both or neither. Once the match is won, neither call
  // may come.
  EXPECT_EQ(test.listener.switches + test.listener.continues, after.winner < 0 ? 1 : 0)
      << "each shot must either pass the turn or continue it";
  // A potted cue ball must be back on the table when the round is over, unless the match has
  // ended.
  EXPECT_TRUE(test.table.balls[0].isAvailable || after.winner >= 0);
}

}  // namespace

// Groups are always those of player 0, whoever shoots. When player 1 pots solid 3 on an open
// table, player 1 gets the solids, so the expected value is Stripes. After an illegal break the
// state stays at Break, because the next player has to break again.
TEST(EightBall, EachShotIsJudgedByTheRules) {
  // With all seven gone, player 0 is on the 8. With only 1 to 6 gone, the 7 is still needed, and
  // potting 7 and 8 in one shot loses.
  const std::vector<int> solids = {1, 2, 3, 4, 5, 6, 7};
  // Before the shot: groups, player to shoot, potted balls. The shot: first hit, pots, cushions, pocket.
  const Case cases[] = {
      {"break: two cushions are too few",
       {Break},
       {1, {}, 2},
       {.player = 1, .groups = Break, .tip = IllegalBreak}},
      {"break: three are enough", {Break}, {1, {}, 3}, {.player = 1, .groups = Open}},
      {"break: a pot continues the turn", {Break}, {1, {9}, 0}, {.player = 0, .groups = Open}},
      {"break: cue ball potted",
       {Break, 1},
       {1, {9, 0}},
       {.player = 0, .groups = Break, .tip = IllegalBreak}},
      {"break: a potted 8 restarts the rack",
       {Break},
       {1, {8}},
       {.player = 1, .groups = Break, .tip = NewRack}},
      {"open: a potted solid decides the groups", {Open}, {9, {3}}, {.player = 0, .groups = Solids}},
      {"open: a solid of player 1", {Open, 1}, {9, {3}}, {.player = 1, .groups = Stripes}},
      {"open: a stripe of player 1", {Open, 1}, {9, {12}}, {.player = 1, .groups = Solids}},
      {"open: nothing potted", {Open}, {9, {}}, {.player = 1, .groups = Open}},
      {"open: the 8 first is a foul",
       {Open},
       {8, {3}},
       {.player = 1, .groups = Open, .tip = BadShot, .ballInHand = true}},
      {"no cushion after contact",
       {Solids},
       {1, {}, 0},
       {.player = 1, .groups = Solids, .tip = BadShot, .ballInHand = true}},
      {"no ball hit",
       {Solids},
       {0, {}, 1},
       {.player = 1, .groups = Solids, .tip = NoBallHit, .ballInHand = true}},
      {"cue ball potted",
       {Solids},
       {1, {1, 0}},
       {.player = 1, .groups = Solids, .tip = CueBallPotted, .ballInHand = true}},
      {"stripe hit by the solids",
       {Solids},
       {9, {}},
       {.player = 1, .groups = Solids, .tip = MustHitSolid, .ballInHand = true}},
      {"solid hit by the stripes",
       {Solids, 1},
       {1, {}},
       {.player = 0, .groups = Solids, .tip = MustHitStripe, .ballInHand = true}},
      {"stripe hit when the 8 is next",
       {Solids, 0, solids},
       {9, {}},
       {.player = 1, .groups = Solids, .tip = BadShot, .ballInHand = true}},
      {"only a ball of the opponent is potted", {Stripes}, {9, {1}}, {.player = 1, .groups = Stripes}},
      {"the 8 too early", {Solids}, {1, {8}}, {.winner = 1, .groups = Solids}},
      {"the last ball and the 8 at once",
       {Solids, 0, {1, 2, 3, 4, 5, 6}},
       {7, {7, 8}},
       {.winner = 1, .groups = Solids}},
      {"the 8 alone", {Solids, 0, solids}, {8, {8}}, {.winner = 0, .groups = Solids}},
      {"the 8 and the cue ball", {Solids, 0, solids}, {8, {8, 0}}, {.winner = 1, .groups = Solids}},
      {"the 8 in the called pocket",
       {.groups = Solids, .player = 0, .potted = solids, .flags = PoolRule::POCKET8BALL},
       {8, {8}},
       {.winner = 0, .groups = Solids}},
      {"the 8 in another pocket than called",
       {.groups = Solids, .player = 0, .potted = solids, .flags = PoolRule::POCKET8BALL},
       {8, {8}, 3, 1},
       {.winner = 1, .groups = Solids}},
  };
  for (const Case& c : cases) CheckCase<EightBallVsRule>(c);
}

// There are no groups here: the state only goes from Break to Open. What counts is the lowest ball
// on the table. With ball 1 gone, hitting 2 first and potting the 9 wins, while hitting 3 first is
// a foul and the 9 doesn't count.
TEST(NineBall, EachShotIsJudgedByTheRules) {
  // Numbered from 0 to match the constants in PoolRule, so the order must be the same there. A
  // valid break leads to Start; a shot without the push-out turns Start into End, and a push-out
  // turns Running into GiveUp.
  enum { None, Start, Running, GiveUp, End };  // PoolRule::PUSH_OUT_...
  const Case cases[] = {
      {"break: three cushions are too few",
       {Break},
       {1, {}, 3},
       {.player = 1, .groups = Break, .tip = IllegalBreak}},
      {"break: four offer a push-out", {Break}, {1, {}, 4}, {.player = 1, .groups = Open, .pushOut = Start}},
      {"break: the 9 wins", {Break}, {1, {9}}, {.winner = 0, .groups = Break}},
      {"break: the 9 and the cue ball",
       {Break},
       {1, {9, 0}},
       {.player = 1, .groups = Break, .tip = IllegalBreak}},
      {"break: a higher ball first",
       {Break},
       {2, {5}},
       {.player = 1, .groups = Open, .tip = BadShot, .pushOut = Start}},
      {"the 9 off the lowest ball", {Open, 0, {1}}, {2, {9}}, {.winner = 0, .groups = Open}},
      {"the 9 in another pocket than called",
       {.groups = Open, .player = 0, .potted = {1}, .flags = PoolRule::POCKET8BALL},
       {2, {9}, 3, 1},
       {.winner = 1, .groups = Open}},
      {"a higher ball first, without using the push-out",
       {.groups = Open, .player = 0, .potted = {1}, .pushOut = Start},
       {3, {}},
       {.player = 1, .groups = Open, .tip = BadShot, .ballInHand = true, .pushOut = End}},
      {"a higher ball first, and the 9 is potted",
       {Open, 0, {1}},
       {3, {9}},
       {.player = 1, .groups = Open, .tip = BadShot, .ballInHand = true}},
      {"a pot continues the turn", {Open}, {1, {4}}, {.player = 0, .groups = Open}},
      {"push-out: no contact at all",
       {.groups = Open, .pushOut = Running},
       {0, {}, 0},
       {.player = 1, .groups = Open, .pushOut = GiveUp}},
      {"push-out: a pot passes the turn",
       {.groups = Open, .pushOut = Running},
       {5, {5}},
       {.player = 1, .groups = Open, .pushOut = GiveUp}},
      {"push-out: a potted 9 returns to the table",
       {.groups = Open, .pushOut = Running},
       {5, {9}},
       {.player = 1, .groups = Open, .pushOut = GiveUp}},
      {"push-out: a potted cue ball gives no ball in hand",
       {.groups = Open, .pushOut = Running},
       {5, {0}},
       {.player = 1, .groups = Open, .tip = CueBallPotted, .pushOut = GiveUp}},
  };
  for (const Case& c : cases) CheckCase<NineBallVsRule>(c);

  // After a break that pots the 9 and the cue ball, both return: the 9 beside its spot, where a ball still
  // lies.
  RuleTest<NineBallVsRule> respot;
  // Only these two balls leave the rack. The cue ball must return exactly to the head spot, while
  // the 9 may lie about one ball's breadth, 57.15 mm, from its own, which the tolerance of 100
  // allows.
  respot.PlayShot({1, {9, 0}});
  EXPECT_FLOAT_EQ(respot.table.balls[0].x, -705);
  EXPECT_TRUE(respot.table.balls[9].isAvailable);
  EXPECT_NEAR(respot.table.balls[9].x, 705, 100);
}

TEST(NineBall, APushOutMayAimAtAnyBall) {
  Match<NineBallVsRule> m;
  // Angle 0 points along x to ball 5 at (500, 0), while the lowest ball, 1, lies off that line.
  m.KeepOnly({{0, 0, 0, true}, {1, 0, 300, true}, {5, 500, 0, true}});
  m.table.calcAimTarget(0);
  EXPECT_FALSE(m.table.IsValidAimBall());
  m.rule.onPushOut(m.table.roundstate);
  // The aim isn't calculated again, so the new answer must come from the push-out alone.
  EXPECT_TRUE(m.table.IsValidAimBall());
}

TEST(NineBall, FoulTipOfABreakIsNotShownAgainLater) {
  RuleTest<NineBallVsRule> test;
  test.PlayShot({5, {3}, 4});  // a valid break that hits the wrong ball first
  // Empties only the listener's list. A tip that the rule itself still kept from the break would
  // show up again after the next shot, which is clean: ball 1 is the lowest and is hit first.
  test.listener.tips.clear();
  test.PlayShot({1, {1}});
  EXPECT_TRUE(test.listener.tips.empty());
}

TEST(EightBall, APotContinuesTheTurnAfterTheRackWasRestarted) {
  RuleTest<EightBallVsRule> test;
  test.PlayShot({1, {8}});  // restarts the rack
  // Only calls from the second shot shall count. That shot is a break by player 1, and the potted
  // 9 keeps the turn.
  test.listener.continues = 0;
  test.PlayShot({1, {9}});
  EXPECT_EQ(test.listener.continues, 1) << "the match waits for this call before the player can continue";
}

TEST(EightBall, ComboCountsCleanPots) {
  RuleTest<EightBallVsRule> test;
  test.state.campstate = Solids;
  test.PlayShot({1, {1}});
  test.PlayShot({2, {2}});
  EXPECT_EQ(test.state.combo, 2);
  // A legal shot without a pot is enough to end the combo; it takes no foul.
  test.PlayShot({3, {}});
  EXPECT_EQ(test.state.combo, 0);
}

TEST(EightBall, TimeOutGivesTheBallInHand) {
  RuleTest<EightBallVsRule> test;
  test.rule.onTimeOver(test.state, test.table.balls);
  // ElementsAre asks for exactly these tips in this order: the foul with player 0, whose time ran
  // out, then the break with player 1.
  EXPECT_THAT(test.listener.tips,
              ElementsAre(Pair(+VSRule::TIP_FOUL_TIMEOVER, 0), Pair(+VSRule::TIP_BREAKING, 1)));
  EXPECT_EQ(test.state.currentPlayer, 1);
  EXPECT_EQ(test.state.FreeBallState(), 0)
      << "before the break, the ball in hand stays behind the head string";
}

// Online, the match first sends the facts of a shot, and then clears them. Offline, the rule clears them at
// once.
TEST(EightBall, OnlineMatchKeepsTheFactsOfTheShot) {
  // Declared before `test`, so it is destroyed after the rule that was given its address.
  struct Net : PoolContext {
    bool IsNet() const override { return true; }
  } net;
  RuleTest<EightBallVsRule> test;
  test.rule.SetContext(&net);
  test.state.campstate = Solids;
  test.PlayShot({9, {1, 10}});  // a foul, because the player has solids
  EXPECT_TRUE(test.state.fouled && test.state.isSwitchPlayer && test.state.ballRoundStates[10].potted);
  test.rule.SetStateToNextRound(test.state);
  EXPECT_FALSE(test.state.fouled || test.state.isSwitchPlayer || test.state.ballRoundStates[10].potted);
}

TEST(EightBall, RackHasTheEightInTheMiddleAndHardlyOverlaps) {
  Match<EightBallVsRule> m;
  for (int rack = 0; rack < 100; rack++) {
    m.table.reset();
    // The middle of the third column. Each ball of a random rack is up to 0.5 mm beside its position.
    EXPECT_NEAR(m.table.balls[8].x, 610.915f, 0.501f);
    EXPECT_NEAR(m.table.balls[8].y, 0, 0.501f);
    for (int i = 1; i < 16; i++) {
      // Takes each pair once, the cue ball included, which makes 120 pairs per rack. The limit of
      // 56 lies just below 57.15 - 1 = 56.15.
      for (int j = 0; j < i; j++) {
        const auto &a = m.table.balls[i], &b = m.table.balls[j];
        // Two balls touch at 57.15 mm. In a random rack, they may overlap by up to 1 mm.
        ASSERT_GT(std::hypot(a.x - b.x, a.y - b.y), 56) << i << " and " << j;
      }
    }
  }
}

// The volume doesn't depend on which of the two balls was moving. The sound of a potted ball starts before
// the ball disappears.
TEST(Sounds, VolumeFollowsTheSpeedAndPotSoundIsEarly) {
  Match<EightBallVsRule> m;
  struct SoundContext : PoolContext {
    void PlaySound(int clip, float volume) override {
      if (clip == kBallOnBall) volumeOfHit = volume;
      if (clip == kBallInPocket) pottedBefore = int(match->listener.pots.size());
    }
    Match<EightBallVsRule>* match;
    float volumeOfHit = 0;
    // The -1 tells a sound that never came from one that came before any ball disappeared, which
    // gives 0.
    int pottedBefore = -1;  // balls that had disappeared when the sound of a potted ball started
  } sounds;
  // PlaySound reads the listener through this pointer, so it must be set before the first ball
  // drops.
  sounds.match = &m;
  m.rule.SetContext(&sounds);
  const auto volumeOfHit = [&](int striker, int other, float speed) {
    // The cue ball waits far away. The centres of the other two are 100 mm apart, so 42.85 mm
    // remain until they touch.
    m.KeepOnly({{0, -900, 0, true}, {striker, 0, 0, true}, {other, 100, 0, true}});
    m.table.balls[size_t(striker)].vx = speed;
    m.table.balls[size_t(striker)].rvx = -speed;  // the ball rolls without sliding
    m.table.roundstate.state = PoolRule::STATE_RUNNING;
    m.table.tick(0.3f);
    // Takes the volume and resets it, so a run without a hit gives 0 and not the volume of the run
    // before.
    return std::exchange(sounds.volumeOfHit, 0);
  };
  EXPECT_NEAR(volumeOfHit(5, 3, 2000), volumeOfHit(3, 5, 2000), 0.01f);
  EXPECT_GT(volumeOfHit(5, 3, 2000), 2 * volumeOfHit(5, 3, 500));

  // Ball 2 lies 290 mm from the cue ball in both x and y, so the shot at 45 degrees is straight.
  // The 8 is off that line.
  m.KeepOnly({{0, 500, 0, true}, {2, 790, 290, true}, {8, -300, 300, true}});
  // The hits above set the state to running, and this click has to start a shot of its own.
  m.table.roundstate.state = PoolRule::STATE_WAITING;
  m.table.click(2000, /*px=*/0, /*py=*/0, 45);
  m.table.tick(10);
  EXPECT_EQ(m.listener.pots, std::vector{2});
  EXPECT_EQ(sounds.pottedBefore, 0);
}

// The table ignores balls with an unknown id or a position that is not finite. A ball that is not in play
// becomes invisible.
TEST(ReceivedBalls, InvalidBallsAreIgnored) {
  const std::vector<BallPlace> places = {{0, -300, 0, true},    {1, 300, 0, true}, {2, 0, 100, false},
                                         {3, NAN, 0, true},     {99, 0, 0, true},  {-1, 0, 0, true},
                                         {4, 0, INFINITY, true}};
  Match<EightBallVsRule> m;
  // The same places arrive in two ways: here through the rule, whose positions reset() uses, and
  // below directly through SetBalls. Either way only balls 0 and 1 are left.
  m.rule.isBallPosFromNet = true;
  m.rule.SetCCBalls(places);
  m.table.reset();
  EXPECT_EQ(m.table.getAvailableBallCount(), 2);
  m.table.SetBalls(places);
  EXPECT_EQ(m.table.getAvailableBallCount(), 2);
  EXPECT_FALSE(m.table.balls[2].visible);
  EXPECT_TRUE(m.table.clickAndGetResult(3000, /*px=*/0, /*py=*/0, 0));
}

TEST(PoolTable, InvisibleTableDoesNotFreezeTheGame) {
  Match<EightBallVsRule> m;
  m.table.visible = false;
  // The shot has to fail at once and leave the state waiting. A state left at running would keep
  // the game waiting for a shot that never ends.
  EXPECT_FALSE(m.table.clickAndGetResult(3000, /*px=*/0, /*py=*/0, 0));
  EXPECT_EQ(m.table.roundstate.state, PoolRule::STATE_WAITING);
}

TEST(PoolRule, PutBallFindsTheNearestFreeSpot) {
  struct Case {
    const char* what;
    std::vector<BallPlace> others;
    float x;  // where the cue ball is put back: in the middle, or beside a ball that lies there
  };
  constexpr float kDistance = 58.15f;  // two radii and 1 mm
  // A ball at 60 is farther than 58.15 from the middle, so the middle is free. A ball at 40 leaves
  // -18.15 and 98.15, and the nearer one is taken. With balls at 10 and -60, the nearer spot
  // -48.15 is only 11.85 from the second ball, so 68.15 remains.
  const Case cases[] = {
      {"no ball in the way", {{1, 60, 0, true}}, 0},
      {"beside the ball", {{1, 40, 0, true}}, 40 - kDistance},
      {"beside two balls", {{1, 10, 0, true}, {2, -60, 0, true}}, 10 + kDistance},
      {"potted balls don't count", {{1, 10, 0, false}}, 0},
  };
  for (const Case& c : cases) {
    RuleTest<TutorialRule> test;  // this rule puts a potted cue ball back in the middle
    test.table.balls.resize(3);
    // Both balls start out of play, so only those that a row names can be in the way.
    for (int i = 1; i < 3; i++) test.table.balls[i].id = i, test.table.balls[i].isAvailable = false;
    test.table.SetBalls(c.others);
    // The rule isn't told of this pot; onRoundOver has to see by itself that the cue ball is gone.
    test.table.balls[0].OnPottedOver();
    test.rule.onRoundOver(test.state, test.table.balls);
    EXPECT_NEAR(test.table.balls[0].x, c.x, 0.001f) << c.what;
    EXPECT_TRUE(test.state.isFreeBall);
  }
}

// In each case, a ball is where a shot or a random rack can leave it. The break touches no ball, so the cue
// ball returns to the head spot.
TEST(PoolTable, NoBallStaysWhereItCannotBePlayed) {
  struct Case {
    const char* what;
    BallPlace ball;
    int id;
    float x, y;  // of ball `id` after the shot
  };
  // The ball at 320 overlaps ball 1 at 300 and is pushed out to 358. At 356.3 the overlap is 0.85
  // mm, which a random rack may have, so it stays. A ball at -700 blocks the head spot at -705,
  // and the cue ball goes to -700 - 58.15. One at -647.5 is 57.5 mm away, more than the 57.15 of
  // two touching balls, so the spot is free.
  const Case cases[] = {
      {"behind a cushion", {5, -938.7f, 558.2f, true}, 5, -946.7f, 466.5f},
      {"inside another ball", {5, 320, 0, true}, 5, 358, 0},
      {"as close as in a random rack", {5, 356.3f, 0, true}, 5, 356.3f, 0},
      {"in a pocket's jaws", {5, 33.7f, -505.2f, true}, 5, 33.7f, -505.2f},
      {"on the head spot", {5, -700, 0, true}, 0, -758.15f, 0},
      {"beside the head spot", {5, -647.5f, 0, true}, 0, -705, 0},
  };
  for (const Case& c : cases) {
    Match<EightBallVsRule> m;
    m.KeepOnly({{0, 0, 0, true}, {1, 300, 0, true}, {8, 500, 0, true}, c.ball});
    m.table.roundstate.campstate = Break;
    ASSERT_TRUE(m.table.clickAndGetResult(100, /*px=*/0, /*py=*/0, 180));
    EXPECT_NEAR(m.table.balls[c.id].x, c.x, 0.1f) << c.what;
    EXPECT_NEAR(m.table.balls[c.id].y, c.y, 0.1f) << c.what;
  }
}

TEST(Tutorial, EndsWhenBallOneIsPotted) {
  struct Lesson : TurnListener {
    using TurnListener::TurnListener;
    void OnRoundOver() override { ends++; }
    int ends = 0;
  };
  RuleTest<TutorialRule> test;
  Lesson lesson(test.table);
  test.rule.SetListener(&lesson);
  test.PlayShot({1, {}});
  EXPECT_EQ(lesson.continues, 1);
  // The lesson ends although the cue ball drops too.
  test.PlayShot({1, {1, 0}});
  EXPECT_EQ(lesson.ends, 1);
}

TEST(TimeRule, PotsAddPointsAndTime) {
  TimeRule rule;
  RoundState state;
  rule.resetRoundState(state);
  std::vector<PoolBall> balls(16);
  // Each further pot is worth 30 points more than the one before.
  for (int i = 1; i <= 3; i++) rule.onPotBall(state, i, balls, {});
  EXPECT_EQ(state.playerScore[0], 100 + 130 + 160);
  EXPECT_EQ(state.restTime, 120000 + 3 * 32000) << "a rack of 15 balls adds 480 s, each ball 32 s";
  state.roundTime = 200000;  // a rack cleared in 3 to 5 minutes gives 1000 points
  rule.addHonorScore(state, rule.getHonorType(state));
  EXPECT_EQ(state.playerScore[0], 390 + 1000);
}

TEST(SpecStat, FindsSpecialShots) {
  struct Case {
    const char* what;
    bool fouled;
    BallRoundState ball;  // hit by the cue ball, touched a cushion, potted
    int pots, nInOne;
    bool combine, bank;
  };
  const Case cases[] = {{"plain", false, {true, false, true}, 1, 0, false, false},
                        {"bank", false, {true, true, true}, 1, 0, false, true},
                        {"combination", false, {false, true, true}, 1, 0, true, false},
                        {"two", false, {true, false, true}, 2, 2, false, false},
                        {"foul", true, {true, true, true}, 3, 0, false, false}};
  for (const Case& c : cases) {
    RoundState state;
    state.fouled = c.fouled;
    state.potCnt = state.validPotCnt = c.pots;
    // Potted without being hit by the cue ball: these flags would make a combination if ball 0
    // were examined like the others.
    state.ballRoundStates[0] = {false, true, true};  // the cue ball never counts
    state.ballRoundStates[5] = c.ball;
    SpecStat::stat(state);
    EXPECT_EQ(state.nInOne, c.nInOne) << c.what;
    EXPECT_EQ(state.combineShot, c.combine) << c.what;
    EXPECT_EQ(state.bankShot, c.bank) << c.what;
  }
}

TEST(EightPoolRule, RacksInSceneCoordinates) {
  EightPoolRule rule;
  rule.InitPos();
  const float scale = EightPoolRule::SIZESCALE;
  // The length of the table, x in the rules, runs along z in the scene.
  EXPECT_NEAR(rule.GetBallPot(0).z, -705 * scale, 1e-4f);
  EXPECT_NEAR(rule.GetBallPot(1).z, 504.5f * scale, 1e-4f);
  EXPECT_NEAR(rule.GetBallPot(8).x, -0.5f * scale, 1e-4f) << "the middle of the third column";
  // The columns are 98.9867 mm apart.
  EXPECT_NEAR(rule.GetBallPot(8).z, (504.5f + 2 * 98.9867f) * scale, 1e-4f);
}

TEST(EightBallVsRuleWrapper, CreatesTheRuleByItsName) {
  EXPECT_EQ(EightBallVsRuleWrapper().GetBallCount(), 16);
  // The whole expression is checked, so the exception may come from the constructor or from the
  // call.
  EXPECT_THROW(EightBallVsRuleWrapper("Snooker").GetBallCount(), std::runtime_error);
}
