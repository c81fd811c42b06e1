#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"

class ScrollBar;

/// Moves the content of a clipped panel under the finger: the node goes one way, the clip offset by as much
/// the other way. Let go, it runs on and springs back within the panel. Uses real time.
///
/// The place where the layout put it is its beginning: there the first row stands below the upper (or left)
/// edge.
class ScrollView : public Component {
 public:
  FIELDS(Component, horizontal, vertical, bar, momentum, restrict)

  bool horizontal = false, vertical = true;
  Maybe<ScrollBar> bar;
  float momentum = 35;   ///< how far it runs on; 0: stops at once
  bool restrict = true;  ///< springs back within the panel

  Signal<> onDragFinished;  ///< after it has run on

  void moveBy(Vec2 delta);
  void reset();  ///< back to the beginning, at once
  void springTo(Vec3 localPosition, float strength = 8, std::function<void()> done = {});
  void stopSpring();
  /// Pulls the content back when it stands too far; false when it stood well.
  bool restrictWithin(bool instant);
  /// Puts a node below into the middle, as far as the content reaches.
  void centerOn(const Node& child, bool instant = false, std::function<void()> done = {});
  void centerOn(Vec2 point, bool instant = false, std::function<void()> done = {});  ///< in this node's space
  /// Bounds of the widgets below, in the space of this node; cached until marked stale.
  Rect contentBounds() const;
  void contentChanged();
  Rect viewAtStart() const;  ///< what is seen before anything has moved, in the space of this node
  std::function<Rect()> boundsOverride;
  bool countInactive = false;

  void press(bool down);
  bool drag(Vec2 pixels);  ///< false: it doesn't go with the finger yet
  void wheel(float notches);
  bool dragging() const { return dragging_; }

  void Create() override;
  void Start() override;
  void LateUpdate(float dt) override;
  void Disable() override;

 private:
  Panel* panel() const;
  Vec2 moved() const;  ///< way from the beginning
  Vec2 nearestAllowed(Vec2 moved) const;
  void moveTo(Vec2 moved);
  void updateBar();
  mutable Rect bounds_;
  mutable bool stale_ = true;
  bool pressed_ = false, dragging_ = false, running_ = false, springing_ = false, barMoves_ = false;
  Vec2 speed_{0}, homeClip_{0};
  Vec3 springTarget_{0};
  float springStrength_ = 8;
  std::function<void()> springDone_;
  Ref<Node> dragArea_;
};

/// Makes its widget pass presses and drags on to the scroll view above it.
class DragScroll : public Component {
 public:
  FIELDS(Component, passOn)
  bool passOn = true;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;
};

/// Shows which part of a list is in view; its thumb can be dragged. Hidden while everything fits.
class ScrollBar : public Component {
 public:
  FIELDS(Component, thumb, vertical)
  Ref<Sprite> thumb;
  bool vertical = true;
  float value = 0, part = 1;  ///< place from 0 to 1, and share of the visible part
  Signal<bool> onPress;
  Signal<float> onChange;  ///< by the finger
  void set(float value, float part);
  void Create() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

 private:
  void follow();
  void show();
};
