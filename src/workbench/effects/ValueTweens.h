#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"

// Tweens placed in a layout that move nothing by themselves: others read their `value`.
namespace Placed {

class TweenValue : public PlacedTween {
 public:
  float value = 1;

  TweenValue();
  void SetStartToCurrentValue() { from = {value}; }
  void SetEndToCurrentValue() { to = {value}; }
  /// From where it stands to `end`, at once when there is no time.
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
  /// Colours a widget itself.
  static Tween Begin(Widget& widget, float duration, const Color& end);
};

/// Writes such values on a label: the number as its text, the colour as its colour.
class ShowsValue : public Component {
 public:
  FIELDS(Component, label, number, tint)
  Ref<Label> label;
  Maybe<TweenValue> number;
  Maybe<TweenColorValue> tint;
  void LateUpdate(float dt) override;
};

}  // namespace Placed
