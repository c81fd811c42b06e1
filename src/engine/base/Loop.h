#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/base/Handle.h"
#include "engine/base/Ref.h"

/// All clocks of the program. They don't change during a step.
struct Clock {
  static constexpr float kStep = 1.0f / 60;  ///< seconds of game time per step, at `scale` 1

  double game = 0;       ///< seconds of game time; stops while `scale` is 0
  double real = 0;       ///< seconds of real time in which steps ran, also while `scale` is 0
  float dt = kStep;      ///< seconds of game time in this step; 0 while `scale` is 0
  float realDt = kStep;  ///< seconds of real time in this step
  float scale = 1;       ///< speed of the game time; 0: the game is paused
  int64_t wallMs = 0;    ///< Unix time in ms; App.cpp adds the time in which no steps ran
  int64_t step = 0;      ///< steps since the start
  int64_t frame = 0;     ///< frames with steps since the start; a slow frame has several steps
};

/// What a routine waits for before it is called again.
struct Wait {
  enum class Kind { NextStep, Game, Real, Until, Done } kind = Kind::NextStep;
  double seconds = 0;
  std::function<bool()> condition;

  static Wait nextStep() { return {}; }
  static Wait forSeconds(double s, bool realTime = false) {
    return {realTime ? Kind::Real : Kind::Game, s, {}};
  }
  static Wait until(std::function<bool()> condition) { return {Kind::Until, 0, std::move(condition)}; }
  static Wait done() { return {Kind::Done, 0, {}}; }
};

/// Runs the game step by step. A step calls, in this order: posted calls, input, game manager, timers,
/// updates, tweens, routines, late updates, step end. An exception ends only the callback that threw it. Only
/// `post` may be called from other threads.
class Loop {
 public:
  enum class Phase { Input, GameManager, Timers, Update, Tweens, Routines, LateUpdate, StepEnd, Count };

  Clock clock;
  Loop() { reset(); }

  /// Calls `hook` in this phase of every step. Hooks run in the order in which they were added.
  Handle on(Phase phase, const Alive& owner, std::function<void()> hook);
  /// Runs `call` at the start of the next step. May be called from any thread.
  void post(std::function<void()> call);
  /// Runs `call` once, after the late updates of this step and before drawing.
  void atStepEnd(const Alive& owner, std::function<void()> call);
  /// Calls `routine` now, and again after each wait that it returns, until it returns `Wait::done()`. The
  /// routine also runs while the node of its owner is inactive.
  Handle start(const Alive& owner, std::function<Wait()> routine);

  /// Runs one step, in which `realDt` seconds of real time pass.
  void step(float realDt = Clock::kStep);
  /// Runs the steps that are due after `realSeconds` more of real time: none when it is too early, at most
  /// four after a slow frame. Each step gets an equal share of the real time as its `realDt`. Returns the
  /// number of steps.
  int advance(double realSeconds);
  double secondsUntilStep() const { return Clock::kStep - unsteppedTime_; }

  /// Removes all callbacks and resets the clocks; for tests.
  void reset();

 private:
  struct Hook {
    std::shared_ptr<bool> isRunning, isOwnerAlive;
    std::function<void()> call;
  };
  struct Routine {
    std::shared_ptr<bool> isRunning, isOwnerAlive;
    std::function<Wait()> call;
    Wait wait;
    double dueTime = 0;    // seconds, game time or real time
    int64_t lastStep = 0;  // step of the last call; a routine is called at most once per step
  };
  void run(Phase phase);
  void runRoutines();
  void callRoutine(Routine& routine);

  std::vector<std::shared_ptr<Hook>> hooks_[int(Phase::Count)];
  std::vector<std::shared_ptr<Hook>> stepEndCalls_;
  std::vector<std::shared_ptr<Routine>> routines_;
  std::mutex postedLock_;
  std::vector<std::function<void()>> posted_;
  double unsteppedTime_ = 0;       // seconds for which no step has run yet
  double unreportedRealTime_ = 0;  // seconds that no step has received as `realDt` yet
};

/// The program's one loop.
Loop& loop();
inline const Clock& clockNow() { return loop().clock; }
