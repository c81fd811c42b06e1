#include "menu/CardStrip.h"

#include <algorithm>
#include <cmath>

void CardStrip::Show(int position, float strength) {
  Init();
  Set2LocNear(position, 1);
  Loc(position, true, strength);
  ResetItems();
}

float CardStrip::DistanceOf(const Component& card) const {
  return std::abs(card.node().position().x - GetOffset().x);
}

float CardStrip::AlphaOf(const Component& card) const {
  constexpr float kFrom = 1.1f, kGone = 1.7f;  // distances from the middle, in cards
  return std::clamp((kGone - DistanceOf(card) / float(itemSize)) / (kGone - kFrom), 0.0f, 1.0f);
}

void CardStrip::_FlingStart() {
  constexpr float kCarry = 0.2f;  // seconds for which the strip continues at the finger's speed
  constexpr float kFlick = 1;     // cards per second; after a faster flick, the strip never moves back
  const float pitch = float(itemSize);
  const float from = float(ItemNum() / 2) + GetOffset().x / pitch;
  const float speed = -ToDesign(M_FlingVec()).x / pitch;
  int to = int(std::round(from + speed * kCarry));
  if (speed > kFlick) to = std::max(to, int(std::floor(from)) + 1);
  if (speed < -kFlick) to = std::min(to, int(std::ceil(from)) - 1);
  to = GoodId(to);
  // A spring starts at a speed of strength × distance. This strength gives it the finger's speed.
  const float way = std::abs(float(to) - from);
  Loc(to, true, way > 0 ? std::clamp(std::abs(speed) / way, 6.0f, 13.0f) : 13);
}
