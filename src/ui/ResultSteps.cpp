#include "ui/ResultSteps.h"

#include <array>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/base/Log.h"

namespace {
struct Slot {
  std::string_view name;
  std::function<void(ResultSteps::GoOn)> step;
};

Slot& Find(std::string_view name) {
  static auto& slots = *new std::array<Slot, 6>{{{"event banner", {}},
                                                 {"rewards", {}},
                                                 {"level-up", {}},
                                                 {"credit bar", {}},
                                                 {"rating", {}},
                                                 {"advert", {}}}};
  for (Slot& slot : slots)
    if (slot.name == name) return slot;
  throw std::logic_error("the result has no such step: " + std::string(name));
}
}  // namespace

void ResultSteps::Add(std::string_view name, std::function<void(GoOn)> step) {
  Find(name).step = std::move(step);
}
void ResultSteps::Remove(std::string_view name) { Find(name).step = nullptr; }

void ResultSteps::Run(std::string_view name, const Alive& owner, GoOn goOn) {
  const auto once = [alive = owner.life(), next = std::make_shared<GoOn>(std::move(goOn))] {
    const GoOn call = std::exchange(*next, nullptr);
    if (*alive && call) call();
  };
  const auto step = Find(name).step;  // a copy, because the step may remove itself
  if (!step) return once();
  // When a step fails, the player must still get to the next step.
  bool began = false;
  tryCall("ResultSteps", [&] {
    step(once);
    began = true;
  });
  if (!began) once();
}
