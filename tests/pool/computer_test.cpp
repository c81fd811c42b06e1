#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "ComputerMatch.h"
#include "pool/PoolMath.h"

using namespace pool;

namespace {

constexpr int kBestLevel = 4;  // the computer makes no errors

// Plays matches, and fails when one doesn't end. Returns how many the first player wins. `level` and
// `otherLevel`: the difficulties of the first and the second player.
template <class M>
int PlayMatches(int matches, int level, int otherLevel, int flags = 0) {
  int wins = 0;
  for (int seed = 0; seed < matches; seed++) {
    M match(seed, level, otherLevel, flags);
    while (!match.IsOver()) {
      if (match.shots > 1000 || !match.PlayTurn()) {
        ADD_FAILURE() << "the match or the turn doesn't end: level " << level << " against " << otherLevel
                      << ", seed " << seed << ", shot " << match.shots;
        return wins;
      }
    }
    wins += match.state.winner == 0;
  }
  return wins;
}

}  // namespace

// Two hundred matches between two computer opponents. Every match must end, the rule must end every turn, and
// every ball in hand must be placed where the rules allow it. Higher levels must win more often.
TEST(Computer, PlaysWholeMatchesAtEveryLevel) {
  for (int level = 0; level <= 4; level++) {
    PlayMatches<EightBallMatch>(8, level, level);
    PlayMatches<EightBallMatch>(4, level, level, PoolRule::POCKET8BALL);
    PlayMatches<NineBallMatch>(8, level, level);
  }
  EXPECT_GE(PlayMatches<EightBallMatch>(30, kBestLevel, 0), 20);
  EXPECT_GE(PlayMatches<EightBallMatch>(20, 3, 1), 12);
  EXPECT_GE(PlayMatches<NineBallMatch>(30, kBestLevel, 0), 20);
  EXPECT_GE(PlayMatches<NineBallMatch>(20, 3, 1), 12);
}

TEST(Computer, PotsTheOnlyPossibleBall) {
  struct Case {
    const char* what;
    std::vector<BallPlace> balls;
    bool isBallInHand;
    int expectedPot;
  };
  const Case cases[] = {
      {"straight", {{0, 300, 0, true}, {1, 700, 250, true}, {9, -500, 300, true}}, false, 1},
      {"off a rail",
       {{0, 200, 0, true}, {1, 800, 0, true}, {2, 500, 0, true}, {9, -700, -300, true}},
       false,
       1},
      {"in a pocket's jaws",
       {{0, 0, 0, true}, {8, 33.7f, -505.2f, true}, {9, 432.9f, 444.6f, true}},
       true,
       8},
  };
  for (const Case& c : cases) {
    NineBallMatch match(/*seed=*/1, kBestLevel, kBestLevel);
    match.PlaceBalls(c.balls);
    match.state.isFreeBall = c.isBallInHand;
    EXPECT_TRUE(match.PlayTurn());
    EXPECT_THAT(match.listener.pots, testing::ElementsAre(c.expectedPot)) << c.what;
  }
}

TEST(Computer, UsesARailWhenBallsBlockTheWay) {
  NineBallMatch match(/*seed=*/1, kBestLevel, kBestLevel);
  std::vector<BallPlace> balls = {{0, -300, -50, true}, {1, 600, 100, true}};
  // Seven balls stand in a row across the table, between the cue ball and ball 1.
  for (int i = 2; i < 9; i++) balls.push_back({i, 150, 25 + 60.0f * static_cast<float>(i - 5), true});
  match.PlaceBalls(balls);
  ShotFinder finder(match.table.balls);
  EXPECT_FALSE(finder.checkStraightShot(1, /*maxDistance=*/5000));
  const auto shot = finder.checkShotByBlocker(1);
  ASSERT_TRUE(shot);
  match.table.clickAndGetResult(9000, /*px=*/0, /*py=*/0, shot->angle);
  EXPECT_TRUE(match.listener.tips.empty()) << "the cue ball hit another ball first";
}

TEST(Computer, KeepsTheTurnWhenItHasBallInHand) {
  std::vector<BallPlace> balls = {{0, 600, 0, true}, {1, 0, 0, true}};  // ball 1 is surrounded
  for (int i = 2; i < 8; i++) {
    const float angle = 60.0f * static_cast<float>(i);
    balls.push_back({i, 58 * PoolMath::CosDeg(angle), 58 * PoolMath::SinDeg(angle), true});
  }
  // After the opponent's push-out, the computer may hand the turn back, but not if it has the ball in hand.
  for (const bool isBallInHand : {false, true}) {
    NineBallMatch match(/*seed=*/1, kBestLevel, kBestLevel);
    match.PlaceBalls(balls);
    match.state.pushOutState = PoolRule::PUSH_OUT_GIVEUP;
    match.state.isFreeBall = isBallInHand;
    EXPECT_TRUE(match.PlayTurn());
    EXPECT_EQ(match.giveUps, !isBallInHand);
  }
}
