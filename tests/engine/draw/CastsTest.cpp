#include "engine/draw/Casts.h"

#include <gtest/gtest.h>

#include "engine/scene/Scenes.h"

namespace {
struct Row {
  const char* what;
  Vec3 from, direction;
  float length;
  int layer;
  std::vector<std::string> hits;
};
}  // namespace

/// A ball at z 10, a box 2 × 2 × 2 turned by 45° at z 20, a ball on another layer at z 30, a disabled box at
/// z 5.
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
  const Row rows[] = {
      {"all in a row", {0, 0, 0}, ahead, 100, -1, {"ball", "box", "pocket"}},
      {"not far enough", {0, 0, 0}, ahead, 15, -1, {"ball"}},
      {"one layer", {0, 0, 0}, ahead, 100, pockets, {"pocket"}},
      {"from inside the ball", {0, 0, 10}, ahead, 100, -1, {"box", "pocket"}},
      {"past the ball, the box's corner", {1.3f, 0, 0}, ahead, 100, -1, {"box", "pocket"}},
      {"backwards", {0, 0, 0}, -ahead, 100, -1, {}},
  };
  for (const Row& row : rows) {
    std::vector<std::string> hits;
    for (const Hit& hit : castRay({row.from, row.direction}, row.length, row.layer))
      hits.push_back(hit.volume->node().name());
    EXPECT_EQ(hits, row.hits) << row.what;
  }
  const auto hits = castRay({{0, 0, 0}, ahead}, 100);
  EXPECT_FLOAT_EQ(hits.at(0).distance, 9);
  EXPECT_NEAR(hits.at(1).distance, 20 - std::sqrt(2.0f), 1e-4f);
  scenes().clear();
}
