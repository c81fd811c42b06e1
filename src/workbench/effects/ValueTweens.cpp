/*
 * Animates a number or a colour and shows the current values on a label in each late update.
 */
#include "workbench/effects/ValueTweens.h"

#include <algorithm>
#include <string>

namespace Placed {

TweenValue::TweenValue() {
  what = What::Value;
  from = to = {1};
  setValue = [this](float now) {  // some eases go beyond `from` and `to`
    // Sorted, because a tween may count down: from 10 to 0, the limits are 0 and 10.
    const auto [low, high] = std::minmax(from[0], to[0]);
    value = std::clamp(now, low, high);
  };
}

TweenValue& TweenValue::Begin(Node& node, float duration, float end) {
  auto& tween = node.getOrAdd<TweenValue>();
  // Disabled first, so that enabling it below is a real change even if the tween was already
  // running.
  tween.setEnabled(false);
  tween.SetStartToCurrentValue();
  tween.to = {end};
  tween.seconds = duration;
  if (duration <= 0) {
    tween.value = end;
    return tween;
  }
  tween.playOnEnable = true;
  tween.setEnabled(true);
  return tween;
}

TweenColorValue::TweenColorValue() {
  what = What::Value;
  from = {0};
  to = {1};
  setValue = [this](float factor) {
    const float t = std::clamp(factor, 0.0f, 1.0f);
    const auto mix = [t](float a, float b) { return a + (b - a) * t; };
    value = {mix(start.r, end.r), mix(start.g, end.g), mix(start.b, end.b), mix(start.a, end.a)};
  };
}

Tween TweenColorValue::Begin(Widget& widget, float duration, const Color& end) {
  return tween(widget, ::color(widget), Vec4(end.r, end.g, end.b, end.a), duration);
}

void ValueLabel::LateUpdate(float) {
  // The cast drops the fraction: 9.9 shows as 9.
  if (number) label->setText(std::to_string(int(number->value)));
  if (tint) label->color = tint->value;
}

}  // namespace Placed
