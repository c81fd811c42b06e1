#include "ads/library/AdFit.h"

#include <algorithm>

#include "ads/library/AdsSdk.h"

std::optional<AdFit> FitAd(Vec2 place, float aspectRatio, AdMargins margins) {
  const Vec2 room = place - Vec2(2 * margins.side, margins.top + margins.bottom);
  if (room.x <= 0 || room.y <= 0 || aspectRatio <= 0) return {};
  const Vec2 picture(DisplayAd::kWidth, DisplayAd::kWidth / aspectRatio);
  const float scale = std::min(room.x / picture.x, room.y / picture.y);
  return AdFit{scale, {0, (margins.bottom - margins.top) / 2}, picture * scale};
}

AdMargins CloseMargins(Vec2 place, float usual, Vec2 design) {
  if (place.y <= 0 || usual <= 0) return {};
  const float wider = place.x / place.y / (design.x / design.y);
  const float margin = usual * (wider > 1.5f ? 1.2f : std::clamp(wider, 0.0f, 1.0f));
  if (design.x >= design.y) return {.side = margin};
  return {.top = margin, .bottom = margin};
}
