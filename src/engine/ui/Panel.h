#pragma once
#include "engine/ui/Widget.h"

/// Draws and fades the widgets below it as one. Depth is absolute: panels do not nest their depths.
class Panel : public Component {
 public:
  FIELDS(Component, depth, above, alpha, clip, clipSize, clipOffset, clipTo)

  int depth = 0;
  int above = 0;    ///< not 0: this much above the panel around, instead of `depth`
  float alpha = 1;  ///< applies to everything below, panels too
  bool clip = false;
  Vec2 clipSize{0};  ///< around the node plus `clipOffset`
  Vec2 clipOffset{0};
  Maybe<Widget> clipTo;               ///< the clip rectangle is as large as this widget plus `clipSize`
  std::function<void()> onClipMoved;  ///< one handler, replaced by assignment

  /// A press on what lies below this node is heard, or ends here, or goes on to what lies beneath.
  enum class Press { Heard, Stops, Passes };
  Press press(const Widget& on) const;
  /// Is this what lies around a dialog: as large as the screen, or nearly?
  static bool isGround(const Widget& widget);
  /// It comes up: for a moment it hears nothing, since a finger on its way there meant what was there before.
  void opens();
  /// It goes: it hears nothing any more. Presses reach what the player sees coming beneath: beside it at
  /// once, through its ground, and after the same moment everywhere.
  void closes();
  bool hasOpenedSince(double time) const { return !closing_ && since_ >= time; }
  Panel* asPanel() override { return this; }
  int drawDepth() const;
  void setClipOffset(Vec2 offset);
  Rect clipRect() const;
  /// World corners of the clip rectangle: bottom left, top left, top right, bottom right.
  std::array<Vec3, 4> worldCorners() const;

 private:
  bool closing_ = false;
  double since_ = -1;  // when it came up or began to go: s, real time
};

/// The top of a 2D interface: 480 design units fill the height, so its node is scaled by 1/240.
class UIRoot : public Component {
 public:
  /// Width of the surface in design units; the height is always 480.
  static float unitsPerPixel();
  static float screenWidth();
  void Create() override;
};
