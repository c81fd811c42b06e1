/*
 * Calculates how large an ad can be in its place: `CloseMargins` derives margins from the place's
 * shape, and `FitAd` scales the ad to the space that margins leave.
 */
#include "ads/library/AdFit.h"

#include <algorithm>

#include "ads/library/AdsSdk.h"

std::optional<AdFit> FitAd(Vec2 placeSize, float aspectRatio, AdMargins margins) {
  const Vec2 space = placeSize - Vec2(2 * margins.side, margins.top + margins.bottom);
  if (space.x <= 0 || space.y <= 0 || aspectRatio <= 0) return {};
  const Vec2 ad(DisplayAd::kWidth, DisplayAd::kWidth / aspectRatio);
  const float scale = std::min(space.x / ad.x, space.y / ad.y);
  // Unequal margins shift the centre by half their difference: `kLoadingMargins` moves the ad up
  // by 55.
  return AdFit{scale, {0, (margins.bottom - margins.top) / 2}, ad * scale};
}

AdMargins CloseMargins(Vec2 placeSize, float usualMargin, Vec2 designSize) {
  if (placeSize.y <= 0 || usualMargin <= 0) return {};
  const float relativeWidth = placeSize.x / placeSize.y / (designSize.x / designSize.y);
  // With the default design, 640 x 480 has a relative width of 0.8 and gets a margin of 64.
  // Between 1 and 1.5 the margin stays 80, and above that it jumps to 96.
  const float margin = usualMargin * (relativeWidth > 1.5f ? 1.2f : std::clamp(relativeWidth, 0.0f, 1.0f));
  if (designSize.x >= designSize.y) return {.side = margin};
  return {.top = margin, .bottom = margin};
}
