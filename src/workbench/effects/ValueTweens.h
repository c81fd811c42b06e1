#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"

// Tweens that layouts contain. Each tween changes only its own `value`, which other components read.
namespace Placed {

class TweenValue : public PlacedTween {
 public:
  float value = 1;

  TweenValue();
  void SetStartToCurrentValue() { from = {value}; }
  void SetEndToCurrentValue() { to = {value}; }
  /// Changes the value from its current value to `end`; at once if `duration` is 0.
  static TweenValue& Begin(Node& node, float duration, float end);
};

class TweenColorValue : public PlacedTween {
 public:
  FIELDS(PlacedTween, start, end)
  Color start, end, value;

  TweenColorValue();
  void SetStartToCurrentValue() { start = value; }
  void SetEndToCurrentValue() { end = value; }
  void SetCurrentValueToStart() { value = start; }
  void SetCurrentValueToEnd() { value = end; }
  /// Fades a widget to the colour `end`. This doesn't use `value`: it changes the widget directly.
  static Tween Begin(Widget& widget, float duration, const Color& end);
};

/// Shows the values of tweens on a label: `number` as its text, `tint` as its colour.
class ValueLabel : public Component {
 public:
  FIELDS(Component, label, number, tint)
  Ref<Label> label;
  Maybe<TweenValue> number;
  Maybe<TweenColorValue> tint;
  void LateUpdate(float dt) override;
};

}  // namespace Placed
