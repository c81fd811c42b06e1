/*
 * Fills a bar over a fixed time while an ad is wanted above it, then waits for the player or
 * closes, and tells the caller.
 */
#include "ads/FakeLoadingAdCtr.h"

#include <algorithm>
#include <utility>

#include "engine/base/Loop.h"

void FakeLoadingAdCtr::Create() {
  ad_ = &place->node().add<ImmersiveAdAnchor>();
  ad_->adName = "overlay_loading";
  ad_->fit = [](float aspectRatio) {
    return FitAd({UIRoot::screenWidth(), UIRoot::kScreenHeight}, aspectRatio, kLoadingMargins);
  };
}

void FakeLoadingAdCtr::Show(std::function<void()> onHide) {
  onHide_ = std::move(onHide);
  timeElapsed = 0;
  node().setActive(true);
  SetItemVisible(closeBtn, false);
  SetItemVisible(view->loadingBar, true);
  view->SetProgress(0);
  ad_->SetWanted(true);
}

void FakeLoadingAdCtr::Update(float) {
  timeElapsed += clockNow().realDt;
  const float progress = std::min(timeElapsed / totalTime, 1.0f);
  // A quarter of the time gives 15: 100 * 0.0625 * 2.5, cut to a whole number.
  view->SetProgress(int(100 * progress * progress * (3 - 2 * progress)));  // slow at both ends
  if (progress < 1) return;
  // Tested in each update after the bar is full.
  if (!ad_->IsShowing()) return Hide();
  SetItemVisible(view->loadingBar, false);
  SetItemVisible(closeBtn, true);
}

void FakeLoadingAdCtr::Hide() {
  if (!IsShowing()) return;
  ad_->SetWanted(false);
  node().setActive(false);
  // Emptied before the call, so that the callback can call `Show` with a new function.
  if (const auto call = std::exchange(onHide_, nullptr)) call();
}
