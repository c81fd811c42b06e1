#include "workbench/effects/LogoScroll.h"

#include <cmath>

#include "engine/draw/Texture.h"

namespace {
/// Returns the texture of the shine: a strip of light with soft edges. The strip is near the left edge of the
/// texture, so that it starts and ends outside of the image with the default offsets.
std::shared_ptr<Texture> MakeShineTexture() {
  constexpr int kTextureWidth = 128;
  constexpr float kMiddle = 0.15f, kHalfWidth = 0.05f;  // of the strip, relative to the texture's width
  Pixels strip{kTextureWidth, 1, {}};
  for (int x = 0; x < kTextureWidth; ++x) {
    const float distance = (float(x) / kTextureWidth - kMiddle) / kHalfWidth;
    const auto light = uint8_t(255 * std::exp(-distance * distance * 1.5f));
    strip.rgba.insert(strip.rgba.end(), {light, light, light, light});
  }
  return Texture::make(strip);
}
}  // namespace

void UI_LogoScroll::Create() {
  mat_ = Material::named("flash");
  mat_->set("_FlashTex", MakeShineTexture());
  if (auto* sprite = node().get<Sprite>()) sprite->material = mat_;
  if (auto* picture = node().get<Picture>()) picture->material = mat_;
}

void UI_LogoScroll::ResetScrolling() {
  constexpr float kFirstWait = 2;  // seconds
  curState = ScrollState::Waitting;
  realTimeRegulator.ResetPeriodTime(kFirstWait);
  offset.x = LeftFloat;
  Show();
}

void UI_LogoScroll::Update(float) {
  if (curState == ScrollState::Waitting) {
    if (!realTimeRegulator.IsTimeEnd()) return;
    curState = ScrollState::Scrolling;
    offset.x = LeftFloat;
  } else {
    offset += speed * clockNow().realDt;
    if (offset.x < RightFloat) {
      curState = ScrollState::Waitting;
      realTimeRegulator.ResetPeriodTime(WaitTime);
    }
  }
  Show();
}
