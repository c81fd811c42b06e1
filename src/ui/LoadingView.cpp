#include "ui/LoadingView.h"

#include <algorithm>

void LoadingView::SetProgress(int percent) {
  const float part = float(std::clamp(percent, 0, 100)) / 100;
  loadingBar->setValue(part);
  const Sprite& bar = *loadingBar->fillSprite;
  const float front = part * bar.size.x;
  SetItemVisible(light_UISprite, front > light_UISprite->size.x / 2);
  light_UISprite->node().setX(bar.node().position().x - bar.size.x / 2 + front - 4);
}
