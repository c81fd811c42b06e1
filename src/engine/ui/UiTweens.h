#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

// Properties of widgets for tweens, such as tween(owner, alpha(panel), 0, 0.3f)
Property alpha(Widget& widget);
Property alpha(Panel& panel);
Property color(Widget& widget);  ///< Vec4
Property fill(Sprite& sprite);

/// A tween that is described in a layout. A TweenGroup plays all tweens of a group together.
class PlacedTween : public Component {
 public:
  enum class What { Position, WorldPosition, Scale, Alpha, Color, Value, Rotation };
  FIELDS(Component, what, from, to, seconds, delay, ease, curve, group, loops, realTime, playOnEnable)

  What what = What::Position;
  /// A number for each axis, such as [x, y] or [r, g, b, a]. Axes without a number don't change. A single
  /// number for What::Scale scales all axes.
  std::vector<float> from, to;
  float seconds = 0.3f, delay = 0;
  Ease ease = Ease::QuadOut;
  Curve curve;  ///< replaces `ease` when it has points
  int group = 0;
  int loops = 1;  ///< how often it plays; -1: endless
  bool realTime = false, playOnEnable = false;
  std::function<void(float)> setValue;  ///< for What::Value
  std::function<void()> finished;       ///< called at the end

  void rewind();  ///< to the beginning, at once
  void stop();
  void Enable() override;
  void Disable() override;

 private:
  friend class TweenGroup;
  void play(bool forward);
  void apply(float progress);
  Tween running_;
  float progress_ = 0;                  // 0 at the beginning, 1 at the end
  std::function<void()> onEndInGroup_;  // set by the TweenGroup that plays it
};
std::span<const std::string_view> EnumNames(PlacedTween::What);

/// Plays the PlacedTweens of a group: those on its node and below it. `Show` plays group 0, `Hide` plays
/// group 1. A new call stops the tweens that still run.
class TweenGroup : public Component {
 public:
  ACTIONS(Component, Show, Hide)
  void Show() { play(/*group=*/0); }
  void Hide() { play(/*group=*/1); }
  /// Plays all tweens of a group from their beginning, or backwards from their end. Calls `finished` when all
  /// have ended.
  void play(int group, bool forward = true, std::function<void()> finished = {});
  void rewind(int group);
  void stop();

 private:
  std::vector<Ref<PlacedTween>> playing_;
  int unfinishedCount_ = 0;
  std::function<void()> finished_;
};
