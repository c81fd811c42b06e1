/*
 * Plays one demo scene through ten rounds of falling and getting up. In each round the first tap
 * fells the puppet and the second makes it rise. The scene is not reloaded between rounds, so that
 * an error left by one fall can show up in the next.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "workbench/Types.h"
#include "workbench/puppet/PuppetCtr.h"

namespace {

TEST(Puppet, FallsAndGetsUpTenTimesInPlace) {
  addTypesOnce();
  Stage stage;
  stage.show("demo/Puppet");
  auto* puppet = scenes().first<PuppetCtr>();
  ASSERT_TRUE(puppet);
  Node& figure = *puppet->figure;
  Node& hips = *puppet->ragdoll->rootTf;
  const auto horizontalLength = [](Vec3 distance) { return std::hypot(distance.x, distance.z); };
  for (int fall = 0; fall < 10; ++fall) {
    stage.seconds(2);
    ASSERT_TRUE(stage.tap("screen/tap"));
    ASSERT_TRUE(puppet->IsDown());
    stage.seconds(4);
    EXPECT_LT(hips.worldPosition().y, 0.4f) << "the puppet must lie on the floor";
    for (auto* bone : figure.allBelow<RigidBody>())
      EXPECT_GT(bone->WorldCenterOfMass().y, bone->radius - 0.03f)
          << "this bone sinks into the floor: " << bone->node().name();

    // Taken before the tap, because the checks for a sudden jump and for the final place both
    // compare with it.
    const Vec3 lyingAt = hips.worldPosition();
    ASSERT_TRUE(stage.tap("screen/tap"));
    stage.steps();
    EXPECT_LT(glm::length(hips.worldPosition() - lyingAt), 0.05f) << "the hips have jumped";
    const float heading = figure.euler().y;
    stage.seconds(1);
    // std::remainder maps the difference to -180 to 180: a turn from 359 to 1 degree counts as 2,
    // not as -358.
    EXPECT_NEAR(std::remainder(figure.euler().y - heading, 360), 0, 1) << "the figure has turned";
    stage.seconds(1.1f);  // the figure needs 2 s to get up
    EXPECT_FALSE(puppet->IsDown() || puppet->IsGettingUp());
    EXPECT_NEAR(hips.worldPosition().y, 0.9f, 0.08f) << "the puppet must stand";
    EXPECT_GT(hips.up().y, 0.95f);
    EXPECT_LT(horizontalLength(hips.worldPosition() - lyingAt), 1.0f)
        << "the puppet must get up where it lay, at most a leg's length away";
  }
}

}  // namespace
