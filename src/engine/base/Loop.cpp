#include "engine/base/Loop.h"

#include <algorithm>
#include <chrono>

#include "engine/base/Log.h"

namespace {
constexpr const char* kPhaseNames[] = {"input",  "game manager", "timers",      "update",
                                       "tweens", "routines",     "late update", "step end"};

constexpr double kRounding = 1e-6;  // seconds; a sum of steps differs slightly from the exact time

int64_t systemMs() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}
}  // namespace

Loop& loop() {
  static Loop& instance = *new Loop;
  return instance;
}

Handle Loop::on(Phase phase, const Alive& owner, std::function<void()> hook) {
  auto isRunning = std::make_shared<bool>(true);
  hooks_[int(phase)].push_back(std::make_shared<Hook>(Hook{isRunning, owner.aliveFlag(), std::move(hook)}));
  return Handle(isRunning);
}

void Loop::post(std::function<void()> call) {
  std::lock_guard lock(postedLock_);
  posted_.push_back(std::move(call));
}

void Loop::atStepEnd(const Alive& owner, std::function<void()> call) {
  stepEndCalls_.push_back(
      std::make_shared<Hook>(Hook{std::make_shared<bool>(true), owner.aliveFlag(), std::move(call)}));
}

Handle Loop::start(const Alive& owner, std::function<Wait()> call) {
  auto routine = std::make_shared<Routine>(
      Routine{std::make_shared<bool>(true), owner.aliveFlag(), std::move(call), {}});
  routines_.push_back(routine);
  callRoutine(*routine);
  return Handle(routine->isRunning);
}

void Loop::callRoutine(Routine& routine) {
  routine.lastStep = clock.step;
  Wait wait = Wait::done();
  tryCall("routine", [&] { wait = routine.call(); });
  if (wait.kind == Wait::Kind::Done) *routine.isRunning = false;
  routine.dueTime = (wait.kind == Wait::Kind::Real ? clock.real : clock.game) + wait.seconds;
  routine.wait = std::move(wait);
}

void Loop::runRoutines() {
  // A routine may start other routines. It may also call `reset`, which clears the list.
  const size_t count = routines_.size();
  for (size_t i = 0; i < count && i < routines_.size(); ++i) {
    const auto routine = routines_[i];
    if (!*routine->isRunning || !*routine->isOwnerAlive || routine->lastStep == clock.step) continue;
    bool ready = true;
    switch (routine->wait.kind) {
      case Wait::Kind::Game:
        ready = clock.game + kRounding >= routine->dueTime;
        break;
      case Wait::Kind::Real:
        ready = clock.real + kRounding >= routine->dueTime;
        break;
      case Wait::Kind::Until:
        ready = false;  // stays false if the condition throws
        if (!tryCall("routine", [&] { ready = routine->wait.condition(); })) *routine->isRunning = false;
        break;
      default:  // NextStep: always ready
        break;
    }
    if (ready) callRoutine(*routine);
  }
  std::erase_if(routines_, [](auto& r) { return !*r->isRunning || !*r->isOwnerAlive; });
}

void Loop::run(Phase phase) {
  auto& hooks = hooks_[int(phase)];
  // A hook may add other hooks to this phase, which run from the next step on. It may also call `reset`,
  // which clears the list.
  const size_t count = hooks.size();
  for (size_t i = 0; i < count && i < hooks.size(); ++i) {
    const auto hook = hooks[i];
    if (*hook->isRunning && *hook->isOwnerAlive) tryCall(kPhaseNames[int(phase)], hook->call);
  }
  std::erase_if(hooks, [](auto& hook) { return !*hook->isRunning || !*hook->isOwnerAlive; });
}

void Loop::step(float realDt) {
  // `wallMs` is computed from `real` in each step, so that rounding errors don't add up. The start time is
  // computed again each time, because `wallMs` may have been changed since the last step.
  const int64_t startWallMs = clock.wallMs - int64_t(clock.real * 1000);
  clock.realDt = realDt;
  clock.dt = Clock::kStep * clock.scale;
  clock.real += realDt;
  clock.game += clock.dt;
  clock.wallMs = startWallMs + int64_t(clock.real * 1000);
  ++clock.step;

  std::vector<std::function<void()>> posted;
  {
    std::lock_guard lock(postedLock_);
    posted.swap(posted_);
  }
  for (auto& call : posted) tryCall("posted call", call);

  for (int phase = 0; phase < int(Phase::Count); ++phase) {
    if (Phase(phase) == Phase::Routines) runRoutines();
    if (Phase(phase) == Phase::StepEnd) {
      // A call may add further calls, which also run in this step.
      for (size_t i = 0; i < stepEndCalls_.size(); ++i) {
        const auto call = stepEndCalls_[i];
        if (*call->isOwnerAlive) tryCall("step end", call->call);
      }
      stepEndCalls_.clear();
    }
    run(Phase(phase));
  }
}

int Loop::advance(double realSeconds) {
  constexpr int kMaxSteps = 4;
  constexpr double kRoundingInSteps = 1e-6;
  unsteppedTime_ += realSeconds;
  unreportedRealTime_ += realSeconds;
  int steps = int(unsteppedTime_ / Clock::kStep + kRoundingInSteps);
  if (steps > kMaxSteps) {
    steps = kMaxSteps;
    unsteppedTime_ = steps * double(Clock::kStep);  // the game doesn't catch up on the rest of a long frame
  }
  if (steps) ++clock.frame;
  const float realDtPerStep = steps ? float(unreportedRealTime_ / steps) : 0;
  for (int i = 0; i < steps; ++i) step(realDtPerStep);
  unsteppedTime_ = std::max(0.0, unsteppedTime_ - steps * double(Clock::kStep));
  if (steps) unreportedRealTime_ = 0;
  return steps;
}

void Loop::reset() {
  for (auto& hooks : hooks_) hooks.clear();
  stepEndCalls_.clear();
  routines_.clear();
  clock = {};
  clock.wallMs = systemMs();
  unsteppedTime_ = unreportedRealTime_ = 0;
  std::lock_guard lock(postedLock_);
  posted_.clear();
}
