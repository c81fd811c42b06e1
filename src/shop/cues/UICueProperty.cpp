#include "shop/cues/UICueProperty.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float kMaxValue = 10;
}

void UICueProperty::Init(int from, int to) {
  from_ = from;
  gain_ = std::max(to - from, 0);
  add->setValue(float(from + gain_) / kMaxValue);
  value->setText(std::to_string(from));
  gain->setText("+" + std::to_string(gain_));
  gain->node().setActive(gain_ > 0);
  Grow(0);
}

void UICueProperty::Grow(float part) {
  const float shown = (float(from_) + float(gain_) * part) / kMaxValue;
  now->setValue(shown);
  gain->setAlpha(1 - part);
  if (part >= 1) value->setText(std::to_string(from_ + gain_));
  const Widget& bar = *now->node().get<Widget>();
  glint->node().setX(now->node().position().x + bar.size.x * (shown - 0.5f));
  glint->setAlpha(gain_ > 0 ? std::sin(part * 3.1415927f) : 0);
}
