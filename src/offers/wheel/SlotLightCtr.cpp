#include "offers/wheel/SlotLightCtr.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Scenes.h"

void SlotLightCtr::Create() {
  for (int i = 0; i < count; ++i) {
    Node* made = instantiate(lamp, &node());
    if (!made) return;
    const float angle = 6.2831853f * (float(i) + 0.5f) / float(count);
    made->setName("BigLight" + std::to_string(i));
    made->setPosition({radius * std::sin(angle), radius * std::cos(angle), made->position().z});
    lights_.emplace_back(made->find("on")->get<Widget>());
  }
}

void SlotLightCtr::Enable() { Run(); }

void SlotLightCtr::Run() {
  show_ = Show::Runs;
  speed_ = 1;
}

void SlotLightCtr::Race(float speed) {
  show_ = Show::Runs;
  speed_ = speed;
}

void SlotLightCtr::Brake(float braked) {
  show_ = Show::Brakes;
  braked_ = braked;
}

void SlotLightCtr::Sparkling() {
  show_ = Show::Flashes;
  time_ = 0;
}

float SlotLightCtr::Wanted(size_t lamp) const {
  switch (show_) {
    case Show::Runs: {  // every second lamp is on; each step, the lights move on by a lamp
      const float place = std::fmod(float(lamp) - time_ / kStep + 1e5f, 2.0f);
      return std::clamp(6 * std::abs(place - 1) - 2.5f, 0.0f, 1.0f);
    }
    case Show::Brakes: {
      const float height = std::cos(6.2831853f * (float(lamp) + 0.5f) / float(lights_.size()));
      return height > 2.9f * braked_ - 1.95f ? 1.0f : 0.0f;
    }
    case Show::Flashes: {
      const float now = time_ / sparklingInterval;
      const bool isOn = now < 1 || (now >= 1.67f && now < 2.67f) || now >= 3.34f;
      return isOn ? 1.0f : 0.0f;
    }
  }
  return 0;
}

void SlotLightCtr::Update(float dt) {
  time_ += dt * speed_;
  if (show_ == Show::Flashes && time_ >= 4.01f * sparklingInterval) Run();
  const float follow = std::min(dt * 25, 1.0f);  // lamps fade in and out
  for (size_t i = 0; i < lights_.size(); ++i)
    lights_[i]->setAlpha(std::lerp(lights_[i]->alpha(), Wanted(i), follow));
}
