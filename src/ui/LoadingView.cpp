#include "ui/LoadingView.h"

#include <algorithm>

void LoadingView::SetProgress(int percent) {
  const float progress = float(std::clamp(percent, 0, 100)) / 100;
  loadingBar->setValue(progress);
  const Sprite& bar = *loadingBar->fillSprite;
  const float filledWidth = progress * bar.size.x;
  constexpr float kLightInset = 4;  // from the end of the filled part to the middle of the light
  const float barLeft = bar.node().position().x - bar.size.x / 2;
  SetItemVisible(light_UISprite, filledWidth > light_UISprite->size.x / 2);
  light_UISprite->node().setX(barLeft + filledWidth - kLightInset);
}
