/*
 * Checks timers and delayed events on a simulated clock instead of waiting. The callbacks add
 * letters to `fired`, which shows what ran and in which order. Timers started with `Timer::Start`
 * live in the shared `TimerScheduler` and fire during `loop().step()`, so the fixture clears the
 * scheduler and resets the loop before each test. `SimpleTimer` and `DelayEventManager` objects
 * belong to one test, which sets `realDt` and calls their `Update` itself.
 */
#include <gtest/gtest.h>

#include <thread>

#include "core/time/DelayEventManager.h"
#include "core/time/SimpleTimer.h"
#include "core/time/TimerScheduler.h"

namespace {
struct Owner : Alive {};

struct TimerTest : testing::Test {
  TimerTest() {
    loop().reset();
    TimerScheduler::Instance().ClearAll();
  }
  void passSeconds(double length) {
    // The margin of 1 ms keeps rounding errors in the sum from adding a step.
    for (double passed = 0; passed < length - 1e-3; passed += Clock::kStep) loop().step();
  }
  /// Returns a callback that adds the letter to `fired`.
  auto record(char letter) {
    return [this, letter] { fired += letter; };
  }
  Owner owner;
  std::string fired;
};

/// `PriorityQueue` decides this order. It must not change, because the callbacks may depend on it.
TEST_F(TimerTest, TimersWithTheSameDueTimeFireInAFixedOrder) {
  for (char letter : {'A', 'B', 'C'}) Timer::Start(owner, 0.5f, record(letter));
  passSeconds(0.4);
  EXPECT_EQ(fired, "");
  passSeconds(0.2);
  EXPECT_EQ(fired, "CAB");
}

TEST_F(TimerTest, ATimerWithoutDelayThatACallbackStartsFiresInTheSameStep) {
  Timer::Start(owner, 0, [&] {
    fired += 'a';
    Timer::Start(owner, 0, record('b'));
  });
  // Even without a delay, `Start` doesn't call the callback itself; the first step does.
  EXPECT_EQ(fired, "");
  loop().step();
  EXPECT_EQ(fired, "ab");
}

TEST_F(TimerTest, DuringItsCallbackALoopingTimerIsActiveAndAOneShotIsNot) {
  // Both handles are declared before the timers start, because the callbacks capture them by
  // reference to ask about their own timer.
  Timer looping, once;
  int calls = 0;
  looping = Timer::Start(
      owner, 0.1f,
      [&] {
        fired += looping.IsActive() ? 'L' : 'x';
        // One second has room for about ten calls, so exactly two `L` show that a timer can stop
        // itself from its callback.
        if (++calls == 2) looping.Stop();
      },
      /*loop=*/true);
  once = Timer::Start(owner, 0.1f, [&] { fired += once.IsActive() ? 'x' : 'o'; });
  const Timer copy = looping;
  passSeconds(1);
  EXPECT_EQ(std::count(fired.begin(), fired.end(), 'o'), 1);
  EXPECT_EQ(std::count(fired.begin(), fired.end(), 'L'), 2);
  EXPECT_EQ(looping.Id, 0);
  EXPECT_NE(copy.Id, 0) << "only the stopped handle is emptied";
  // The copy keeps its id, so `IsActive` can't depend on the id alone.
  EXPECT_FALSE(copy.IsActive());
}

TEST_F(TimerTest, ALoopWithoutDelayFiresOncePerStep) {
  Timer::Start(owner, 0, record('.'), /*loop=*/true);
  for (int i = 0; i < 5; ++i) loop().step();
  EXPECT_EQ(fired, ".....");
}

TEST_F(TimerTest, NothingFiresForADestroyedOwnerOrAfterClearAll) {
  const Timer before = Timer::Start(owner, 0.1f, record('x'));
  TimerScheduler::Instance().ClearAll();
  auto scene = std::make_unique<Owner>();
  Timer::Start(*scene, 0.1f, record('x'), /*loop=*/true);
  scene.reset();
  const Timer after = Timer::Start(owner, 0.1f, record('y'));
  EXPECT_GT(after.Id, before.Id) << "a handle from before ClearAll must not stop a new timer";
  passSeconds(0.5);
  EXPECT_EQ(fired, "y");
}

TEST_F(TimerTest, TimersStopWhileTheGameIsPaused) {
  Timer::Start(owner, 0.1f, record('t'));
  // `passSeconds` counts steps and not game time, so it ends even while the game's time stands
  // still.
  loop().clock.scale = 0;
  passSeconds(1);
  EXPECT_EQ(fired, "");
  loop().clock.scale = 1;
  passSeconds(0.2);
  EXPECT_EQ(fired, "t");
}

/// Returns a character for each tick of `dt` seconds: "!" if a timer with an interval of 1 s fires, "2" if it
/// fires more than once, "." otherwise.
std::string ticks(float dt, int count, bool immediately = false) {
  SimpleTimer timer(/*interval=*/1, /*ignoreTimeScale=*/true);
  std::string fired;
  // Marks the current tick: the first call turns "." into "!", a second one in the same tick turns
  // "!" into "2".
  timer.Delegate_OnTime = [&] { fired.back() = fired.back() == '.' ? '!' : '2'; };
  timer.Restart(immediately);
  for (int i = 0; i < count; ++i) {
    // The character must be there before `Update`, because the callback changes the last one.
    fired += '.';
    loop().clock.realDt = dt;
    timer.Update();
  }
  return fired;
}

TEST_F(TimerTest, SimpleTimerFiresAfterItsIntervalAndKeepsTheRemainder) {
  // The sums are 0.375, 0.75, 1.125: the timer fires and keeps 0.125. Then 0.5, 0.875, 1.25: it
  // fires again.
  EXPECT_EQ(ticks(0.375f, 6), "..!..!");
  EXPECT_EQ(ticks(0.5f, 6), "..!.!.") << "a time equal to the interval is not enough";
  EXPECT_EQ(ticks(3, 4), "!!!!") << "a long tick must fire the timer only once";
  EXPECT_EQ(ticks(0.5f, 5, /*immediately=*/true), "!..!.")
      << "the timer must fire at once, then count from 0";
}

TEST_F(TimerTest, SimpleTimerPausesAndResumes) {
  SimpleTimer timer(/*interval=*/1, /*ignoreTimeScale=*/true);
  timer.OnTime.AddListener(owner, record('t'));
  loop().clock.realDt = 2;
  timer.Update();  // not started yet: must not fire
  loop().clock.realDt = 0.6f;
  timer.Restart();
  timer.Update();
  timer.Pause();
  timer.Update();
  timer.Resume();
  EXPECT_EQ(fired, "");
  // 0.6 s from before the pause and 0.6 s now make 1.2 s. If the update before `Restart` or the
  // one during the pause counted, the timer would have fired too early.
  timer.Update();
  EXPECT_EQ(fired, "t");
}

TEST_F(TimerTest, ADelayedEventRunsOneUpdateAfterItsDelay) {
  DelayEventManager events;
  int update = 0, ranIn = 0;
  loop().clock.realDt = 0.5f;  // four updates take the delay of 2 s
  events.AddDelayEvent(
      owner, [&] { ranIn = update; }, /*delayTime=*/2);
  while (update < 8) {
    ++update;
    events.Update();
  }
  // After four updates 4 * 0.5 = 2 s have passed; the event runs in the update after that.
  EXPECT_EQ(ranIn, 5);
}

TEST_F(TimerTest, DelayedEventsFromOtherThreadsAndCallbacksRunInTheSameUpdate) {
  DelayEventManager events;
  auto destroyedOwner = std::make_unique<Owner>();
  // The thread is joined before `Update`, so the order of the events is fixed. The first owner is
  // destroyed while its event waits, so `x` must not appear. `c` is added while `a` runs and comes
  // after `b`.
  std::thread([&] {
    events.AddDelayEvent(*destroyedOwner, record('x'), 0);
    events.AddDelayEvent(
        owner,
        [&] {
          fired += 'a';
          events.AddDelayEvent(owner, record('c'), 0);
        },
        0);
    events.AddDelayEvent(owner, record('b'), 0);
  }).join();
  destroyedOwner.reset();
  events.Update();
  EXPECT_EQ(fired, "abc");
}
}  // namespace
