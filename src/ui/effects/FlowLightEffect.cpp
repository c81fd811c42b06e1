#include "ui/effects/FlowLightEffect.h"

void FlowLightEffect::Create() {
  mat_ = Material::named("sweep");
  SetUV(false, 0);
}

void FlowLightEffect::Enable() {
  if (auto* sprite = node().get<Sprite>())
    sprite->material = mat_;
  else if (auto* picture = node().get<Picture>())
    picture->material = mat_;
}

void FlowLightEffect::Update(float dt) {
  time_ += dt;
  if (time_ <= cycleTime) {
    SetUV(true, time_ / cycleTime);
    // A parabola: the light is brightest in the middle of the run.
    const float half = cycleTime / 2, fromMiddle = time_ - half;
    brigtness_ = brigtnessBase + brigtnessStrength * (half * half - fromMiddle * fromMiddle);
    return;
  }
  if (time_ >= cycleTime + interval) time_ = 0;
  SetUV(false, 0);
  brigtness_ = brigtnessBase;
}

void FlowLightEffect::Disable() {
  brigtness_ = 1;
  SetUV(false, 0);
}

/// Shows the light at the position `u` (0: start, 1: end), or hides it.
void FlowLightEffect::SetUV(bool canFlow, float u) {
  mat_->set("_Brightness", brigtness_);
  mat_->set("_CanFlow", canFlow ? 1.0f : 0.0f);
  mat_->set("_ScrollU", -u);
  mat_->set("_ScrollV", 0.0f);
}
