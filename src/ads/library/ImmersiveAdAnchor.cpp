#include "ads/library/ImmersiveAdAnchor.h"

#include <algorithm>
#include <utility>

#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"

void ImmersiveAdAnchor::Create() {
  ads_ = QuilletAds::Instance();
  ads_->onAdsEnabledChanged.AddListener(*this, [this](bool enabled) {
    if (!enabled) DestroyOwnedAd();
  });
}

bool ImmersiveAdAnchor::IsAdValid() const {
  ImmersiveAdInventory* inventory = ImmersiveAdInventory::Instance();
  return ads_ && ads_->AdsEnabled() && (ad_ || (inventory && inventory->IsReady(adName)));
}

void ImmersiveAdAnchor::SetWanted(bool wanted) {
  if (std::exchange(wanted_, wanted) == wanted || !wanted) return;
  waitTimer_ = 0;
  if (!active()) return;  // Enable or Update shows the advert later
  if (!ad_) return void(TakeAndShow());
  ReplaceIfNeeded(true);
  shownAt_ = clockNow().real;
  Place();
}

void ImmersiveAdAnchor::Enable() {
  if (wanted_ && ad_) ReplaceIfNeeded(true);
}

void ImmersiveAdAnchor::Update(float dt) {
  if (!wanted_) return;
  if (ad_) return ReplaceIfNeeded(false);
  waitTimer_ -= dt;
  if (waitTimer_ > 0) return;
  waitTimer_ = waitPollInterval;
  TakeAndShow();
}

bool ImmersiveAdAnchor::TakeAndShow() {
  ImmersiveAdInventory* inventory = ImmersiveAdInventory::Instance();
  if (!inventory || !ads_->AdsEnabled() || !inventory->IsReady(adName)) return false;
  if (fit && !fit(inventory->ReadyAspectRatio(adName))) return false;  // no room for it
  leaving_ = std::exchange(ad_, inventory->Take(adName));
  alpha_ = 0;
  ad_->Picture().node().setParent(&node());
  ad_->Picture().setAlpha(0);
  if (!ad_->Picture().isLabelled()) AddAdLabel();
  shownAt_ = clockNow().real;
  if (measureCamera) ads_->SetMeasureCamera(*measureCamera);
  Place();
  return true;
}

/// Adds the label "Advert" at the lower edge. In the scene the label is darker, because the hall is dim.
void ImmersiveAdAnchor::AddAdLabel() {
  constexpr float kAboveEdge = 11, kDim = 0.55f;
  DisplayAd& picture = ad_->Picture();
  Node& word = *instantiate("ads/Word", &picture.node());
  word.setY(kAboveEdge - DisplayAd::kWidth / picture.aspectRatio() / 2);
  if (measureCamera)
    for (Widget* part : word.allBelow<Widget>())
      part->color = {part->color.r * kDim, part->color.g * kDim, part->color.b * kDim, part->color.a};
  adLabel_ = word.get<Panel>();
  adLabel_->alpha = 0;
}

void ImmersiveAdAnchor::ReplaceIfNeeded(bool isNextShow) {
  ImmersiveAdInventory* inventory = ImmersiveAdInventory::Instance();
  if (inventory && inventory->ShouldReplaceShowingAd(ad_->Clicked(), shownAt_, isNextShow)) TakeAndShow();
}

void ImmersiveAdAnchor::Place() {
  const auto place = fit ? fit(ad_->Picture().aspectRatio()) : AdFit();
  room_ = place.has_value();
  if (!place) return;
  Node& picture = ad_->Picture().node();
  picture.setPosition(Vec3(place->at, 0));
  picture.setScale(place->scale);
}

void ImmersiveAdAnchor::LateUpdate(float) {
  constexpr float kFade = 0.3f;
  if (!ad_) return;
  if (wanted_) Place();
  const float step = clockNow().realDt / kFade;
  const float alpha = std::clamp(alpha_ + (IsShowing() ? step : -step), 0.0f, 1.0f);
  if (alpha != std::exchange(alpha_, alpha)) ad_->Picture().setAlpha(alpha);
  if (adLabel_) adLabel_->alpha = alpha;
  ad_->Picture().node().setActive(alpha > 0);
  if (alpha == 1 || !IsShowing()) leaving_ = nullptr;  // the old advert is covered, or not wanted
}

void ImmersiveAdAnchor::DestroyOwnedAd() {
  ad_ = leaving_ = nullptr;
  shownAt_ = -1;
  alpha_ = 0;
}
