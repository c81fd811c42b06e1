#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

Property alpha(Widget& widget);
Property alpha(Panel& panel);
Property color(Widget& widget);  ///< Vec4
Property fill(Sprite& sprite);

/// A tween placed in a layout. All of one group below a node are played together (see TweenGroup).
class PlacedTween : public Component {
 public:
  enum class What { Position, WorldPosition, Scale, Alpha, Color, Value, Rotation };
  FIELDS(Component, what, from, to, seconds, delay, ease, curve, group, loops, realTime, playOnEnable)

  What what = What::Position;
  std::vector<float> from, to;  ///< one number for each part of what moves; missing ones stay as they are
  float seconds = 0.3f, delay = 0;
  Ease ease = Ease::QuadOut;
  Curve curve;  ///< takes the ease's place
  int group = 0;
  int loops = 1;  ///< -1: endless
  bool realTime = false, playOnEnable = false;
  std::function<void(float)> setValue;  ///< for What::Value
  std::function<void()> finished;       ///< replaced by assignment

  void rewind();  ///< to the beginning, at once
  void stop();
  void Enable() override;
  void Disable() override;

 private:
  friend class TweenGroup;
  void play(bool forward);
  void apply(float part);
  Tween running_;
  float part_ = 0;  // 0 at the beginning, 1 at the end
  std::function<void()> ended_;
};
std::span<const std::string_view> EnumNames(PlacedTween::What);

/// Plays all placed tweens of one group below its node from their beginning and reports the last end. Group 0
/// shows, 1 hides. What it played before stops where it is.
class TweenGroup : public Component {
 public:
  ACTIONS(Component, Show, Hide)
  void Show() { play(0); }
  void Hide() { play(1); }
  void play(int group, bool forward = true, std::function<void()> finished = {});
  void rewind(int group);
  void stop();

 private:
  std::vector<Ref<PlacedTween>> playing_;
  int left_ = 0;
  std::function<void()> finished_;
};
