#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"

/// Moves the content of a clipped panel: the node goes one way, the clip offset by as much the other way.
/// Uses real time.
class ScrollView : public Component {
 public:
  FIELDS(Component, horizontal, vertical, bar, momentum, restrict)

  bool horizontal = false, vertical = true;
  Maybe<class ScrollBar> bar;
  float momentum = 35;
  bool restrict = true;  ///< springs back within the panel

  Signal<> onMoved;
  Signal<> onDragStarted, onDragFinished;

  void moveBy(Vec2 delta);
  void reset();
  void springTo(Vec3 localPosition, float strength = 8, std::function<void()> done = {});
  void stopSpring();
  bool restrictWithin(bool instant);
  /// Bounds of the widgets below, in the space of this node; cached until marked stale.
  Rect contentBounds() const;
  void contentChanged() { stale_ = true; }
  std::function<Rect()> boundsOverride;
  bool countInactive = false;

  void press(bool down);
  void drag(Vec2 pixels);
  bool dragging() const { return dragging_; }
  void LateUpdate(float dt) override;
  void Disable() override;

 private:
  void updateBar();
  mutable Rect bounds_;
  mutable bool stale_ = true;
  bool dragging_ = false, springing_ = false;
  Vec2 speed_{0};
  Vec3 springTarget_{0};
  float springStrength_ = 8;
  std::function<void()> springDone_;
};

/// Makes its widget pass presses and drags on to the scroll view above it.
class DragScroll : public Component {
 public:
  bool passOn = true;
  void OnPress(bool down) override;
  void OnDrag(Vec2 pixels) override;
};

class ScrollBar : public Component {
 public:
  FIELDS(Component, thumb, vertical)
  Ref<Sprite> thumb;
  bool vertical = true;
  float value = 0, part = 1;  ///< place and share of the visible part
  Signal<bool> onPress;
  Signal<float> onChange;
  void set(float value, float part);
  void OnPress(bool down) override;
  void OnDrag(Vec2 pixels) override;
};
