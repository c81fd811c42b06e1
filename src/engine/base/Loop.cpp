#include "engine/base/Loop.h"

#include <algorithm>
#include <chrono>

#include "engine/base/Log.h"

namespace {
constexpr const char* kPhaseNames[] = {"input",  "game manager", "timers",      "update",
                                       "tweens", "routines",     "late update", "step end"};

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
  auto on = std::make_shared<bool>(true);
  hooks_[int(phase)].push_back(std::make_shared<Hook>(Hook{on, owner.life(), std::move(hook)}));
  return Handle(on);
}

void Loop::post(std::function<void()> call) {
  std::lock_guard lock(postedLock_);
  posted_.push_back(std::move(call));
}

void Loop::atStepEnd(const Alive& owner, std::function<void()> call) {
  stepEnd_.push_back(
      std::make_shared<Hook>(Hook{std::make_shared<bool>(true), owner.life(), std::move(call)}));
}

Handle Loop::start(const Alive& owner, std::function<Wait()> call) {
  auto routine =
      std::make_shared<Routine>(Routine{std::make_shared<bool>(true), owner.life(), std::move(call), {}});
  routines_.push_back(routine);
  resume(*routine);
  return Handle(routine->on);
}

void Loop::resume(Routine& routine) {
  routine.step = clock.step;
  Wait wait = Wait::done();
  tryCall("routine", [&] { wait = routine.call(); });
  if (wait.kind == Wait::Kind::Done) *routine.on = false;
  routine.due = (wait.kind == Wait::Kind::Real ? clock.real : clock.game) + wait.seconds;
  routine.wait = std::move(wait);
}

void Loop::runRoutines() {
  constexpr double kRounding = 1e-6;  // a sum of steps differs slightly from whole seconds
  const size_t count = routines_.size();
  for (size_t i = 0; i < count && i < routines_.size(); ++i) {
    const auto routine = routines_[i];
    if (!*routine->on || !*routine->owner || routine->step == clock.step) continue;
    bool ready = true;
    switch (routine->wait.kind) {
      case Wait::Kind::Game:
        ready = clock.game + kRounding >= routine->due;
        break;
      case Wait::Kind::Real:
        ready = clock.real + kRounding >= routine->due;
        break;
      case Wait::Kind::Until:
        if (!tryCall("routine", [&] { ready = routine->wait.condition(); })) *routine->on = ready = false;
        break;
      default:
        break;
    }
    if (ready) resume(*routine);
  }
  std::erase_if(routines_, [](auto& r) { return !*r->on || !*r->owner; });
}

void Loop::run(Phase phase) {
  auto& hooks = hooks_[int(phase)];
  const size_t count = hooks.size();
  for (size_t i = 0; i < count && i < hooks.size(); ++i) {
    const auto hook = hooks[i];
    if (*hook->on && *hook->owner) tryCall(kPhaseNames[int(phase)], hook->call);
  }
  std::erase_if(hooks, [](auto& hook) { return !*hook->on || !*hook->owner; });
}

void Loop::step(float realDt) {
  wallStart_ = clock.wallMs - int64_t(clock.real * 1000);  // wallMs may have been changed meanwhile
  clock.realDt = realDt;
  clock.dt = Clock::kStep * clock.scale;
  clock.real += realDt;
  clock.game += clock.dt;
  clock.wallMs = wallStart_ + int64_t(clock.real * 1000);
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
      for (size_t i = 0; i < stepEnd_.size(); ++i) {  // calls that are added here run in this step, too
        const auto call = stepEnd_[i];
        if (*call->owner) tryCall("step end", call->call);
      }
      stepEnd_.clear();
    }
    run(Phase(phase));
  }
}

int Loop::advance(double realSeconds) {
  constexpr int kMostSteps = 4;
  unsteppedTime_ += realSeconds;
  realOwed_ += realSeconds;
  int steps = int(unsteppedTime_ / Clock::kStep + 1e-6);
  if (steps > kMostSteps) {
    steps = kMostSteps;
    unsteppedTime_ = steps * double(Clock::kStep);  // the game doesn't catch up on the rest of a long frame
  }
  if (steps) ++clock.frame;
  const float share = steps ? float(realOwed_ / steps) : 0;
  for (int i = 0; i < steps; ++i) step(share);
  unsteppedTime_ = std::max(0.0, unsteppedTime_ - steps * double(Clock::kStep));
  if (steps) realOwed_ = 0;
  return steps;
}

void Loop::reset() {
  for (auto& hooks : hooks_) hooks.clear();
  stepEnd_.clear();
  routines_.clear();
  clock = {};
  clock.wallMs = systemMs();
  unsteppedTime_ = realOwed_ = 0;
  wallStart_ = 0;
  std::lock_guard lock(postedLock_);
  posted_.clear();
}
