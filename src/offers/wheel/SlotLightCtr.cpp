#include "offers/wheel/SlotLightCtr.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Scenes.h"

namespace {
constexpr float kFullCircle = 6.2831853f;  // radians
}  // namespace

void SlotLightCtr::Create() {
  for (int i = 0; i < count; ++i) {
    Node* lampNode = instantiate(lamp, &node());
    if (!lampNode) return;
    const float angle = kFullCircle * (float(i) + 0.5f) / float(count);
    lampNode->setName("BigLight" + std::to_string(i));
    lampNode->setPosition({radius * std::sin(angle), radius * std::cos(angle), lampNode->position().z});
    lights_.emplace_back(lampNode->find("on")->get<Widget>());
  }
}

void SlotLightCtr::Enable() { Run(); }

void SlotLightCtr::Run() {
  pattern_ = Pattern::Running;
  speed_ = 1;
}

void SlotLightCtr::RunFaster(float speed) {
  pattern_ = Pattern::Running;
  speed_ = speed;
}

void SlotLightCtr::GoOut(float brakeProgress) {
  pattern_ = Pattern::GoingOut;
  brakeProgress_ = brakeProgress;
}

void SlotLightCtr::Sparkling() {
  pattern_ = Pattern::Flashing;
  time_ = 0;
  speed_ = 1;
}

float SlotLightCtr::TargetAlpha(size_t index) const {
  switch (pattern_) {
    case Pattern::Running: {  // every second lamp is on; with each step, the lights move to the next lamp
      // The large number keeps the remainder above 0.
      const float phase = std::fmod(float(index) - time_ / kStepSeconds + 1e5f, 2.0f);
      return std::clamp(6 * std::abs(phase - 1) - 2.5f, 0.0f, 1.0f);  // off at phase 1, on at 0 and 2
    }
    case Pattern::GoingOut: {
      const float height = std::cos(kFullCircle * (float(index) + 0.5f) / float(lights_.size()));  // -1 to 1
      const float darkUpTo = 2.9f * brakeProgress_ - 1.95f;  // at the end 0.95: the lamps above stay on
      return height > darkUpTo ? 1.0f : 0.0f;
    }
    case Pattern::Flashing: {  // three flashes, with breaks of 0.67 intervals
      const float intervals = time_ / sparklingInterval;
      const bool isOn = intervals < 1 || (intervals >= 1.67f && intervals < 2.67f) || intervals >= 3.34f;
      return isOn ? 1.0f : 0.0f;
    }
  }
  return 0;
}

void SlotLightCtr::Update(float dt) {
  time_ += dt * speed_;
  // Until the end of the third flash, which is shorter than the others.
  constexpr float kFlashIntervals = 4.01f;
  if (pattern_ == Pattern::Flashing && time_ >= kFlashIntervals * sparklingInterval) Run();
  const float fade = std::min(dt * 25, 1.0f);  // lamps fade in and out
  for (size_t i = 0; i < lights_.size(); ++i)
    lights_[i]->setAlpha(std::lerp(lights_[i]->alpha(), TargetAlpha(i), fade));
}
