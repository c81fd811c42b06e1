/*
 * Drives buttons, toggles, text inputs and scroll views on a stage with simulated touches, wheel
 * notches and typed text, and checks the state that results. A test loads a layout from JSON,
 * sends input through `touch()` or the helpers of the stage, and usually lets the stage step
 * before it looks at the outcome. The scroll tests look at a list after a few steps, while it
 * still moves, and again after some seconds, when it rests. The scrolled distance is the y
 * position of the `view` node, which grows as the rows move up.
 */
#include "engine/ui/Controls.h"

#include <gtest/gtest.h>

#include <chrono>

#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/Stage.h"
#include "engine/scene/Node.h"
#include "engine/ui/ScrollView.h"

namespace {
class ControlsTest : public testing::Test {
 protected:
  /// Presses the middle of a node, moves through these positions and lifts at the last. Positions are
  /// relative to the middle, in design units.
  void Slide(std::string_view path, const std::vector<Vec2>& points) {
    // Touches are in pixels and the points in design units, so each offset is divided by the units
    // per pixel.
    const Vec2 middle = Touch::pixelOf(*stage.find(path)->get<Widget>());
    const auto at = [&](Vec2 point) { return middle + point / UIRoot::unitsPerPixel(); };
    touch().fingerDown(middle);
    for (const Vec2 point : points) {
      // A step before each move lets the stage handle the previous position; without it, several
      // moves would fall into one step.
      stage.steps();
      touch().fingerMove(at(point));
    }
    stage.steps();
    // `points` must not be empty, because the finger lifts at its last entry.
    touch().fingerUp(at(points.back()));
    stage.steps();
  }
  Stage stage;
};

TEST_F(ControlsTest, AClickCountsOnlyIfItEndsOnItsButton) {
  stage.load(R"({ "name": "screen", "children": [{ "name": "wide", "size": [200, 50], "button": true },
    { "name": "neighbour", "at": [0, 60], "size": [200, 50], "button": true }] })");
  std::string clicked;
  for (const char* name : {"wide", "neighbour"})
    stage.find(name)->get<Button>()->onClick.connect(stage, [&, name] { clicked += name; });
  // Measured from its middle, `wide` reaches 100 units to each side and 25 up and down, and
  // `neighbour` covers 35 to 85 on the y axis. So {0, 60} is on the neighbour, {0, 100} is beyond
  // both, and {10, 0} is back on the button.
  const struct {
    const char* what;
    std::vector<Vec2> points;
    const char* clicked;
  } cases[] = {{"moves on the button", {{20, 5}, {70, -10}}, "wide"},
               {"leaves the button and returns", {{0, 60}, {0, 100}, {10, 0}}, "wide"},
               {"released beside the button", {{0, -60}}, ""},
               {"released on the neighbour", {{0, 60}}, ""}};
  for (const auto& [what, points, wanted] : cases) {
    clicked.clear();
    Slide("wide", points);
    EXPECT_EQ(clicked, wanted) << what;
  }
}

TEST_F(ControlsTest, OnlyOneToggleOfAGroupIsOn) {
  stage.load(R"({ "name": "tabs", "panel": true, "children": [
    { "name": "a", "size": [50, 50], "components": [{ "type": "Toggle", "group": 1, "on": true }] },
    { "name": "b", "at": [60, 0], "size": [50, 50], "components": [{ "type": "Toggle", "group": 1 }] },
    { "name": "free", "at": [120, 0], "size": [50, 50], "components": [{ "type": "Toggle" }] }] })");
  const auto on = [&] {
    std::string names;
    for (const char* name : {"a", "b", "free"})
      if (stage.find(name)->get<Toggle>()->on) names += std::string(name) + " ";
    return names;
  };
  // `free` has no group, so turning on `b` turns off `a` but leaves `free` on.
  stage.tap("free");
  stage.tap("b");
  EXPECT_EQ(on(), "b free ");
  // A second tap turns off a toggle without a group, but not the active one of a group.
  stage.tap("b");
  stage.tap("free");
  EXPECT_EQ(on(), "b ");
}

TEST_F(ControlsTest, AnInputLimitsItsLengthAndEndsWithEnter) {
  stage.load(
      R"({ "name": "field", "size": [200, 40], "components": [{ "type": "Input", "label": "text", "hint": "Name", "limit": 6 }],
    "children": [{ "name": "text", "size": [180, 20], "label": "" }] })");
  Input* field = stage.find("field")->get<Input>();
  std::string sent;
  field->onSubmit.connect(*field, [&](const std::string& text) { sent = text; });
  EXPECT_EQ(stage.text("text"), "Name");
  stage.tap("field");
  // The limit is six code points: three letters, two for the flag, and the thumb without its skin tone.
  touch().typed("Zoë🇩🇪👍🏽👍🏽");
  stage.steps();
  EXPECT_EQ(field->text(), "Zoë🇩🇪👍");
  // The first call removes the thumb, the second both code points of the flag.
  touch().key("erase");
  touch().key("erase");
  stage.steps();
  EXPECT_EQ(field->text(), "Zoë");
  touch().key("enter");
  touch().typed("late");  // after "enter", the field has no focus
  stage.steps();
  EXPECT_EQ(sent, "Zoë");
  EXPECT_EQ(field->text(), "Zoë");
}

TEST_F(ControlsTest, AHugeTextFromTheClipboardIsCutQuickly) {
  stage.load(
      R"({ "name": "field", "size": [200, 40], "components": [{ "type": "Input", "label": "text", "limit": 14 }],
    "children": [{ "name": "text", "size": [180, 20], "label": "" }] })");
  Input* field = stage.find("field")->get<Input>();
  std::string book;
  // Each round adds 4 code points, 80,000 in total. The limit of 14 leaves three whole words with
  // their spaces and two more letters.
  for (int i = 0; i < 20'000; ++i) book += "Zoë ";
  const auto before = std::chrono::steady_clock::now();
  field->typed(book);
  EXPECT_LT(std::chrono::steady_clock::now() - before, std::chrono::seconds(1));
  EXPECT_EQ(field->text(), "Zoë Zoë Zoë Zo");
}

TEST_F(ControlsTest, TheCaretMovesWithEachSpace) {
  stage.load(R"({ "name": "field", "size": [200, 40], "components": [{ "type": "Input", "label": "text" }],
    "children": [{ "name": "text", "size": [180, 20], "pivot": "Left", "label": "" }] })");
  stage.tap("field");
  float before = -1000;
  for (const char* typed : {"a", " ", " ", "b"}) {
    touch().typed(typed);
    stage.steps();
    const float at = stage.find("caret")->position().x;
    // A space at the end of a line is easily left out of the measured width, and the caret would
    // then stand still.
    EXPECT_GT(at, before + 2);
    before = at;
  }
}

TEST_F(ControlsTest, TheCaretIsVisibleOnlyWhileTyping) {
  stage.load(R"({ "name": "field", "size": [200, 40], "components": [{ "type": "Input", "label": "text" }],
    "children": [{ "name": "text", "size": [180, 20], "label": "" }] })");
  stage.tap("field");
  // The layout has no node of this name; the input adds it.
  const Label* caret = stage.find("caret")->get<Label>();
  EXPECT_TRUE(caret->active());
  for (const bool visible : {false, true}) SetItemVisible(stage.find("field"), visible);
  EXPECT_FALSE(caret->active()) << "a field that is shown again must not have the focus";
}

TEST_F(ControlsTest, ASecondFingerOnAFieldDoesNotCloseTheKeyboard) {
  stage.load(R"({ "name": "field", "size": [200, 40], "components": [{ "type": "Input", "label": "text" }],
    "children": [{ "name": "text", "size": [180, 20], "label": "" }] })");
  stage.tap("field");
  // The field is in the middle of the screen, so both fingers press it.
  for (const int finger : {1, 2}) touch().fingerDown(surfaceSize() / 2.0f, finger);
  stage.steps();
  EXPECT_TRUE(stage.find("field")->get<Input>()->focused());
}

TEST_F(ControlsTest, EraseRemovesAWholeCharacter) {
  stage.load(R"({ "name": "field", "size": [200, 40], "components": [{ "type": "Input", "label": "text" }],
    "children": [{ "name": "text", "size": [180, 20], "label": "" }] })");
  Input* field = stage.find("field")->get<Input>();
  for (const char* character : {"a", "ü", "字", "😀", "👍🏽", "👨‍👩‍👧", "🇩🇪",
                                "🏴󠁧󠁢󠁥󠁮󠁧󠁿", "❤️"}) {
    // The `x` shows that erasing takes the whole character and nothing before it. The family, for
    // example, consists of three people and two joiners, so five code points must go at once.
    field->setText("x" + std::string(character));
    field->erase();
    EXPECT_EQ(field->text(), "x") << character;
  }
}

TEST_F(ControlsTest, ABoxShowsTheLinesThatFit) {
  stage.load(
      R"({ "name": "box", "size": [200, 70], "components": [{ "type": "Input", "label": "text", "lines": 3 }],
    "children": [{ "name": "text", "size": [180, 0], "label": { "text": "", "size": 16, "overflow": "Wrap" } }] })");
  Input* box = stage.find("box")->get<Input>();
  stage.tap("box");
  touch().typed("one\ntwo\nthree\nfour");
  stage.steps();
  EXPECT_EQ(stage.text("text"), "two\nthree\nfour") << "while typing, the end must be visible";
  // Without the focus, the box shows its start again, while the stored text keeps all four lines.
  box->blur();
  EXPECT_EQ(stage.text("text"), "one\ntwo\nthree");
  EXPECT_EQ(box->text(), "one\ntwo\nthree\nfour");
}

// ---- lists

/// Eight rows, each 50 units high, in a view that is 200 units high.
constexpr std::string_view kList = R"({ "name": "list", "size": [200, 200], "children": [
  { "name": "view", "panel": { "clip": true, "clipTo": ".." }, "scroll": { "vertical": true },
    "children": [{ "name": "rows", "grid": { "cell": [0, 50], "vertical": true, "atStart": true }, "children": [
      { "name": "r0", "size": [180, 44], "button": true }, { "name": "r1", "size": [180, 44], "button": true },
      { "name": "r2", "size": [180, 44], "button": true }, { "name": "r3", "size": [180, 44], "button": true },
      { "name": "r4", "size": [180, 44], "button": true }, { "name": "r5", "size": [180, 44], "button": true },
      { "name": "r6", "size": [180, 44], "button": true }, { "name": "r7", "size": [180, 44], "button": true }] }] }] })";

class ScrollTest : public ControlsTest {
 protected:
  // Eight rows of 50 units are 400 high, and the view shows 200 of them.
  static constexpr float kEnd = 200;  // scrolled distance at the end of the list
  ScrollTest() {
    stage.load(kList);
    stage.steps(2);
    view = stage.find("view")->get<ScrollView>();
  }
  /// Returns how far the rows have moved up, in design units.
  float scrolled() { return stage.find("view")->position().y; }
  ScrollView* view = nullptr;
};

TEST_F(ScrollTest, FollowsTheFingerAndSpringsBackAtTheEnd) {
  int clicks = 0, finishedDrags = 0;
  stage.find("r2")->get<Button>()->onClick.connect(*view, [&] { ++clicks; });
  view->onDragFinished.connect(*view, [&] { ++finishedDrags; });

  stage.drag("r2", {0, 60}, 0.5f);
  const float released = scrolled();
  EXPECT_NEAR(released, 60, 6);
  stage.seconds(2);
  EXPECT_GT(scrolled(), released + 5) << "the list must keep moving after the release";
  EXPECT_LT(scrolled(), kEnd);
  EXPECT_EQ(finishedDrags, 1);
  EXPECT_EQ(clicks, 0) << "a drag must not click a row";

  // The list has less than 200 units left, so 400 units of finger movement lead past its end.
  stage.drag("r4", {0, 400}, 0.2f);
  EXPECT_GT(scrolled(), kEnd) << "the list must follow the finger beyond its end";
  stage.seconds(3);
  EXPECT_NEAR(scrolled(), kEnd, 0.5f) << "the list must spring back to its end";

  // Takes effect at once, without a step, for the position as well as the clip offset.
  view->reset();
  EXPECT_EQ(scrolled(), 0);
  EXPECT_EQ(stage.find("view")->get<Panel>()->clipOffset.y, 0);
}

TEST_F(ScrollTest, AClickOnARowMayMoveALittle) {
  int clicks = 0;
  stage.find("r2")->get<Button>()->onClick.connect(*view, [&] { ++clicks; });
  Slide("r2", {{5, 9}, {0, 11}});  // the list follows the finger only after 13 units
  Slide("r2", {{60, 0}});          // along the row
  EXPECT_EQ(scrolled(), 0);
  EXPECT_EQ(clicks, 2);
  // 16 units are more than the 13 that start a drag. Returning to the start of the press doesn't
  // turn it into a click again, so the count stays at 2.
  Slide("r2", {{0, 16}, {0, 0}});
  EXPECT_EQ(clicks, 2) << "the list has moved with the finger, so this is no click";
}

TEST_F(ScrollTest, AFingerThatStopsTheListClicksNoRow) {
  int clicks = 0;
  for (Button* row : stage.find("rows")->allBelow<Button>()) row->onClick.connect(*view, [&] { ++clicks; });
  for (const bool byWheel : {false, true}) {
    view->reset();
    clicks = 0;
    if (byWheel)
      touch().wheel(surfaceSize() / 2.0f, /*notches=*/-2);
    else
      stage.drag("r2", {0, 60}, 0.1f);
    // After three steps the list still moves, so the next tap stops it.
    stage.steps(3);
    stage.tap("r3");
    const float stopped = scrolled();
    EXPECT_EQ(clicks, 0) << (byWheel ? "by wheel" : "by drag") << ": the tap must only stop the list";
    stage.seconds(1);
    EXPECT_NEAR(scrolled(), stopped, 0.5f) << (byWheel ? "by wheel" : "by drag");
    stage.tap("r3");
    EXPECT_EQ(clicks, 1) << (byWheel ? "by wheel" : "by drag") << ": the list is at rest";
    stage.seconds(1);
  }
}

TEST_F(ScrollTest, ASecondFingerThatStopsTheListClicksNoRow) {
  int clicks = 0;
  for (Button* row : stage.find("rows")->allBelow<Button>()) row->onClick.connect(*view, [&] { ++clicks; });
  Vec2 first = Touch::pixelOf(*stage.find("r2")->get<Widget>());
  touch().fingerDown(first, 1);
  // The moves are spread over steps so that the list follows the first finger and is moving when
  // the second one comes down.
  for (int step = 0; step < 4; ++step) {
    stage.steps();
    first.y += 12;
    touch().fingerMove(first, 1);
  }
  stage.steps();
  // Looked up only now, because the rows have moved with the first finger.
  const Vec2 second = Touch::pixelOf(*stage.find("r3")->get<Widget>());
  touch().fingerDown(second, 2);
  stage.steps();
  touch().fingerUp(first, 1);
  // The second finger stays down after the first has lifted, and its own lift must not count as a
  // tap on `r3`.
  stage.steps(4);
  touch().fingerUp(second, 2);
  stage.steps(2);
  EXPECT_EQ(clicks, 0);
}

TEST_F(ScrollTest, TwoThumbsCanScrollByTurns) {
  Vec2 thumbs[] = {Touch::pixelOf(*stage.find("r1")->get<Widget>()),
                   Touch::pixelOf(*stage.find("r3")->get<Widget>())};
  // Moves one thumb by 48 pixels in four steps and returns how far the list went.
  const auto drag = [&](int thumb) {
    const float before = scrolled();
    for (int step = 0; step < 4; ++step) {
      thumbs[thumb].y += 12;
      touch().fingerMove(thumbs[thumb], thumb);
      stage.steps();
    }
    return scrolled() - before;
  };
  touch().fingerDown(thumbs[0], 0);
  EXPECT_GT(drag(0), 10);
  touch().fingerDown(thumbs[1], 1);
  stage.steps();
  EXPECT_GT(drag(0), 10) << "a thumb that only rests on the list must not stop it";
  touch().fingerUp(thumbs[0], 0);
  stage.steps();
  EXPECT_GT(drag(1), 10) << "the list must follow the second thumb after the first one has lifted";
}

TEST_F(ScrollTest, EachNotchOfAQuicklyTurnedWheelCounts) {
  const Vec2 pointer = Touch::pixelOf(*stage.find("r1")->get<Widget>());
  // The next notch comes after three steps, while the list still moves for the previous one, and
  // its distance must be added to the rest. The total of 180 units stays below the end at 200,
  // which would otherwise cut it.
  for (int notch = 0; notch < 3; ++notch) {
    touch().wheel(pointer, /*notches=*/-1);
    stage.steps(3);
  }
  stage.seconds(2);
  EXPECT_NEAR(scrolled(), 3 * 60, 0.5f) << "the list must scroll 60 units for each notch";
}

TEST_F(ScrollTest, AShortListReturnsToItsStart) {
  // Three rows of 50 units remain, 150 in a view of 200, so there is nothing to scroll and the
  // start is the only resting place.
  for (const char* name : {"r3", "r4", "r5", "r6", "r7"}) stage.find(name)->setActive(false);
  stage.drag("r1", {0, 90}, 0.2f);
  stage.seconds(3);
  EXPECT_NEAR(scrolled(), 0, 0.5f);
}

TEST_F(ScrollTest, CentresOnARowAsFarAsTheListAllows) {
  bool hasArrived = false;
  view->centerOn(*stage.find("r3"), /*instant=*/false, [&] { hasArrived = true; });
  stage.seconds(3);
  EXPECT_TRUE(hasArrived);
  EXPECT_NEAR(scrolled(), 75, 0.5f) << "the middle of r3 is 175 units below the start, that of the view 100";
  // The middle of `r7` is at 375 units, which would need a scroll of 275. The list ends at 200,
  // and with `instant` it is there without a step.
  view->centerOn(*stage.find("r7"), /*instant=*/true);
  EXPECT_NEAR(scrolled(), kEnd, 0.5f);
}
}  // namespace
