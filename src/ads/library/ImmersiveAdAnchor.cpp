/*
 * Takes ads from the inventory, attaches them to this place, and fades them in and out.
 * `SetWanted`, `Enable` and `Update` decide when to try for an ad, `ShowNextAd` takes it, and
 * `LateUpdate` places and fades it. During a replacement `previousAd_` keeps the old ad alive
 * below the new one. Switching ads off drops both at once, without a fade.
 */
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
  // A repeated value ends here, and so does `false`: `LateUpdate` fades the ad out, because
  // `IsShowing` is now false.
  if (std::exchange(isWanted_, wanted) == wanted || !wanted) return;
  // If no ad can be shown now, the next `Update` tries again without waiting for the rest of the
  // interval.
  timeToPoll_ = 0;
  if (!active()) return;  // the ad appears when this place becomes active
  if (!ad_) return void(ShowNextAd());
  ReplaceIfNeeded(/*isNextShow=*/true);
  // The time counts from this appearance. It is set after `ReplaceIfNeeded`, which still needs the
  // time of the previous one.
  shownAt_ = clockNow().real;
  // Updates `hasSpace_` now, so that `IsShowing` is correct when this call returns.
  // `ImmersiveInterstitialPanel::Show` checks it immediately.
  UpdatePlacement();
}

void ImmersiveAdAnchor::Enable() {
  if (isWanted_ && ad_) ReplaceIfNeeded(/*isNextShow=*/true);
}

void ImmersiveAdAnchor::Update(float dt) {
  if (!isWanted_) return;
  if (ad_) return ReplaceIfNeeded(/*isNextShow=*/false);
  timeToPoll_ -= dt;
  if (timeToPoll_ > 0) return;
  timeToPoll_ = waitPollInterval;
  ShowNextAd();
}

bool ImmersiveAdAnchor::ShowNextAd() {
  ImmersiveAdInventory* inventory = ImmersiveAdInventory::Instance();
  if (!inventory || !ads_->AdsEnabled() || !inventory->IsReady(adName)) return false;
  // Checked before `Take`, so that an ad without enough space stays in the inventory for a later
  // attempt.
  if (fit && !fit(inventory->ReadyAspectRatio(adName))) return false;  // no space for the ad
  previousAd_ = std::exchange(ad_, inventory->Take(adName));
  alpha_ = 0;
  ad_->Display().node().setParent(&node());
  ad_->Display().setAlpha(0);
  if (!ad_->Display().isLabelled()) AddAdLabel();
  shownAt_ = clockNow().real;
  if (measureCamera) ads_->SetMeasureCamera(*measureCamera);
  UpdatePlacement();
  return true;
}

/// Adds the label "Advert" at the lower edge. In the scene the label is darker, because the hall is dim.
void ImmersiveAdAnchor::AddAdLabel() {
  constexpr float kDistanceFromEdge = 11, kSceneBrightness = 0.55f;
  DisplayAd& display = ad_->Display();
  Node& label = *instantiate("ads/Word", &display.node());
  // The ad is centred on its node, so its lower edge is half its height below zero. At a ratio of
  // 6:5 the height is 250, and the label is at 11 - 125 = -114.
  label.setY(kDistanceFromEdge - DisplayAd::kWidth / display.aspectRatio() / 2);
  if (measureCamera)
    for (Widget* part : label.allBelow<Widget>())
      part->color = {part->color.r * kSceneBrightness, part->color.g * kSceneBrightness,
                     part->color.b * kSceneBrightness, part->color.a};
  adLabel_ = label.get<Panel>();
  adLabel_->alpha = 0;
}

void ImmersiveAdAnchor::ReplaceIfNeeded(bool isNextShow) {
  ImmersiveAdInventory* inventory = ImmersiveAdInventory::Instance();
  if (inventory && inventory->ShouldReplaceShowingAd(ad_->Clicked(), shownAt_, isNextShow)) ShowNextAd();
}

void ImmersiveAdAnchor::UpdatePlacement() {
  // Without `fit`, the default keeps the ad centred at scale 1. If `fit` finds no space, the ad
  // keeps its last position while it fades out.
  const auto placement = fit ? fit(ad_->Display().aspectRatio()) : AdFit();
  hasSpace_ = placement.has_value();
  if (!placement) return;
  Node& adNode = ad_->Display().node();
  adNode.setPosition(Vec3(placement->center, 0));
  adNode.setScale(placement->scale);
}

void ImmersiveAdAnchor::LateUpdate(float) {
  constexpr float kFadeSeconds = 0.3f;
  if (!ad_) return;
  // An ad that is no longer wanted isn't moved while it fades out.
  if (isWanted_) UpdatePlacement();
  const float step = clockNow().realDt / kFadeSeconds;
  const float alpha = std::clamp(alpha_ + (IsShowing() ? step : -step), 0.0f, 1.0f);
  if (alpha != alpha_) ad_->Display().setAlpha(alpha);
  alpha_ = alpha;
  if (adLabel_) adLabel_->alpha = alpha;
  ad_->Display().node().setActive(alpha > 0);
  if (alpha == 1 || !IsShowing()) previousAd_ = nullptr;  // the old ad is covered, or not wanted
}

// `isWanted_` stays as it is, so a place that still wants an ad polls for a new one, and gets it
// once ads are on again.
void ImmersiveAdAnchor::DestroyOwnedAd() {
  ad_ = previousAd_ = nullptr;
  shownAt_ = -1;
  alpha_ = 0;
}
