#include "engine/draw/DrawingStage.h"
#include "match/table/TableView.h"

class TablePictures : public DrawingStage {
 protected:
  static constexpr float kWholeTable = 76.5f;
  /// Creates a table, and a camera above its middle that shows `halfHeight` scene units up and down. In the
  /// image, +z points to the right and +x down.
  TableView& setUp(float halfHeight) {
    Camera& camera = Node::create("Camera").add<Camera>();
    camera.orthographic = true;
    camera.halfHeight = halfHeight;
    camera.node().setPosition({0, 100, 0});
    camera.node().setEuler({90, -90, 0});
    return Node::create("Table").add<TableView>();
  }
  /// The position is in pixels from the middle of the image; y points up.
  bool dark(float x, float y) const {
    const auto c = at(x, y);
    return c.x + c.y + c.z < 120;
  }
};

/// The bar of a 7 begins at the upper left, and its foot is at the left. In a mirrored 7, both would be at
/// the right.
TEST_F(TablePictures, NumbersAreNotMirrored) {
  TableView& table = setUp(3);
  table.balls[7].shown = true;
  draw("seven");
  EXPECT_TRUE(dark(-25, 48)) << "left end of the bar";
  EXPECT_TRUE(dark(25, 48)) << "right end of the bar";
  EXPECT_TRUE(dark(-7, -45)) << "foot";
  EXPECT_FALSE(dark(7, -45)) << "where the foot of a mirrored 7 would be";
}

/// Guide lines of any length must end at the cushions, or in a pocket.
TEST_F(TablePictures, EndlessLinesEndAtTheCushions) {
  TableView& table = setUp(kWholeTable);
  draw("bare");
  const auto cloth = at(300, 0), rail = at(375, 0);
  table.objectLine = {.shown = true, .from = {0, 0}, .to = {0, 4.6e10f}};
  draw("line");
  EXPECT_GT(at(300, 0).x, cloth.x + 60) << "the line must be brighter than the cloth";
  EXPECT_LT(std::abs(at(375, 0).x - rail.x), 20) << "the line must not reach the rail";
  const auto isPocketDark = [&] { return dark(315, -160); };
  EXPECT_TRUE(isPocketDark());
  // At 45 degrees, into a corner pocket.
  table.objectLine = {.shown = true, .from = {0, 49.53f}, .to = {53e6f, 53e6f}};
  draw("potted");
  EXPECT_FALSE(isPocketDark()) << "the line must end in the pocket";
}

/// While the camera doesn't move, the image of the table is kept. This must not be visible, even where balls
/// sink into a pocket or a rail covers the cue.
TEST_F(TablePictures, ATableWhoseImageIsKeptLooksTheSame) {
  TableView& table = setUp(kWholeTable);
  Camera& camera = *scenes().first<Camera>();
  for (int i = 0; i < 16; ++i) {
    table.balls[size_t(i)].shown = true;
    table.balls[size_t(i)].position = {float(i * 6 - 45), TableView::kBallHeight, float(i * 11 - 80)};
  }
  table.balls[3].position = {52, -2, 101};  // sinks into a corner pocket
  table.cue.shown = true;
  table.cue.pointAt(table.balls[0].position, /*aim=*/30, /*tilt=*/5);
  constexpr int kTealCloth = 0, kRedCloth = 3;
  for (const bool above : {true, false}) {
    if (!above) {
      camera.orthographic = false;
      camera.nearPlane = 1;
      camera.node().setPosition({70, 40, -140});
      camera.node().setEuler({20, -25, 0});
    }
    draw("moving");
    const Pixels first = pixels_;
    for (int i = 0; i < 3; ++i) draw("still");
    int differing = 0;
    for (size_t i = 0; i < first.rgba.size(); ++i)
      differing += std::abs(int(first.rgba[i]) - int(pixels_.rgba[i])) > 2;  // less is invisible
    EXPECT_LT(differing, 20);
    table.balls[7].position.x += 5;
    table.style = kRedCloth;
    draw("restyled");
    EXPECT_GT(at(0, 0).x, at(0, 0).y) << "the new cloth must be visible at once";
    table.style = kTealCloth;
  }
}
