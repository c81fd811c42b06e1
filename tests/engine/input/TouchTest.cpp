/*
 * Feeds finger positions to touch() and checks which widgets get presses, drags and clicks, and in
 * which order. The widgets come from JSON, and a Listener on a widget appends its calls as text to
 * one shared string. A test loads a screen, puts a finger down, moves or lifts it, steps the stage
 * and compares the string. The string must be cleared before a new recording.
 */
#include "engine/input/Touch.h"

#include <gtest/gtest.h>

#include "engine/draw/Renderer.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"

namespace {
// A global, because the listeners are created from JSON and the tests hold no reference to them.
std::string recordedCalls;

class Listener : public Component {
 public:
  // Makes the two fields known by name, so that the JSON below can set them.
  FIELDS(Component, hideOnPress, endOnDrag)
  bool hideOnPress = false, endOnDrag = false;  // hides or destroys its node
  void OnPress(bool down) override {
    recordedCalls += node().name() + (down ? " down, " : touch().isCancelled() ? " cancelled, " : " up, ");
    if (down && hideOnPress) node().setActive(false);
  }
  bool OnDrag(Vec2 pixels) override {
    // Only the horizontal distance is recorded, cut to whole pixels. The text must be complete
    // before destroy() ends this node.
    recordedCalls += node().name() + " " + std::to_string(int(pixels.x)) + ", ";
    if (endOnDrag) node().destroy();
    return true;
  }
  void OnClick() override { recordedCalls += node().name() + " click, "; }
};

/// "high" covers the right end of "low", from x = 50 on.
constexpr std::string_view kTwoOverlapping = R"({ "name": "screen", "children": [
  { "name": "low", "size": [200, 100], "touch": true, "components": [{ "type": "Listener" }] },
  { "name": "high", "at": [100, 0], "size": [100, 100], "touch": true, "depth": 1, "components": [{ "type": "Listener" }] },
  { "name": "shy", "at": [-300, 0], "size": [50, 50], "touch": true, "components": [{ "type": "Listener", "hideOnPress": true }] },
  { "name": "brief", "at": [-200, 0], "size": [50, 50], "touch": true, "components": [{ "type": "Listener", "endOnDrag": true }] },
  { "name": "shield", "size": [800, 480], "touch": true, "depth": 9, "active": false } ] })";

class TouchTest : public testing::Test {
 protected:
  TouchTest() {
    // The type must be registered before a test loads JSON that names it.
    types().add<Listener>("Listener");
    recordedCalls.clear();
  }
  /// Holds a finger at each position for one step, in pixels from the middle of the screen. Returns the
  /// calls.
  std::string touchAlong(std::vector<Vec2> points, int finger = 0) {
    // `points` must not be empty. The finger lifts at the last point without moving again.
    const Vec2 middle = surfaceSize() / 2.0f;
    recordedCalls.clear();
    touch().fingerDown(middle + points[0], finger);
    stage.steps();
    for (size_t i = 1; i < points.size(); ++i) {
      touch().fingerMove(middle + points[i], finger);
      stage.steps();
    }
    touch().fingerUp(middle + points.back(), finger);
    stage.steps();
    return recordedCalls;
  }
  Stage stage;
};

TEST_F(TouchTest, TapsAndDragsReachTheRightWidget) {
  stage.load(kTwoOverlapping);
  // The numbers in `calls` are the distances of OnDrag. A drag starts after Touch::kDragThreshold = 8 pixels.
  const struct {
    const char* what;
    // In the long drag, the first move of 6 pixels is below the threshold. At 20 pixels, the drag
    // starts and reports 20 − 8 = 12, and the next move reports its full 230.
    std::vector<Vec2> points;
    const char* calls;
  } cases[] = {
      {"tap", {{-50, 0}}, "low down, low up, low click, "},
      {"trembling", {{-50, 0}, {-46, 3}, {-52, 0}}, "low down, low up, low click, "},
      {"drag off the widget: it starts without a jump",
       {{-50, 0}, {-44, 0}, {-30, 0}, {200, 0}},
       "low down, low 12, low 230, low up, "},
      {"there and back is no tap", {{-50, 0}, {-20, 0}, {-50, 0}}, "low down, low 22, low -30, low up, "},
      {"the upper of two", {{80, 0}}, "high down, high up, high click, "},
      {"beside everything", {{0, 200}}, ""},
      {"hidden by its own press", {{-300, 0}}, "shy down, "},
      {"destroyed by its own drag", {{-200, 0}, {-180, 0}, {-100, 0}}, "brief down, brief 12, "},
  };
  for (const auto& [what, points, calls] : cases) EXPECT_EQ(touchAlong(points), calls) << what;
  // The pointer moves 6 pixels and the drag reports 2, so the threshold of the mouse is 4.
  EXPECT_EQ(touchAlong({{-50, 0}, {-44, 0}}, Touch::kMouse), "low down, low 2, low up, ")
      << "with a mouse, this distance is a drag";
}

TEST_F(TouchTest, AShieldBlocksOnlyNewPresses) {
  Node* screen = stage.load(kTwoOverlapping);
  const Vec2 at = surfaceSize() / 2.0f + Vec2(-50, 0);
  touch().fingerDown(at);
  stage.steps();
  // The shield has no Listener, so a press on it leaves the string empty. The press that already
  // began on "low" must still end there with a click.
  screen->find("shield")->setActive(true);
  touch().fingerUp(at);
  stage.steps();
  EXPECT_EQ(recordedCalls, "low down, low up, low click, ");
  EXPECT_EQ(touchAlong({{-50, 0}}), "");
}

TEST_F(TouchTest, ADoubleTapDoesNotReachTheWidgetBelow) {
  Node* screen = stage.load(kTwoOverlapping);
  EXPECT_EQ(touchAlong({{80, 0}}), "high down, high up, high click, ");
  EXPECT_EQ(touchAlong({{84, 0}}), "high down, high up, high click, ")
      << "the same widget must get both taps";
  // Now "low" is the top widget at x = 80. The next tap there comes too soon after those on "high"
  // and must be dropped.
  screen->find("high")->setActive(false);
  EXPECT_EQ(touchAlong({{80, 0}}), "") << "the second tap was meant for the upper widget";
  EXPECT_EQ(touchAlong({{-50, 0}}), "low down, low up, low click, ") << "a quick tap elsewhere must count";
  stage.seconds(0.3f);
  EXPECT_EQ(touchAlong({{80, 0}}), "low down, low up, low click, ");
  screen->find("high")->setActive(true);
  stage.seconds(0.3f);
  // These taps are on both sides of the edge of "high", and close enough together for a double tap.
  EXPECT_EQ(touchAlong({{56, 0}}), "high down, high up, high click, ");
  EXPECT_EQ(touchAlong({{44, 0}}), "low down, low up, low click, ")
      << "the neighbour was visible before, so its tap must count";
  touchAlong({{80, 0}});
  screen->find("high")->setActive(false);
  stage.seconds(0.3f);
  EXPECT_EQ(touchAlong({{80, 0}}), "low down, low up, low click, ")
      << "on the same screen, a quick tap on the next widget must count";
}

TEST_F(TouchTest, AnAreaDisabledDuringAPressDoesNotClick) {
  Node* screen = stage.load(kTwoOverlapping);
  Widget* area = screen->find("low")->get<Widget>();
  const Vec2 at = surfaceSize() / 2.0f + Vec2(-50, 0);
  // `onAtRelease`: the area is enabled again before the finger lifts.
  for (const bool onAtRelease : {true, false}) {
    recordedCalls.clear();
    area->touch = true;
    touch().fingerDown(at);
    stage.steps();
    area->touch = false;
    stage.steps();
    area->touch = onAtRelease;
    touch().fingerUp(at);
    stage.steps();
    EXPECT_EQ(recordedCalls, onAtRelease ? "low down, low up, low click, " : "low down, low up, ");
  }
}

TEST_F(TouchTest, EachFingerHasItsOwnPress) {
  stage.load(kTwoOverlapping);
  const Vec2 middle = surfaceSize() / 2.0f;
  const Vec2 low = middle + Vec2(-50, 0), high = middle + Vec2(80, 0);
  touch().fingerDown(low, 1);
  touch().fingerDown(high, 2);
  // It must cause no second "high down", and its release no second "high up".
  touch().fingerDown(high, 3);  // a second finger on the same widget
  stage.steps();
  touch().fingerMove(low + Vec2(30, 0), 1);
  touch().fingerMove(high + Vec2(20, 0), 2);
  stage.steps();
  touch().fingerUp(high + Vec2(20, 0), 2);
  touch().fingerUp(high, 3);
  stage.steps();
  // The last position was 30 pixels from the start. The release at 40 reports the missing 10 as a
  // drag before the "up".
  touch().fingerUp(low + Vec2(40, 0), 1);
  stage.steps();
  EXPECT_EQ(recordedCalls, "low down, high down, low 22, high 12, high up, low 10, low up, ");
}

TEST_F(TouchTest, WhileAFingerHoldsAButtonNoOtherButtonClicks) {
  stage.load(R"({ "name": "screen", "children": [
    { "name": "buy", "at": [-100, 0], "size": [80, 40], "touch": true, "components": [{ "type": "Button" }, { "type": "Listener" }] },
    { "name": "close", "at": [100, 0], "size": [80, 40], "touch": true, "components": [{ "type": "Button" }, { "type": "Listener" }] }] })");
  const Vec2 buy = Touch::pixelOf(*stage.find("buy")->get<Widget>());
  const Vec2 close = Touch::pixelOf(*stage.find("close")->get<Widget>());
  // All four events come before one step and must keep their order. "buy" was held first, so
  // "close" gets its press and release but no click.
  touch().fingerDown(buy, 1);
  touch().fingerDown(close, 2);
  touch().fingerUp(close, 2);
  touch().fingerUp(buy, 1);
  stage.steps();
  EXPECT_EQ(recordedCalls, "buy down, close down, close up, buy up, buy click, ");
}

TEST_F(TouchTest, ACancelledPressIsNoRelease) {
  stage.load(kTwoOverlapping);
  const Vec2 at = surfaceSize() / 2.0f + Vec2(-50, 0);
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"low cancelled, ", [] { touch().key("back"); }},
      {"low cancelled, ", [] { touch().cancelPresses(); }},
      // The game has missed the release, so the next press arrives first.
      {"low cancelled, low down, low up, low click, ", [&] { touch().fingerDown(at); }},
  };
  for (const auto& [calls, end] : ends) {
    touch().fingerDown(at);
    stage.steps();
    recordedCalls.clear();
    end();
    // After the first two ends, no press is left, so this lift adds no call. After the third, it
    // completes the new press with a click.
    touch().fingerUp(at);
    stage.steps();
    EXPECT_EQ(recordedCalls, calls);
  }
}

TEST_F(TouchTest, TheClippedPartOfAPanelCannotBeTouched) {
  stage.load(R"({ "name": "view", "panel": { "clip": true, "clipSize": [100, 100] }, "children": [
    { "name": "row", "size": [400, 40], "touch": true, "components": [{ "type": "Listener" }] }] })");
  // The clip reaches from -50 to 50, while the row reaches from -200 to 200.
  EXPECT_EQ(touchAlong({{40, 0}}), "row down, row up, row click, ");
  EXPECT_EQ(touchAlong({{60, 0}}), "");
}

TEST_F(TouchTest, AButtonMayDestroyItselfInItsClick) {
  stage.load(R"({ "name": "dialog", "children": [{ "name": "ok", "size": [100, 50], "button": true }] })");
  Button* ok = stage.find("ok")->get<Button>();
  int clicks = 0;
  // This handler destroys the button that both handlers belong to, while its click is still being
  // delivered. After the tap, `ok` must not be used.
  ok->onClick.connect(*ok, [&] {
    ++clicks;
    stage.find("dialog")->destroy();
  });
  ok->onClick.connect(*ok, [&] { ++clicks; });
  EXPECT_TRUE(stage.tap("ok"));
  EXPECT_EQ(clicks, 1) << "the second handler must not run for a destroyed button";
  EXPECT_EQ(stage.find("dialog"), nullptr);
}
}  // namespace
