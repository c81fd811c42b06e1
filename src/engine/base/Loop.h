#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/base/Handle.h"
#include "engine/base/Ref.h"

/// All clocks of the program. They stand still within a step.
struct Clock {
  static constexpr float kStep = 1.0f / 60;

  double game = 0;       ///< seconds of game time: stands still while `scale` is 0
  double real = 0;       ///< seconds since the start, whatever the game does
  float dt = kStep;      ///< game time of this step; 0 while paused
  float realDt = kStep;  ///< real time since the previous step
  float scale = 1;
  int64_t wallMs = 0;  ///< Unix milliseconds. Who knows of time that nobody stepped adds it here
  int64_t step = 0;    ///< steps since the start
  int64_t frame = 0;   ///< pictures since the start: a slow one has several steps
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

/// Runs the steps. One step is: posted calls, input, game manager, timers, updates, tweens, routines, late
/// updates, step end. Each callback is guarded on its own. Everything but `post` is for the main thread.
class Loop {
 public:
  enum class Phase { Input, GameManager, Timers, Update, Tweens, Routines, LateUpdate, StepEnd, Count };

  Clock clock;
  Loop() { reset(); }

  /// Runs `hook` in that phase of every step, in order of registration.
  Handle on(Phase phase, const Alive& owner, std::function<void()> hook);
  /// From any thread: runs at the start of the next step.
  void post(std::function<void()> call);
  /// Once, after the late updates of this step and before drawing.
  void atStepEnd(const Alive& owner, std::function<void()> call);
  /// Calls `routine` now, then again after each wait it asks for, until it is done. Goes on for inactive
  /// nodes.
  Handle start(const Alive& owner, std::function<Wait()> routine);

  /// One step: `realDt` is the real time since the previous one.
  void step(float realDt = Clock::kStep);
  /// Runs the steps that `realSeconds` of real time ask for: none when early, four at most after a slow
  /// frame. The real delta is shared out among them, so its sum stays true. Returns the number of steps.
  int advance(double realSeconds);
  double untilStep() const { return Clock::kStep - owed_; }  ///< seconds until `advance` has one to run

  /// Forgets everything; for tests and the end of the program.
  void reset();

 private:
  struct Hook {
    std::shared_ptr<bool> on, owner;
    std::function<void()> call;
  };
  struct Routine {
    std::shared_ptr<bool> on, owner;
    std::function<Wait()> call;
    Wait wait;
    double due = 0;
    int64_t step = 0;  // of the last call: the next one comes in a later step at the earliest
  };
  void run(Phase phase);
  void runRoutines();
  void resume(Routine& routine);

  std::vector<std::shared_ptr<Hook>> hooks_[int(Phase::Count)];
  std::vector<std::shared_ptr<Hook>> stepEnd_;
  std::vector<std::shared_ptr<Routine>> routines_;
  std::mutex postedLock_;
  std::vector<std::function<void()>> posted_;
  double owed_ = 0;      // real time not yet stepped
  double realOwed_ = 0;  // real time not yet told through realDt
  int64_t wallStart_ = 0;
};

/// The program's one loop.
Loop& loop();
inline const Clock& clockNow() { return loop().clock; }
