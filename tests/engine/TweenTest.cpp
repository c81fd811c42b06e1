/*
 * Runs tweens, sequences and delayed calls on the shared loop and checks values, callbacks and
 * their order at chosen moments. The fixture counts steps from its construction, 60 to a second,
 * so a test begins at 0 although the loop's clock runs on. A test starts its tweens, steps to a
 * moment with stepUntil and compares, so its moments must not decrease.
 */
#include "engine/tween/Tween.h"

#include <gmock/gmock.h>

#include "engine/base/Loop.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"

using testing::ElementsAre;

namespace {
class Tweens : public testing::Test {
 protected:
  Tweens() : startStep_(clockNow().step) {}
  ~Tweens() override {
    // Tweens that still run may refer to local variables of the test, which are gone by now. They
    // must end before another test steps the loop.
    clearTweens();
    scenes().clear();
  }
  /// Steps the loop until this many seconds have passed since the beginning of the test.
  void stepUntil(double seconds) {
    while (clockNow().step - startStep_ < std::llround(seconds * 60)) loop().step();
  }
  int64_t stepCount() const { return clockNow().step - startStep_; }
  int64_t startStep_;
};

/// Opens and closes like the game's dialogs. It fades in for 0.5 s, and grows to the scale 1.1 in the first
/// 0.2 s. After the 0.5 s, it returns to the scale 1 within 0.2 s.
struct Dialog {
  Node& node = Node::create("dialog");
  float alpha = 1;
  int shownCount = 0, hiddenCount = 0;
  // The callbacks of both sequences hold `this`, so a dialog must not be copied or moved once it
  // has been shown.
  Sequence opening, closing;

  // Each call gives the same node and key, so the fades of `opening` and `closing` are known to
  // move the same value.
  Property fade() {
    static const char key = 0;  // its address identifies the property
    return {&node, &key, /*axes=*/1, [this] { return TweenValue(alpha); },
            [this](const TweenValue& v) { alpha = std::get<float>(v); }};
  }
  void show() {
    // The start values below are set only the first time. A restart must bring back the scale 0.5
    // and the alpha 0 by itself.
    if (opening) return opening.restart();
    node.setScale(0.5f);
    alpha = 0;
    opening = sequence(node)
                  .append(tween(node, fade(), 1.0f, 0.5f))
                  .join(tween(node, uniformScale(node), 1.1f, 0.2f))
                  .append(tween(node, uniformScale(node), 1.0f, 0.2f))
                  .then([this] { ++shownCount; });
  }
  void hide() {
    if (closing) return closing.restart();
    closing = sequence(node)
                  .append(tween(node, uniformScale(node), 1.1f, 0.2f))
                  .append(tween(node, uniformScale(node), 0.4f, 0.5f))
                  .join(tween(node, fade(), 0.0f, 0.4f))
                  .then([this] { ++hiddenCount; });
  }
};
}  // namespace

TEST_F(Tweens, ASequenceThatIsRestartedRunsInTheSameWay) {
  Dialog dialog;
  for (double start : {0.0, 1.0}) {
    stepUntil(start);
    dialog.show();
    // With Ease::QuadOut, the default, three quarters of a change happen in the first half of the time.
    const struct {
      // At 0.1 s, the growth is half over: 0.5 + 0.75 × 0.6 = 0.95. The fade has used a fifth of
      // its time: 1 − 0.8² = 0.36.
      double time;
      float scale, alpha;
    } moments[] = {{0, 0.5f, 0},   {0.1, 0.95f, 0.36f}, {0.2, 1.1f, 0.64f},
                   {0.5, 1.1f, 1}, {0.6, 1.025f, 1},    {0.7, 1, 1}};
    for (const auto& m : moments) {
      stepUntil(start + m.time);
      EXPECT_NEAR(dialog.node.scale().x, m.scale, 1e-4) << start << " + " << m.time;
      EXPECT_NEAR(dialog.alpha, m.alpha, 1e-4) << start << " + " << m.time;
    }
    EXPECT_EQ(dialog.shownCount, start == 0 ? 1 : 2);
  }
}

TEST_F(Tweens, ADialogClosedWhileItOpensFinishesClosing) {
  Dialog dialog;
  dialog.show();
  stepUntil(0.3);
  dialog.hide();
  // At 0.5 s, the opening begins its return to 1 and the closing begins to shrink to 0.4. The
  // closing must win: at 0.7 s, its scale is 1.1 − 0.7 × 0.64 = 0.652.
  stepUntil(0.7);
  EXPECT_EQ(dialog.shownCount, 1) << "the opening sequence must still call back";
  EXPECT_LT(dialog.node.scale().x, 0.9f);
  stepUntil(1);
  EXPECT_EQ(dialog.hiddenCount, 1);
  EXPECT_NEAR(dialog.node.scale().x, 0.4f, 1e-5);
  EXPECT_NEAR(dialog.alpha, 0, 1e-5);
}

TEST_F(Tweens, ANewerTweenTakesOverTheAxesThatItMoves) {
  Node& node = Node::create("node");
  int ended = 0;
  tween(node, localPosition(node), Vec3(60, 60, 60), 1).ease(Ease::Linear).then([&] { ++ended; });
  stepUntil(0.5);
  tween(node, localX(node), 0.0f, 0.1f);
  stepUntil(1);
  EXPECT_EQ(node.position(), Vec3(0, 60, 60));
  EXPECT_EQ(ended, 1);

  // A tween that has lost its only axis ends without a callback. A delayed tween takes its axis only at its
  // start.
  tween(node, localX(node), 100.0f, 1).then([&] { ++ended; });
  tween(node, localX(node), -7.0f, 0).delay(0.8f).then([&] { ++ended; });
  stepUntil(1.2);
  // This takes x from the tween to 100, which therefore never counts in `ended`. The total of 2
  // comes from the first tween and the delayed one, which starts at 1.8 s.
  tween(node, localX(node), 5.0f, 0.2f);
  stepUntil(1.5);
  EXPECT_EQ(node.position().x, 5);
  stepUntil(3);
  EXPECT_EQ(node.position().x, -7);
  EXPECT_EQ(ended, 2);
}

TEST_F(Tweens, LoopsRestartAndCompleteOnce) {
  Node& node = Node::create("node");
  int tweenEnds = 0, sequenceEnds = 0;
  tween(node, localX(node), 10.0f, 0.5f).ease(Ease::Linear).loops(4).then([&] { ++tweenEnds; });
  sequence(node)
      .append(tween(node, localY(node), 10.0f, 0.25f).ease(Ease::Linear))
      .wait(0.25f)
      .loops(4)
      .then([&] { ++sequenceEnds; });
  // The fourth loop began at 1.5 s. The tween is halfway from 0 to 10 again, and the sequence has
  // moved for 0.25 s and now waits.
  stepUntil(1.75);  // both are in the middle of their last loop
  EXPECT_NEAR(node.position().x, 5, 1e-3);
  EXPECT_NEAR(node.position().y, 10, 1e-3);
  stepUntil(1.9);
  EXPECT_EQ(tweenEnds + sequenceEnds, 0);
  stepUntil(5);
  EXPECT_EQ(tweenEnds, 1);
  EXPECT_EQ(sequenceEnds, 1);
  EXPECT_EQ(node.position(), Vec3(10, 10, 0));
}

TEST_F(Tweens, DurationsAddUpAndCallbacksFollowTheOrderOfStarts) {
  Alive owner;
  std::vector<std::string> ends;
  std::vector<int64_t> steps;
  const auto end = [&](const char* name) {
    return [&, name] {
      ends.emplace_back(name);
      steps.push_back(stepCount());
    };
  };
  // No pause ends exactly with a step. The next pause must use the rest of the step.
  Sequence pauses = sequence(owner);
  // A pause lasts 6.06 steps. If each one began at a full step, it would take 7, and the ten would
  // end in step 70 instead of 61.
  for (int i = 0; i < 10; ++i) pauses.wait(0.101f).call([] {});
  pauses.then(end("pauses"));
  after(owner, 1.01f, end("after"));
  tween(owner, /*from=*/0, /*to=*/1, /*seconds=*/0, [](float) {}).delay(0.5f).then(end("no length"));
  Tween restarted = after(owner, 0.4f, end("restarted"));
  stepUntil(0.1);
  // The 0.4 s count again from step 6, so the end moves from step 24 to step 30. There it comes
  // after "no length", which was started earlier.
  restarted.restart();
  stepUntil(2);
  EXPECT_THAT(ends, ElementsAre("no length", "restarted", "pauses", "after"));
  // 0.5 s have passed in step 30, and 1.01 s in step 61.
  EXPECT_THAT(steps, ElementsAre(30, 30, 61, 61));
}

TEST_F(Tweens, CallbacksMayEndTweensNodesAndThemselves) {
  Node& node = Node::create("node");
  Node& target = Node::create("target");
  int count = 0;
  Tween restarting;
  // The callback refers to the variable, which holds this tween only after the assignment.
  restarting = after(node, 0.1f, [&] {
    if (++count < 3) restarting.restart();
  });
  stepUntil(1);
  EXPECT_EQ(count, 3);

  bool hasKilledTweenCompleted = false;
  Tween killed = tween(node, 0, 1, 0.2f, [&](float v) {
                   if (v > 0.5f) killed.kill();
                 }).then([&] { hasKilledTweenCompleted = true; });
  // The target of the first tween is destroyed halfway: the sequence continues.
  bool isSequenceOver = false;
  // Losing the target must not shorten the sequence. Its first tween still fills the time from 1 s
  // to 1.2 s, so the second ends at 1.4 s, which is step 84. The check before it is in step 83.
  after(node, 0.1f, [&] { target.destroy(); });
  sequence(node)
      .append(tween(node, localX(target), 10.0f, 0.2f))
      .append(tween(node, localX(node), 10.0f, 0.2f))
      .then([&] { isSequenceOver = true; });
  stepUntil(1.39);
  EXPECT_FALSE(isSequenceOver);
  stepUntil(1.4);
  EXPECT_TRUE(isSequenceOver);
  EXPECT_FALSE(hasKilledTweenCompleted);
  EXPECT_EQ(node.position().x, 10);

  // A tween whose owner is destroyed doesn't call back, not even in a sequence.
  bool calledBack = false;
  Node& second = Node::create("second");
  sequence(node)
      .append(after(second, 0.1f, [&] { calledBack = true; }))
      .call([&] { node.destroy(); })
      .call([&] { calledBack = true; })
      .then([&] { calledBack = true; });
  // Without its owner, the first entry passes in silence. The sequence then destroys its own
  // owner, and nothing after that call may run.
  second.destroy();
  stepUntil(2);
  EXPECT_FALSE(calledBack);
}

TEST_F(Tweens, StartValuesAreSetImmediately) {
  Node& node = Node::create("node");
  tween(node, localY(node), 0.0f, 0.5f).from(500).delay(1);
  EXPECT_EQ(node.position().y, 500);
  // Only the first tween may set its start value now. If the second did so too, the scale would be
  // 1.2.
  Sequence pop = sequence(node)
                     .append(tween(node, uniformScale(node), 1.2f, 0.2f).from(0.5f))
                     .append(tween(node, uniformScale(node), 1.0f, 0.2f).from(1.2f));
  EXPECT_EQ(node.scale().x, 0.5f);
  stepUntil(1);
  pop.restart();
  EXPECT_EQ(node.scale().x, 0.5f);
}

TEST_F(Tweens, CountsEndAtTheExactTarget) {
  Alive owner;
  std::vector<int64_t> shown;
  // A float of this size can hold only multiples of 536,870,912, so a count through float would
  // miss the target.
  tweenCount(owner, 9'000'000'000'000'001, 9'000'000'000'000'012, 0.1f,
             [&](int64_t n) { shown.push_back(n); });
  stepUntil(0.2);
  EXPECT_TRUE(std::is_sorted(shown.begin(), shown.end()));
  EXPECT_EQ(shown.back(), 9'000'000'000'000'012);
}

TEST_F(Tweens, APausedGameStopsAllTweensExceptThoseInRealTime) {
  Alive owner;
  int gameTimeCalls = 0, realTimeCalls = 0;
  after(owner, 0, [&] { ++gameTimeCalls; });
  const auto countRealTimeCall = [&] { ++realTimeCalls; };
  after(owner, 0.1f, countRealTimeCall, /*realTime=*/true);
  // The clock still counts steps while its scale is 0. stepUntil relies on this, as it would never
  // return otherwise.
  loop().clock.scale = 0;
  stepUntil(0.5);
  loop().clock.scale = 1;
  EXPECT_EQ(gameTimeCalls, 0);
  EXPECT_EQ(realTimeCalls, 1);
  stepUntil(0.6);
  EXPECT_EQ(gameTimeCalls, 1);
}

TEST_F(Tweens, EasesKeepTheirShape) {
  const struct {
    Ease ease;
    float quarter, half;  // progress after a quarter and half of the time
  } cases[] = {{Ease::Linear, 0.25f, 0.5f},
               {Ease::SineIn, 0.0761f, 0.2929f},
               {Ease::SineOut, 0.3827f, 0.7071f},
               {Ease::QuadIn, 0.0625f, 0.25f},
               {Ease::QuadOut, 0.4375f, 0.75f},
               {Ease::CubicOut, 0.5781f, 0.875f},
               {Ease::CircOut, 0.6614f, 0.8660f},
               {Ease::ExpoIn, 0.0055f, 0.0313f},
               {Ease::BackIn, -0.0641f, -0.0877f},
               {Ease::BackOut, 0.8174f, 1.0877f},
               {Ease::Flash, 1, 0}};
  for (const auto& c : cases) {
    const auto name = EnumNames(c.ease)[size_t(c.ease)];
    EXPECT_NEAR(applyEase(c.ease, 0.25f), c.quarter, 1e-4) << name;
    EXPECT_NEAR(applyEase(c.ease, 0.5f), c.half, 1e-4) << name;
    EXPECT_NEAR(applyEase(c.ease, 1), c.ease == Ease::Flash ? 0 : 1, 1e-4) << name;
  }
  Node& node = Node::create("node");
  tween(node, localX(node), 100.0f, 1).ease(Ease::BackOut);
  stepUntil(0.5);
  EXPECT_NEAR(node.position().x, 108.77f, 0.01f) << "the tween must go beyond its end value";
}
