/*
 * Places volumes along the z axis and checks which of them castRay returns, in which order and at
 * which distances. Each case casts one ray through the same scene and compares the names of the
 * hit nodes, so both a missing hit and a wrong order fail. There is no fixture, so the test itself
 * must clear the scene at its end.
 */
#include "engine/draw/Casts.h"

#include <gtest/gtest.h>

#include "engine/scene/Scenes.h"

namespace {
constexpr int kAllLayers = -1;
struct Case {
  const char* what;
  Vec3 from, direction;
  float length;
  int layer;
  std::vector<std::string> hits;  // names of the nodes
};
}  // namespace

/// On the z axis: a disabled box at 5, a ball at 10, a box of 2 × 2 × 2 that is turned by 45° at 20, and a
/// ball on another layer at 30.
TEST(Casts, ARayReturnsItsHitsNearestFirst) {
  const int pockets = layerNumber("PocketPick");
  const auto place = [](const char* name, Vec3 at) -> Node& {
    Node& node = Node::create(name);
    node.setPosition(at);
    return node;
  };
  place("ball", {0, 0, 10}).add<SphereVolume>().radius = 1;
  Node& box = place("box", {0, 0, 20});
  box.add<BoxVolume>().size = {2, 2, 2};
  box.setEuler({0, 45, 0});
  Node& pocket = place("pocket", {0, 0, 30});
  pocket.setLayer(pockets);
  pocket.add<SphereVolume>().radius = 2;
  place("off", {0, 0, 5}).add<BoxVolume>().setEnabled(false);

  const Vec3 ahead{0, 0, 1};
  // The ray at x = 1.3 passes the ball of radius 1 but meets the turned box, which reaches √2 ≈
  // 1.41 to the side. Without its rotation, the box would end at 1.
  const Case cases[] = {
      {"all in a row", {0, 0, 0}, ahead, 100, kAllLayers, {"ball", "box", "pocket"}},
      {"not far enough", {0, 0, 0}, ahead, 15, kAllLayers, {"ball"}},
      {"one layer", {0, 0, 0}, ahead, 100, pockets, {"pocket"}},
      {"from inside the ball", {0, 0, 10}, ahead, 100, kAllLayers, {"box", "pocket"}},
      {"beside the ball", {1.3f, 0, 0}, ahead, 100, kAllLayers, {"box", "pocket"}},
      {"backwards", {0, 0, 0}, -ahead, 100, kAllLayers, {}},
  };
  for (const Case& c : cases) {
    std::vector<std::string> hits;
    for (const Hit& hit : castRay({c.from, c.direction}, c.length, c.layer))
      hits.push_back(hit.volume->node().name());
    EXPECT_EQ(hits, c.hits) << c.what;
  }
  const auto hits = castRay({{0, 0, 0}, ahead}, 100);
  EXPECT_FLOAT_EQ(hits.at(0).distance, 9) << "the front of the ball";
  EXPECT_NEAR(hits.at(1).distance, 20 - std::sqrt(2.0f), 1e-4f) << "the front edge of the box";
  scenes().clear();
}
