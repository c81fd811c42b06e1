/*
 * Checks the order of the phases in a loop step, the conversion of frame durations into fixed
 * steps, the clocks, and how routines and signal listeners end. Callbacks write to the shared
 * `notes`, which a test must clear before it uses them, and an `Alive` owner limits how long a
 * callback lives. The clock tests drive a `Loop` of their own, so their results don't depend on
 * the machine's speed.
 */
#include "engine/base/Loop.h"

#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/base/Signal.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/tween/Tween.h"

using testing::ElementsAre;

namespace {
std::vector<std::string> notes;
void note(const char* text) { notes.emplace_back(text); }
[[noreturn]] void noteAndFail(const char* text) {
  note(text);
  throw std::runtime_error("on purpose");
}

struct Actor : Component {
  void Update(float) override { noteAndFail("update"); }
  void LateUpdate(float) override { noteAndFail("late update"); }
};
}  // namespace

// The callbacks throw right after their note, so a complete list shows that a failure in one phase
// doesn't stop the later ones. The order must come from the phases, not from the registration:
// "posted" is registered last and runs first.
TEST(Loop, AStepRunsAllPhasesInOrderDespiteExceptions) {
  notes.clear();
  size_t loggedCount = 0;
  setLogSink([&](LogLevel, std::string_view, std::string_view) { ++loggedCount; });
  Alive owner;
  Node& node = Node::create("actor");
  node.add<Actor>();
  loop().atStepEnd(owner, [] { noteAndFail("step end"); });
  loop().start(owner, [first = true]() mutable {
    if (std::exchange(first, false)) return Wait::nextStep();  // `start` makes this call before the step
    noteAndFail("routine");
  });
  after(owner, 0, [] { noteAndFail("tween"); });
  loop().on(Loop::Phase::Timers, owner, [] { noteAndFail("timers"); });
  loop().on(Loop::Phase::GameManager, owner, [] { noteAndFail("game manager"); });
  loop().on(Loop::Phase::Input, owner, [] { noteAndFail("input"); });
  loop().post([] { noteAndFail("posted"); });

  loop().step();
  // The sink refers to the local `loggedCount`, and the node would go on throwing in later steps
  // of the shared loop.
  setLogSink({});
  node.destroy();
  EXPECT_THAT(notes, ElementsAre("posted", "input", "game manager", "timers", "update", "tween", "routine",
                                 "late update", "step end"));
  EXPECT_EQ(loggedCount, notes.size()) << "each exception must be logged";
}

TEST(Loop, TheClocksStayCorrectAfterSlowFramesAndPauses) {
  // The frame of 10 s gives 4 steps and the 1/60 s after it one more, hence 5. At half speed, 2
  // steps advance the game time by 2 * 0.5 = 1 step.
  const struct Case {
    const char* what;
    float scale;                 // of the game time
    std::vector<double> frames;  // duration of each frame, in seconds
    int steps;
    double gameSteps;  // game time at the end, in steps
  } cases[] = {{"normal", 1, {1 / 60.0, 1 / 60.0}, 2, 2},
               {"fast display", 1, {1 / 120.0, 1 / 120.0, 1 / 120.0, 1 / 120.0}, 2, 2},
               {"slow frame", 1, {3 / 60.0}, 3, 3},
               {"very long frame, which has only four steps", 1, {10, 1 / 60.0}, 5, 5},
               {"game paused", 0, {2 / 60.0}, 2, 0},
               {"half speed", 0.5f, {2 / 60.0}, 2, 1}};
  for (const auto& c : cases) {
    Loop loop;
    loop.clock.scale = c.scale;
    loop.clock.wallMs = 1'000'000;
    Alive owner;
    double sumOfRealDt = 0, real = 0;
    // Even if a frame of 10 s is cut to four steps, their `realDt` must add up to the full time.
    loop.on(Loop::Phase::Update, owner, [&] { sumOfRealDt += loop.clock.realDt; });
    int steps = 0, framesWithSteps = 0;
    for (double frame : c.frames) {
      const int newSteps = loop.advance(frame);
      steps += newSteps;
      framesWithSteps += newSteps > 0;
      real += frame;
    }
    EXPECT_EQ(steps, c.steps) << c.what;
    EXPECT_EQ(loop.clock.frame, framesWithSteps) << c.what;
    EXPECT_NEAR(loop.clock.game * 60, c.gameSteps, 1e-3) << c.what;
    EXPECT_NEAR(sumOfRealDt, real, 1e-5) << c.what;
    EXPECT_NEAR(loop.clock.real, real, 1e-5) << c.what;
    EXPECT_NEAR(double(loop.clock.wallMs), 1e6 + real * 1000, 1) << c.what;
  }
}

TEST(Loop, TheNextStepIsDueAfterSecondsUntilStep) {
  Loop loop;
  for (const double frame : {0.007, 0.02, 0.009, 10.0, 0.001}) {
    loop.advance(frame);
    // Stops half a millisecond short. The wait is then asked for again, because this call has used
    // up most of it.
    EXPECT_EQ(loop.advance(loop.secondsUntilStep() - 0.0005), 0)
        << "the step came too early, after a frame of " << frame;
    EXPECT_EQ(loop.advance(loop.secondsUntilStep()), 1)
        << "the step came too late, after a frame of " << frame;
  }
}

TEST(Loop, TheWallClockKeepsTimeThatPassesBetweenSteps) {
  Loop loop;
  loop.clock.wallMs = 1'000'000;
  loop.step();
  loop.clock.wallMs += 20'000;  // as after 20 s in the background
  loop.step();
  EXPECT_NEAR(double(loop.clock.wallMs), 1'020'000 + 2 * 1000 / 60.0, 1);
  EXPECT_NEAR(loop.clock.real, 2 / 60.0, 1e-6);
}

TEST(Loop, RoutinesContinueInLaterStepsAndEndWithTheirOwner) {
  Loop loop;
  auto owner = std::make_unique<Alive>();
  std::vector<int64_t> stepsWithCall;
  bool isConditionTrue = false;
  loop.on(Loop::Phase::Update, *owner, [&, first = true]() mutable {
    if (std::exchange(first, false))
      loop.start(*owner, [&, callCount = 0]() mutable {
        // `start` makes the first call at once, within step 1. `nextStep` leads to step 2, and
        // waiting three steps leads to 2 + 3 = 5. The condition then holds the routine back for
        // the rest of the ten steps.
        stepsWithCall.push_back(loop.clock.step);
        return ++callCount == 1 ? Wait::nextStep()
               : callCount == 2 ? Wait::forSeconds(3 * Clock::kStep)
                                : Wait::until([&] { return isConditionTrue; });
      });
  });
  for (int i = 0; i < 10; ++i) loop.step();
  EXPECT_THAT(stepsWithCall, ElementsAre(1, 2, 5));
  owner.reset();
  isConditionTrue = true;
  loop.step();
  EXPECT_EQ(stepsWithCall.size(), 3u) << "the routine must end with its owner";
}

TEST(Signal, ListenersCanBeRemovedDuringACall) {
  notes.clear();
  auto signal = std::make_unique<Signal<int>>();
  auto owner = std::make_unique<Alive>();
  Alive other;
  Handle secondListener;
  // A listener removed before its turn must be skipped, and one added during the call must wait
  // for the next call.
  signal->connect(other, [&](int) {
    note("first");
    secondListener.stop();
    signal->connect(other, [](int) { note("new one"); });
  });
  secondListener = signal->connect(other, [](int) { note("second"); });
  signal->connect(other, [&](int) {
    note("third");
    owner.reset();
  });
  signal->connect(*owner, [](int) { note("fourth, whose owner is destroyed"); });
  // Destroys the signal in the middle of its own call. The sixth listener must still run and get
  // the right value.
  signal->connect(other, [&](int) {
    note("fifth");
    signal.reset();
  });
  signal->connect(other, [](int value) { note(value == 7 ? "sixth" : "sixth with a wrong value"); });
  (*signal)(7);
  EXPECT_THAT(notes, ElementsAre("first", "third", "fifth", "sixth"));
}
