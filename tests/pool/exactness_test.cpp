#include <gtest/gtest.h>

#include <cmath>

#include "FullSearch.h"
#include "TableSetup.h"
#include "pool/PoolRandom.h"

using namespace pool;

namespace {

// Plays the same shots on two tables with the same racks. Each shot starts where the last shot has left the
// balls. `fast` simulates the shots like the game. `slow` uses FullSearch, a simple simulation without any
// shortcuts.
template <class Rule>
void CompareShots(int matches, uint64_t seed) {
  PoolRandom random(seed);
  for (int m = 0; m < matches; m++) {
    Match<Rule> fast(m), slow(m);
    for (int shot = 0; shot < 12 && fast.table.roundstate.state == PoolRule::STATE_WAITING; shot++) {
      // The first shot is the break, so it must hit the rack.
      const float strength = random.Between(100, 14000),
                  angle = random.Between(shot == 0 ? -3 : 0, shot == 0 ? 3 : 360);
      const float px = random.Between(-1, 1), py = random.Between(-1, 1);
      slow.table.click(strength, px, py, angle);
      FullSearch(slow.table).Play();
      ASSERT_TRUE(fast.table.clickAndGetResult(strength, px, py, angle));
      ASSERT_EQ(HashBalls(fast.table), HashBalls(slow.table))
          << "match " << m << ", shot " << shot << ", strength " << strength << ", tip " << px << " " << py
          << ", angle " << angle;
    }
  }
}

}  // namespace

TEST(Exactness, FastSimulationMatchesTheSlowOneToTheBit) {
  CompareShots<EightBallVsRule>(20, 1);
  CompareShots<NineBallVsRule>(20, 2);
}

// Guarantees that both players see the same table: with every compiler and on every device, the bits must be
// the same as in the first release.
TEST(Exactness, ShotsMatchTheFirstRelease) {
  struct Shot {
    const char* what;
    std::vector<BallPlace> balls;  // id, x, y, on the table; none: the rack
    float strength, px, py, angle;
    uint64_t hash;  // of the balls after the shot
  };
  const Shot eightBall[] = {
      {"straight",
       {{0, -400, 10, true}, {3, 200, 12, true}, {8, 300, 300, true}},
       3000,
       0,
       0,
       0.2f,
       0xd149590a57df477du},
      {"bank",
       {{0, -400, 10, true}, {5, 500, 100, true}, {8, 300, 300, true}},
       5200,
       0,
       0.1f,
       47,
       0xb666bd2d3aa7c965u},
      {"full spin",
       {{0, -100, -200, true}, {11, 400, -190, true}, {8, 900, 300, true}},
       8000,
       1,
       -1,
       3,
       0xcffbf0fcd145bf18u},
      {"pot",
       {{0, 500, 0, true}, {2, 790, 290, true}, {8, -300, 300, true}},
       2000,
       0,
       0,
       45,
       0x6cb26bb7e146d341u},
      {"break", {}, 12000, 0.1f, 0.2f, 0.4f, 0xefd6e0145e920d8cu},
  };
  for (const Shot& shot : eightBall) {
    Match<EightBallVsRule> m;
    m.rule.IsRandomPos = false;
    m.table.reset();
    if (!shot.balls.empty()) m.KeepOnly(shot.balls);
    ASSERT_TRUE(m.table.clickAndGetResult(shot.strength, shot.px, shot.py, shot.angle)) << shot.what;
    EXPECT_EQ(HashBalls(m.table), shot.hash) << shot.what << ", potted: " << m.listener.pots.size();
  }
  Match<NineBallVsRule> nineBall;
  ASSERT_TRUE(nineBall.table.clickAndGetResult(11000, -0.2f, 0, -0.3f));
  EXPECT_EQ(HashBalls(nineBall.table), 0x63d216ba560c68c0u) << "9-ball break";
}

// The cue ball grazes a ball that hardly moves. The change of their speeds gets lost in rounding, so the
// simulation would find the same contact again and again, and never finish the step.
TEST(Exactness, GrazingBallsDontFreezeTheTable) {
  Match<EightBallVsRule> m;
  m.KeepOnly({{0, 0x1.b81aep+9f, -0x1.112872p+8f, true}, {5, 0x1.bb6088p+9f, -0x1.49ee9cp+8f, true}});
  PoolBall &cueBall = m.table.balls[0], &other = m.table.balls[5];
  cueBall.vx = -0x1.a68174p+6f, cueBall.vy = -0x1.859bd6p+3f;
  other.vx = 0x1.167c5cp-20f, other.vy = -0x1.2e0016p-17f;
  m.table.roundstate.state = PoolRule::STATE_RUNNING;
  m.table.tick(2);
  EXPECT_GT(std::hypot(cueBall.x - other.x, cueBall.y - other.y), 2 * PoolRule::BALL_RADIUS + 1)
      << "the cue ball must roll away from the other ball";
}
