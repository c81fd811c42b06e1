#include "ui/ResultSteps.h"

#include <array>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/base/Log.h"

namespace {
struct Step {
  std::string_view name;
  std::function<void(ResultSteps::Callback)> run;  // empty: no feature has added the step
};

Step& Find(std::string_view name) {
  static auto& steps = *new std::array<Step, 6>{{{"event banner", {}},
                                                 {"rewards", {}},
                                                 {"level-up", {}},
                                                 {"credit bar", {}},
                                                 {"rating", {}},
                                                 {"advert", {}}}};
  for (Step& step : steps)
    if (step.name == name) return step;
  throw std::logic_error("the result has no such step: " + std::string(name));
}
}  // namespace

void ResultSteps::Add(std::string_view name, std::function<void(Callback)> step) {
  Find(name).run = std::move(step);
}
void ResultSteps::Remove(std::string_view name) { Find(name).run = nullptr; }

void ResultSteps::Run(std::string_view name, const Alive& owner, Callback onDone) {
  const auto callOnce = [isAlive = owner.aliveFlag(),
                         shared = std::make_shared<Callback>(std::move(onDone))] {
    const Callback call = std::exchange(*shared, nullptr);
    if (*isAlive && call) call();
  };
  const auto run = Find(name).run;  // a copy, because the step may remove itself
  if (!run) return callOnce();
  // When a step throws an exception, the player must still get to the next step.
  bool hasStarted = false;
  tryCall("ResultSteps", [&] {
    run(callOnce);
    hasStarted = true;
  });
  if (!hasStarted) callOnce();
}
