#include "Screens.h"
#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "ui/drag/SimpleScrollDragPanel.h"

namespace {
/// A strip with the items a, b and c, 200 units apart. The layout lists c first, but the strip sorts its
/// items by id.
class CarouselTest : public Screens {
 protected:
  CarouselTest() {
    stage.load(R"({ "name": "strip", "size": [800, 300], "touch": true,
      "components": [{ "type": "SimpleScrollDragPanel", "containerTf": "items", "itemSize": 200 }],
      "children": [{ "name": "items", "children": [
        { "name": "c", "components": [{ "type": "ScrollItem", "id": 3 }] },
        { "name": "a", "components": [{ "type": "ScrollItem", "id": 1 }] },
        { "name": "b", "components": [{ "type": "ScrollItem", "id": 2 }] }] }] })");
    strip = stage.find("strip")->get<SimpleScrollDragPanel>();
    stage.steps();
  }
  /// Returns the name of the middle item and the position of the strip.
  std::string Middle() {
    const ScrollItem* item = strip->GetScrollItem(strip->M_CurSelectedId());
    return item ? item->node().name() + " " + std::to_string(std::lround(strip->containerTf->position().x))
                : "nothing";
  }
  SimpleScrollDragPanel* strip;
};

TEST_F(CarouselTest, TheStripSnapsToTheNearestItem) {
  EXPECT_EQ(Middle(), "b 0") << "the strip must begin with its middle item";
  // Each drag begins where the strip is after the previous drag. The strip snaps to the next item when it has
  // moved by more than half an item, which is 100.
  const struct {
    float distance;
    const char* expected;
  } drags[] = {{-290, "c -200"}, {-500, "c -200"}, {90, "c -200"},
               {110, "b 0"},     {900, "a 200"},   {-310, "c -200"}};
  for (auto [distance, expected] : drags) {
    ASSERT_TRUE(stage.drag("strip", {distance, 0}, 0.4f));
    stage.seconds(1.5f);
    EXPECT_EQ(Middle(), expected) << "after " << distance;
  }
}

TEST_F(CarouselTest, HiddenAndRemovedItemsLeaveTheStrip) {
  strip->Loc(strip->PositionOf(3), /*isAnimation=*/false);  // item "c"
  // Item "c" is the last one. Without it, the strip has no item at the selected position.
  EXPECT_TRUE(strip->SetItemActive("c", false));
  EXPECT_EQ(Middle(), "b 0") << "the last visible item must be selected instead";
  EXPECT_FALSE(strip->SetItemActive("nobody", false));
  EXPECT_TRUE(strip->SetItemActive("c", true));
  EXPECT_EQ(strip->ItemNum(), 3);
  EXPECT_TRUE(strip->RemoveItem("a"));
  EXPECT_EQ(strip->ItemNum(), 2);
  EXPECT_EQ(strip->PositionOf(3), 1) << "item c must move up";
}

/// Records which of its functions are called.
class CallRecorder : public DragPanel {
 public:
  std::string calls;

 protected:
  void _TouchUp() override { calls += "up "; }
  void _QuickTap() override { calls += "tap "; }
  void _FlingStart() override { calls += "fling "; }
  void _FlingEnd() override { calls += "end "; }
};

TEST_F(CarouselTest, ShortPressesTapAndQuickDragsFling) {
  const struct {
    float pressSeconds;
    Vec2 drag;           // pixels in each of the five steps after the press
    float pauseSeconds;  // from the last drag to the release
    bool considersFlings;
    const char* calls;
  } cases[] = {{0.1f, {0, 0}, 0, true, "tap up "},
               {0.3f, {0, 0}, 0, true, "up "},
               {0.1f, {-20, 0}, 0, true, "fling up end "},
               {0.1f, {0, 20}, 0, true, "fling up end "},
               {0.1f, {-2, 0}, 0, true, "up "},
               {0.1f, {-20, 0}, 0.2f, true, "up "},
               {0.1f, {-20, 0}, 0, false, "up "}};
  for (auto& c : cases) {
    CallRecorder& area = Node::create("area").add<CallRecorder>();
    area.IsConsiderFling = c.considersFlings;
    area.OnPress(true);
    stage.seconds(c.pressSeconds);
    for (int i = 0; i < 5 && c.drag != Vec2(0); ++i) {
      touch().fingerMove(touch().point() + c.drag);
      stage.steps();
      area.OnDrag(c.drag);
    }
    stage.seconds(c.pauseSeconds);
    area.OnPress(false);
    stage.seconds(0.2f);
    EXPECT_EQ(area.calls, c.calls) << c.pressSeconds << " s, " << c.drag.x << "," << c.drag.y << ", pause "
                                   << c.pauseSeconds;
  }
}
}  // namespace
