/*
 * Shows a cue's value and its gain at the next level: `Init` sets the numbers and the green bar,
 * then `Grow` fills the front bar up to the green one's end.
 */
#include "shop/cues/UICueProperty.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float kMaxValue = 10;
}

void UICueProperty::Init(int current, int next) {
  current_ = current;
  gain_ = std::max(next - current, 0);
  add->setValue(float(current + gain_) / kMaxValue);
  value->setText(std::to_string(current));
  gain->setText("+" + std::to_string(gain_));
  gain->node().setActive(gain_ > 0);
  Grow(0);
}

void UICueProperty::Grow(float progress) {
  const float filled = (float(current_) + float(gain_) * progress) / kMaxValue;
  now->setValue(filled);
  gain->setAlpha(1 - progress);
  if (progress >= 1) value->setText(std::to_string(current_ + gain_));
  const Widget& bar = *now->node().get<Widget>();
  // The position of the bar is its middle, where `filled` is 0.5.
  glint->node().setX(now->node().position().x + bar.size.x * (filled - 0.5f));
  // The sine is 0 at both ends and 1 halfway, so the light fades in and out.
  glint->setAlpha(gain_ > 0 ? std::sin(progress * 3.1415927f) : 0);
}
