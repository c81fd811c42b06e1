#include "ads/FakeLoadingAdCtr.h"

#include <algorithm>
#include <utility>

#include "engine/base/Loop.h"

void FakeLoadingAdCtr::Create() {
  advert_ = &place->node().add<ImmersiveAdAnchor>();
  advert_->adName = "overlay_loading";
  advert_->fit = [](float aspectRatio) {
    return FitAd({UIRoot::screenWidth(), 480}, aspectRatio, kLoadingMargins);
  };
}

void FakeLoadingAdCtr::Show(std::function<void()> onHide) {
  onHide_ = std::move(onHide);
  timeElapsed = 0;
  node().setActive(true);
  SetItemVisible(closeBtn, false);
  SetItemVisible(view->loadingBar, true);
  view->SetProgress(0);
  advert_->SetWanted(true);
}

void FakeLoadingAdCtr::Update(float) {
  timeElapsed += clockNow().realDt;
  const float part = std::min(timeElapsed / totalTime, 1.0f);
  view->SetProgress(int(100 * part * part * (3 - 2 * part)));
  if (part < 1) return;
  if (!advert_->IsShowing()) return Hide();
  SetItemVisible(view->loadingBar, false);
  SetItemVisible(closeBtn, true);
}

void FakeLoadingAdCtr::Hide() {
  if (!IsShowing()) return;
  advert_->SetWanted(false);
  node().setActive(false);
  if (const auto call = std::exchange(onHide_, nullptr)) call();
}
