#include "menu/CardStrip.h"

#include <algorithm>
#include <cmath>

void CardStrip::Show(int position, float strength) {
  Init();
  Set2LocNear(position, /*dst=*/1);  // the animation starts one card away, so that it is short
  Loc(position, /*isAnimation=*/true, strength);
  ResetItems();
}

float CardStrip::DistanceOf(const Component& card) const {
  return std::abs(card.node().position().x - GetOffset().x);
}

float CardStrip::AlphaOf(const Component& card) const {
  constexpr float kOpaqueDistance = 1.1f, kInvisibleDistance = 1.7f;  // distances from the middle, in cards
  const float distance = DistanceOf(card) / float(itemSize);
  return std::clamp((kInvisibleDistance - distance) / (kInvisibleDistance - kOpaqueDistance), 0.0f, 1.0f);
}

void CardStrip::_FlingStart() {
  constexpr float kCarrySeconds = 0.2f;  // the strip moves as far as the finger would in this time
  constexpr float kMinFlickSpeed = 1;    // cards per second; after a faster flick, the strip never moves back
  const float cardDistance = float(itemSize);
  const int middlePosition = ItemNum() / 2;  // this card is in the middle while the strip isn't scrolled
  const float fromPosition = float(middlePosition) + GetOffset().x / cardDistance;
  const float speed = -ToDesignUnits(M_FlingVec()).x / cardDistance;
  int toPosition = int(std::round(fromPosition + speed * kCarrySeconds));
  if (speed > kMinFlickSpeed) toPosition = std::max(toPosition, int(std::floor(fromPosition)) + 1);
  if (speed < -kMinFlickSpeed) toPosition = std::min(toPosition, int(std::ceil(fromPosition)) - 1);
  toPosition = GoodId(toPosition);
  // `Loc` moves the strip with a SpringCtr, whose speed per second is strength × remaining distance. This
  // strength lets the strip start at the finger's speed.
  constexpr float kMinStrength = 6, kMaxStrength = 13;
  const float distance = std::abs(float(toPosition) - fromPosition);
  const float strength = distance > 0 ? std::abs(speed) / distance : kMaxStrength;
  Loc(toPosition, /*isAnimation=*/true, std::clamp(strength, kMinStrength, kMaxStrength));
}
