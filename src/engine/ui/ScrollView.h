#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"

class ScrollBar;

/// Scrolls the content of a clipped panel. It moves the node, and moves the clip offset by the same distance
/// in the opposite direction, so that the visible area stays in its place. After a drag the content keeps
/// moving for a while. Beyond its ends it springs back. Uses real time.
///
/// The list begins at the position from the layout: there the first row is at the upper (or left) edge.
class ScrollView : public Component {
 public:
  FIELDS(Component, horizontal, vertical, bar, momentum, restrict)

  bool horizontal = false, vertical = true;
  Maybe<ScrollBar> bar;
  float momentum = 35;   ///< the larger, the farther the content moves after a drag; 0: it stops at once
  bool restrict = true;  ///< springs back from beyond its ends

  Signal<> onDragFinished;  ///< when the content has come to rest after a drag

  void moveBy(Vec2 delta);  ///< at once, design units; may move the content beyond its ends
  void reset();             ///< back to the beginning, at once
  /// Moves the node smoothly to a position. `strength`: how much of the remaining distance it covers per ms,
  /// in thousandths.
  void springTo(Vec3 localPosition, float strength = 8, std::function<void()> done = {});
  void stopSpring();
  /// Moves the content back if it is beyond its ends. Returns whether the content was beyond them.
  bool moveIntoBounds(bool instant);
  /// Scrolls a node into the middle, or as near to it as the ends of the content allow.
  void centerOn(const Node& child, bool instant = false, std::function<void()> done = {});
  void centerOn(Vec2 point, bool instant = false, std::function<void()> done = {});  ///< in this node's space
  /// Returns the bounds of the widgets below, in the space of this node.
  Rect contentBounds() const;
  void contentChanged();     ///< call when the content has a new size
  Rect viewAtStart() const;  ///< what is visible at the beginning of the list, in the space of this node
  std::function<Rect()> boundsOverride;  ///< replaces the computed bounds of the content
  bool boundsIncludeInactive = false;    ///< the computed bounds include inactive widgets

  // ---- input, from Touch and from the buttons and DragScrolls in the list
  void press(bool down);
  bool drag(Vec2 pixels);  ///< returns false while the press may still be a click
  void wheel(float notches);
  bool dragging() const { return dragging_; }

  void Create() override;
  void Start() override;
  void LateUpdate(float dt) override;
  void Disable() override;

 private:
  Panel* panel() const;
  Vec2 scrolledDistance() const;  ///< from the beginning of the list
  Vec2 nearestAllowed(Vec2 wantedDistance) const;
  float endDistance() const;  ///< scrolled distance at the end of the list; negative for a horizontal list
  void moveTo(Vec2 wantedDistance);
  void updateBar();
  mutable Rect contentBounds_;
  mutable bool areBoundsOutdated_ = true;
  int finger_ = 0;  // the finger that moves the list: the last one that has pressed it or begun to drag it
  bool pressed_ = false, dragging_ = false, isCoasting_ = false, hasSpring_ = false, isBarMoving_ = false;
  Vec2 speed_{0};  // design units per 1/60 s
  Vec2 startClipOffset_{0};
  Vec3 springTarget_{0};
  float springStrength_ = 8;
  std::function<void()> springDone_;
  Ref<Node> dragArea_;
};

/// Passes presses and drags of its widget on to the scroll view above it, unless `passOn` is false.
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
  float value = 0, visiblePart = 1;  ///< scroll position and visible fraction of the list, 0 to 1
  Signal<bool> onPress;              ///< true: the player has pressed the bar; false: released it
  Signal<float> onChange;            ///< only when the player moves the thumb
  void set(float value, float visiblePart);
  void Create() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

 private:
  void moveThumbToFinger();
  void show();
};
