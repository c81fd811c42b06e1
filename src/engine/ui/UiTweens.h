#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

Property alpha(Widget& widget);
Property alpha(Panel& panel);
Property color(Widget& widget);  ///< Vec4
Property fill(Sprite& sprite);
Property size(Widget& widget);   ///< Vec2

/// A tween placed in a layout. All of one group below a node are played together (see TweenGroup).
class PlacedTween : public Component {
 public:
  enum class What { Position, WorldPosition, Scale, Alpha, Color, Value, Rotation };
  FIELDS(Component, what, from, to, seconds, delay, ease, curve, group, loops, realTime, playOnEnable)

  What what = What::Position;
  std::vector<float> from, to;
  float seconds = 0.3f, delay = 0;
  Ease ease = Ease::QuadOut;
  Curve curve;
  int group = 0;
  int loops = 1;
  bool realTime = false, playOnEnable = false;
  std::function<void(float)> setValue;   ///< for What::Value
  std::function<void()> finished;        ///< replaced by assignment

  void playForward();
  void playReverse();
  void rewind();
  void stop();
  void Enable() override;

 private:
  void play(bool forward);
  Tween running_;
};
std::span<const std::string_view> EnumNames(PlacedTween::What);

/// Plays all placed tweens of one group below its node and reports the last end. Group 0 shows, 1 hides.
class TweenGroup : public Component {
 public:
  void play(int group, bool forward = true, std::function<void()> finished = {});
  void rewind(int group);
  void stop();
};
