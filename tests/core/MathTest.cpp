#include <gtest/gtest.h>

#include "core/util/MathUtil.h"
#include "core/util/VelocityTracker.h"

namespace {
TEST(MathUtil, AnglesAroundAnAxis) {
  const std::tuple<Vec3, Vec3, Vec3, float> cases[] = {
      {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}, 90},
      {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}, -90},
      {{1, 9, 0}, {-1, 2, 0}, {0, 2, 0}, 180},  // the parts along the axis don't count
      {{0, 5, 0}, {1, 0, 0}, {0, 1, 0}, 0},     // along the axis: no angle
  };
  for (auto& [from, to, axis, angle] : cases)
    EXPECT_NEAR(MathUtil::AngleAroundAxis(from, to, axis), angle, 1e-4);
}

TEST(MathUtil, TheRandomIndexFollowsTheWeights) {
  const float equal[] = {0.5f, 0.5f}, onlySecond[] = {0, 1}, none[] = {0, 0};
  for (int i = 0; i < 50; ++i) {
    EXPECT_NE(MathUtil::getRandomByProbability(equal), -1);
    EXPECT_EQ(MathUtil::getRandomByProbability(onlySecond), 1);
    EXPECT_EQ(MathUtil::getRandomByProbability(none), -1);
  }
  EXPECT_EQ(MathUtil::getRandomByProbability({}), -1);
}

TEST(VelocityTracker, AveragesTheLastTenMoves) {
  VelocityTracker finger;
  finger.Start(5);
  EXPECT_EQ(finger.GetVelocityX(), 0);
  finger.Update({1000, 0}, 5.5f);  // too old when ten more moves have followed
  for (int i = 1; i <= 10; ++i) finger.Update({2, -1}, 5.5f + 0.5f * float(i));
  EXPECT_FLOAT_EQ(finger.GetVelocityX(), 4);
  EXPECT_FLOAT_EQ(finger.GetVelocityY(), -2);

  const double week = 604800;  // seconds since the start of the game; a float can't add 1/60 s to it
  finger.Start(week);
  for (int i = 1; i <= 4; ++i) finger.Update({10, 0}, week + i / 60.0);
  EXPECT_NEAR(finger.GetVelocityX(), 600, 0.1f);
}
}  // namespace
