/*
 * Checks the simulation's arithmetic against numbers that can be worked out by hand. Speed tests
 * put a few balls at chosen places, set their speeds directly and advance the table by fixed
 * steps, while a small rule stores the speeds at the first contact, before friction alters them.
 * Other tests drive complete strokes, aiming, ball placement, the maths functions and the 9-ball
 * rack through the real rules. Lengths are in mm, times in seconds, and each test builds its own
 * tables, so no state passes between them.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "TableSetup.h"
#include "pool/PoolMath.h"

using namespace pool;

namespace {

// A rule that records the balls' speeds directly after the first contact, before friction changes them.
struct ProbeRule : VSRule {
  // The loop in RecordSpeeds and the arrays vx and vy rely on this count, so a Probe can only use
  // the ball numbers 0 to 2.
  int getBallCount() const override { return 3; }
  void onHitBall(RoundState&, int, int, std::span<PoolBall> balls) override { RecordSpeeds(balls); }
  void onHitBlocker(RoundState&, int, int) override { RecordSpeeds(allBalls); }
  // Ends the shot without judging it, so StepsUntil can recognize a table at rest by
  // STATE_WAITING.
  void onRoundOver(RoundState& state, std::span<PoolBall>) override { state.state = STATE_WAITING; }
  void RecordSpeeds(std::span<PoolBall> balls) {
    // Later contacts are counted but not recorded. Otherwise a second contact in the same step
    // would overwrite the speeds that the test wants.
    if (contacts++ > 0) return;
    for (int i = 0; i < 3; i++) vx[i] = balls[i].vx, vy[i] = balls[i].vy;
  }

  // onHitBlocker gets no balls, so Probe stores this view of the table's balls. It is valid only
  // as long as table.balls isn't reallocated.
  std::span<PoolBall> allBalls;
  int contacts = 0;
  float vx[3] = {}, vy[3] = {};
};

struct Probe : Match<ProbeRule> {
  Probe(const std::vector<BallPlace>& places) {
    KeepOnly(places);
    rule.allBalls = table.balls;
    // No stroke is made, because the tests set the speeds themselves. The table must therefore be
    // switched to running by hand.
    table.roundstate.state = PoolRule::STATE_RUNNING;
  }
  PoolBall& ball(int i) { return table.balls[i]; }
  void Step(int steps = 1) {
    for (int i = 0; i < steps; i++) table.tick(PoolTable::fixedTimeSpan);
  }
  // Returns the number of steps until `isDone` returns true; 0: never.
  template <class F>
  int StepsUntil(F isDone) {
    // The limit of about 32 s of table time turns an endless shot into the result 0, which fails
    // the comparison instead of hanging the test.
    for (int step = 1; step < 10000; step++) {
      Step();
      if (isDone()) return step;
    }
    return 0;
  }
};

// Returns the speeds of both balls after `striker` has hit the resting ball `struck` head-on.
std::pair<float, float> SpeedsAfterHeadOn(int striker, int struck) {
  // The centres are 58 mm apart and the balls touch at 57.15 mm. At 1000 mm/s the gap of 0.85 mm
  // closes after 0.85 ms, well within the single step of 3.2 ms.
  Probe p({{striker, 0, 0, true}, {struck, 58, 0, true}});
  p.ball(striker).vx = 1000;
  p.Step();
  return {p.rule.vx[striker], p.rule.vx[struck]};
}

}  // namespace

TEST(Numbers, EachOperationIsRoundedOnItsOwn) {
  // The exact square of a is 1 + 2^-11 + 2^-24. The last term is half a unit in the last place of
  // a float, and the tie rounds to even, so it disappears and leaves `square`. `volatile` keeps
  // the compiler from calculating the result in advance.
  volatile float a = 1 + std::ldexp(1.0f, -12), square = 1 + std::ldexp(1.0f, -11);
  EXPECT_EQ(a * a - square, 0) << "a fused operation would give 2^-24";
}

TEST(Numbers, SimpleShotsHaveExactSpeedsAndTimes) {
  struct Case {
    const char* what;
    float expected, tolerance;
    std::function<float()> actual;
  };
  const Case cases[] = {
      {"contact of two balls 100 mm apart, s", 0.04285f, 1e-6f,
       [] {
         Probe p({{1, 0, 0, true}, {2, 100, 0, true}});
         p.ball(1).vx = 1000;
         // The balls touch when their centres are 57.15 mm apart, so 42.85 mm remain at 1000 mm/s.
         return PoolTable::getNextHitTime(p.ball(1), p.ball(2));
       }},
      {"rolling ball after one step", 100 - 0.224f, 1e-4f,
       [] {
         Probe p({{1, 0, 0, true}});
         // With rvx = -vx the ball rolls without sliding, so only the rolling friction of 70 mm/s²
         // acts: 70 * 0.0032 = 0.224 mm/s per step.
         p.ball(1).vx = 100, p.ball(1).rvx = -100;
         p.Step();
         return p.ball(1).vx;
       }},
      {"steps until a rolling ball rests", 447, 0,
       [] {
         Probe p({{1, 0, 0, true}});
         p.ball(1).vx = 100, p.ball(1).rvx = -100;
         // After 446 steps, 100 - 446 * 0.224 = 0.096 mm/s are left. That is less than one step's
         // loss, so step 447 sets the speed to 0 and ends the round.
         return p.StepsUntil([&] { return p.table.roundstate.state == PoolRule::STATE_WAITING; });
       }},
      {"steps until side spin of 10 is gone", 313, 0,
       [] {
         Probe p({{1, 0, 0, true}});
         p.ball(1).vx = 100, p.ball(1).rvx = -100, p.ball(1).w = 10;
         // Each step takes 10 * 0.0032 = 0.032 from w. After 312 steps 0.016 is left, and the next
         // step sets it to exactly 0.
         return p.StepsUntil([&] { return p.ball(1).w == 0; });
       }},
      {"centre hit after one step", 996.8f, 1e-3f,
       [] {
         Probe p({{0, 0, 0, true}});
         // Here rvx stays 0, so the ball slides. Sliding friction takes 1000 * 0.0032 = 3.2 mm/s
         // from vx and 2.5 times as much, 8, from rvx.
         p.ball(0).vx = 1000;
         p.Step();
         return p.ball(0).vx;
       }},
      {"roll after a centre hit and one step", -8, 1e-3f,
       [] {
         Probe p({{0, 0, 0, true}});
         p.ball(0).vx = 1000;
         p.Step();
         return p.ball(0).rvx;
       }},
      // A cushion leaves 60 % of each speed, also of the 35.72 mm/s that the side spin adds along the
      // cushion.
      {"speed after a cushion", -600, 1e-3f,
       [] {
         // The ball touches the cushion at x = 990.6 - 28.575 = 962.025, so the contact comes
         // about 1 ms into the step.
         Probe p({{0, 961, 0, true}});
         p.ball(0).vx = 1000;
         p.Step();
         return p.rule.vx[0];
       }},
      {"speed along the cushion with side spin", -35.72f * 0.6f, 0.01f,
       [] {
         Probe p({{0, 961, 0, true}});
         p.ball(0).vx = 1000, p.ball(0).w = 10;
         p.Step();
         return p.rule.vy[0];
       }},
      // In each contact, the ball with the higher number loses 5 % of its speed.
      {"speed of ball 2, struck by ball 1", 950, 0.01f, [] { return SpeedsAfterHeadOn(1, 2).second; }},
      {"speed of ball 1, struck by ball 2", 1000, 0.01f, [] { return SpeedsAfterHeadOn(2, 1).second; }},
      {"speed of ball 1 after it has struck ball 2", 0, 0.01f, [] { return SpeedsAfterHeadOn(1, 2).first; }},
      {"speed of ball 2 after it has struck ball 1", 0, 0.01f, [] { return SpeedsAfterHeadOn(2, 1).first; }},
  };
  for (const Case& c : cases) EXPECT_NEAR(c.actual(), c.expected, c.tolerance) << c.what;
}

TEST(Numbers, ABallFallsIntoAPocketFor107Steps) {
  Match<EightBallVsRule> m;
  PoolBall& ball = m.table.balls[3];
  ball.inHole = &m.table.holes[1];
  // This and the lines around it set by hand what a contact with the pocket would set, so that
  // CheckFallOver can be tested without moving the ball.
  ball.SetPosition(ball.inHole->x, ball.inHole->y);
  ball.isStartFallInHole = true;
  EXPECT_FALSE(ball.CheckFallOver(PoolTable::fixedTimeSpan))
      << "the first step only finds the ball inside the pocket";
  // Starts at 1 for the call above. The loop counts the calls that return false, not the one that
  // reports the end of the fall.
  int steps = 1;
  while (!ball.CheckFallOver(PoolTable::fixedTimeSpan)) steps++;
  EXPECT_EQ(steps, 107);
  // The fall ends with the first step that is deeper than three radii (85.725 mm).
  EXPECT_NEAR(ball.z, -86.975f, 0.001f) << "a little more than three radii below the cloth";
}

TEST(Numbers, StrengthAndTipPositionDecideSpeedAndSideSpin) {
  struct Case {
    float strength, px, py, speed, w;
  };
  const float inf = std::numeric_limits<float>::infinity();
  const Case cases[] = {
      {2000, 0, 0, 2000, 0},
      {2000, 1, 0, 1000, -69.99f},
      {2000, 3, 0, 1000, -69.99f},  // px is limited to 1
      {2000, 0.5f, -0.5f, 1125, -34.996f},
      {30000, 0, 0, 24000, 0},  // the highest speed
      {-5, 0, 0, 0, 0},         // the lowest speed
  };
  for (const Case& c : cases) {
    Match<EightBallVsRule> m;
    // At angle 0 the ball moves along x, so vx alone is its whole speed. No tick follows, so
    // friction hasn't changed it yet.
    m.table.click(c.strength, c.px, c.py, 0);
    EXPECT_EQ(m.table.roundstate.state, PoolRule::STATE_RUNNING);
    EXPECT_NEAR(m.table.balls[0].vx, c.speed, 0.01f) << c.strength << " " << c.px << " " << c.py;
    EXPECT_NEAR(m.table.balls[0].w, c.w, 0.01f) << c.strength << " " << c.px << " " << c.py;
  }
  // Limiting to a range can't be relied on for NaN, since its ordered comparisons are false. An
  // infinite px must be refused too, although a finite px of 3 is just limited.
  for (const auto& [strength, px, angle] :
       {std::array{NAN, 0.0f, 0.0f}, {2000.0f, inf, 0.0f}, {2000.0f, 0.0f, NAN}}) {
    Match<EightBallVsRule> m;
    EXPECT_FALSE(m.table.clickAndGetResult(strength, px, 0, angle));
    EXPECT_EQ(m.table.roundstate.state, PoolRule::STATE_WAITING) << "the table must ignore this stroke";
  }
}

TEST(Numbers, FrameTimeDoesNotChangeTheResult) {
  // Both matches use the default seed and so start with the same rack. Otherwise the hashes would
  // differ before the first step.
  Match<EightBallVsRule> frames, steps;
  for (auto* m : {&frames, &steps}) m->table.click(9000, /*px=*/0, /*py=*/0, 1);
  frames.table.tick(0.1f);  // 31 steps, and 0.0008 s that are left for the next call
  for (int i = 0; i < 31; i++) steps.table.tick(PoolTable::fixedTimeSpan);
  EXPECT_EQ(HashBalls(frames.table), HashBalls(steps.table));
  frames.table.tick(0.0023f);
  EXPECT_EQ(HashBalls(frames.table), HashBalls(steps.table))
      << "0.0008 s are left from the last call, and 0.0023 s more are less than a step";
  // Now 0.0008 + 0.0023 + 0.0002 = 0.0033 s have gathered, enough for exactly one more step.
  frames.table.tick(0.0002f);
  steps.table.tick(PoolTable::fixedTimeSpan);
  EXPECT_EQ(HashBalls(frames.table), HashBalls(steps.table));
}

/// The cue ball circles in a side pocket, where another ball touches it.
TEST(Numbers, AShotEndsAlikeWhetherItIsCalculatedAtOnceOrInSteps) {
  Match<EightBallVsRule> atOnce, steps;
  for (auto* m : {&atOnce, &steps})
    m->KeepOnly({{0, -940.5f, 342.71f, true}, {4, -582.5f, 449.339f, true}, {14, 42.6f, 34.5f, true}});
  // One table calculates the whole shot in a single call, the other one step per call. The hash
  // includes spin and height, so it compares more than where the balls end up.
  ASSERT_TRUE(atOnce.table.clickAndGetResult(8804, /*px=*/0, /*py=*/0, 10));
  steps.table.click(8804, /*px=*/0, /*py=*/0, 10);
  while (steps.table.roundstate.state == PoolRule::STATE_RUNNING) steps.table.tick(PoolTable::fixedTimeSpan);
  EXPECT_EQ(HashBalls(atOnce.table), HashBalls(steps.table));
}

TEST(Numbers, TheAimEndsAtTheNearestBallOrCushion) {
  Match<EightBallVsRule> m;
  m.KeepOnly({{0, 0, 0, true}, {4, 200, 0, true}, {8, 0, 200, true}});
  // The result is how far the cue ball's centre travels until the balls touch: 200 - 57.15 =
  // 142.85 mm.
  EXPECT_NEAR(m.table.calcAimTarget(0), 142.85f, 0.001f);
  EXPECT_EQ(m.table.getLastAimBallIndex(), 4);
  EXPECT_TRUE(m.table.IsValidAimBall());
  m.table.calcAimTarget(90);
  EXPECT_FALSE(m.table.IsValidAimBall()) << "the 8 isn't a legal target yet";
  EXPECT_NEAR(m.table.calcAimTarget(180), 990.6f - 28.575f, 0.001f) << "a cushion";
  // A cushion counts as no ball, index -1, and such an aim is valid.
  EXPECT_EQ(m.table.getLastAimBallIndex(), -1);
  EXPECT_TRUE(m.table.IsValidAimBall());
  m.table.balls[0].SetPosition(3000, 0);  // beyond the table
  EXPECT_EQ(m.table.calcAimTarget(0), 4340) << "nothing is in the way";
  EXPECT_EQ(m.table.getLastAimBallIndex(), -1);
}

TEST(Numbers, ABallCanBePlacedWhereItTouchesNothing) {
  struct Case {
    const char* what;
    bool smallPockets;
    float x, y;
    bool fits;
  };
  // The limits are 962.025 mm beside a cushion and 57.15 mm, two radii, beside a ball. Exact
  // touching is allowed. A potted ball keeps its position but doesn't block it.
  const Case cases[] = {
      {"beside a cushion", false, 962.0f, 0, true},
      {"inside a cushion", false, 962.1f, 0, false},
      {"in front of a side pocket", false, 0, 466.7f, false},
      {"10 mm beside its middle", false, 10, 466.7f, false},
      {"20 mm beside its middle", false, 20, 466.7f, true},
      {"in front of a small side pocket", true, 0, 466.7f, true},
      {"beside ball 3", false, 57.15f, 0, true},
      {"inside ball 3", false, 57.1f, 0, false},
      {"at the position of ball 4, which is potted", false, 500, 0, true},
  };
  for (const Case& c : cases) {
    Match<EightBallVsRule> m;
    m.rule.SetBlockerAndHolePosition(c.smallPockets);
    m.table.reset();
    // Must come after reset(), which sets up the whole rack again.
    m.KeepOnly({{0, -500, 0, true}, {3, 0, 0, true}, {4, 500, 0, false}});
    EXPECT_EQ(m.rule.canPut(m.table.balls, 0, c.x, c.y), c.fits) << c.what;
  }
}

TEST(Numbers, AnglesMatchTheCLibrary) {
  // The float nearest to pi/2 is slightly too large, so its cosine is slightly below 0. The sign
  // of a zero y likewise decides between 180 and -180 degrees below.
  EXPECT_FLOAT_EQ(PoolMath::CosDeg(90), -4.371139e-8f);
  EXPECT_EQ(PoolMath::Atan2Deg(0, -1), 180);
  EXPECT_EQ(PoolMath::Atan2Deg(-0.0f, -1), -180);
  EXPECT_EQ(PoolMath::Atan2(0, 0), 0);
  PoolRandom random(1);
  for (int i = 0; i < 10000; i++) {
    // The range of a covers many full turns, and the signs of a and b reach all four quadrants of
    // Atan2.
    const float a = random.Between(-1000, 1000), b = random.Between(-10, 10);
    // The C library may differ in the last bit of a double. This almost never changes the float.
    EXPECT_FLOAT_EQ(PoolMath::Sin(a), static_cast<float>(std::sin(static_cast<double>(a)))) << a;
    EXPECT_FLOAT_EQ(PoolMath::Cos(a), static_cast<float>(std::cos(static_cast<double>(a)))) << a;
    EXPECT_FLOAT_EQ(PoolMath::Atan2(a, b),
                    static_cast<float>(std::atan2(static_cast<double>(a), static_cast<double>(b))));
  }
}

TEST(Numbers, NineBallRackIsADiamond) {
  Match<NineBallVsRule> m;
  // Neighbours are 61.15 mm apart, so the rows are 61.15 * sin(60°) = 52.957 mm apart. Balls 4 and
  // 6, at the ends of the middle row, stand 2 mm nearer to the front than ball 9 between them.
  const float rack[][2] = {{-705, 0},           {504.5f, -0.5f},  {557.457f, -31.075f}, {557.457f, 30.075f},
                           {608.415f, -61.65f}, {716.33f, -0.5f}, {608.415f, 60.65f},   {663.372f, -31.075f},
                           {663.372f, 30.075f}, {610.415f, -0.5f}};
  for (int i = 0; i < 10; i++) {
    EXPECT_NEAR(m.table.balls[i].x, rack[i][0], 0.001f) << "ball " << i;
    EXPECT_NEAR(m.table.balls[i].y, rack[i][1], 0.001f) << "ball " << i;
  }
}
