#pragma once
#include "engine/ui/Widget.h"

/// Groups the widgets below it: they are drawn and faded together. `depth` is absolute, also for a panel
/// inside another panel.
class Panel : public Component {
 public:
  FIELDS(Component, depth, above, alpha, clip, clipSize, clipOffset, clipTo)

  int depth = 0;
  int above = 0;         ///< if not 0: depth relative to the panel around it, instead of `depth`
  float alpha = 1;       ///< applies to everything below, panels too
  bool clip = false;     ///< hides what is outside the clip rectangle
  Vec2 clipSize{0};      ///< of the clip rectangle, design units
  Vec2 clipOffset{0};    ///< from the node to the middle of the clip rectangle
  Maybe<Widget> clipTo;  ///< the clip rectangle is as large as this widget plus `clipSize`

  /// Who gets a press on a widget below this panel. `Behind`: the widget behind the panel.
  enum class PressReceiver { Widget, Nobody, Behind };
  PressReceiver pressReceiver(const Widget& widget) const;
  /// Returns whether a widget is the background of a dialog: as large as the screen.
  static bool isBackground(const Widget& widget);
  /// Call when the panel opens or shows other buttons. It ignores presses for 0.3 s, because the player may
  /// have aimed at what was there before. After that its widgets get presses, even if the panel was closing.
  void ignorePressesBriefly();
  /// Call when the panel starts to close. Its widgets get no more presses. A press on its background reaches
  /// the screen behind it at once; any other press is ignored for 0.3 s, and reaches the screen after that.
  void ignorePressesWhileClosing();
  bool hasOpenedSince(double time) const { return !closing_ && changeTime_ >= time; }
  Panel* asPanel() override { return this; }
  int drawDepth() const;
  Rect clipRect() const;
  /// Returns the world corners of the clip rectangle: bottom left, top left, top right, bottom right.
  std::array<Vec3, 4> worldCorners() const;

 private:
  bool closing_ = false;
  double changeTime_ = -1;  // when the panel opened or started to close: s, real time
};

/// The root of a 2D interface. Scales its node so that the design's height fills the screen.
class UIRoot : public Component {
 public:
  static constexpr float kScreenHeight = 480;  ///< design units, on each screen
  /// Returns the size of a screen pixel in design units.
  static float unitsPerPixel();
  /// Returns the screen's width in design units.
  static float screenWidth();
  void Create() override;
};
