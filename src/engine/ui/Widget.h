#pragma once
#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/base/Signal.h"
#include "engine/draw/Atlas.h"
#include "engine/draw/Material.h"
#include "engine/scene/Component.h"
#include "engine/scene/Node.h"

class Painter;
class Panel;

enum class Pivot { Center, Left, Right, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight };
std::span<const std::string_view> EnumNames(Pivot);

/// A rectangle of the 2D interface, in design units around its node. Belongs to the nearest panel above it.
/// Sizes, places and bounds are true in the next statement.
class Widget : public Component {
 public:
  FIELDS(Component, size, pivot, depth, color, alphaAtStart, touch, touchSize)

  Vec2 size{0};
  Pivot pivot = Pivot::Center;
  /// Draw order within the panel; 0: as the widget above it. Equal ones keep the tree's order.
  int depth = 0;
  Color color;              ///< tint and alpha. Red, green, blue 0 draws a picture in greys, at any alpha
  float alphaAtStart = -1;  ///< from the layout: alpha without naming a colour
  bool touch = false;       ///< may be pressed
  Vec2 touchSize{0};        ///< 0: as large as the widget

  Widget* asWidget() override { return this; }
  void Create() override {
    if (alphaAtStart >= 0) color.a = alphaAtStart;
  }
  float alpha() const { return color.a; }
  void setAlpha(float alpha) { color.a = alpha; }
  /// Drawn in greys, or in its own colours again.
  void setGrey(bool grey) { grey_ = grey; }
  bool grey() const { return grey_; }

  Panel* panel() const;
  /// Corners in world space: bottom left, top left, top right, bottom right.
  std::array<Vec3, 4> worldCorners() const;
  /// The rectangle in the space of its own node.
  virtual Rect localRect() const { return rectOf(size); }

  /// Alpha of everything above times its own; 0 when it is not shown.
  float shownAlpha() const;
  /// Draws itself; `alpha` is that of everything above, its own not yet included.
  virtual void Paint(Painter& painter, float alpha) {}
  /// False for what draws beyond its rectangle, as sparks do.
  virtual bool staysInside() const { return true; }

 protected:
  /// Where a rectangle of this size lies around the node, by the pivot.
  Rect rectOf(Vec2 size) const;
  /// The tint of a picture: its colour, or black for greys, faded by what is above.
  Color tint(float alpha) const {
    return grey_ ? Color{0, 0, 0, color.a * alpha} : color.withAlpha(color.a * alpha);
  }

 private:
  bool grey_ = false;
};

/// Edges that follow the parent widget's or the screen's: `offset` is left, bottom, right, top from the
/// anchor (0 to 1 across the target's width and height). An edge without anchor (below 0) stays as it is.
class Anchor : public Component {
 public:
  FIELDS(Component, toScreen, left, bottom, right, top, offset)
  bool toScreen = false;
  float left = -1, bottom = -1, right = -1, top = -1;  ///< where the edge hangs, 0 to 1
  Vec4 offset{0};
  void Apply();
  void Check(const LayoutFault&) override { Apply(); }
  void Enable() override { Apply(); }
  void LateUpdate(float) override { Apply(); }
};

enum class Drawn { Simple, Stretched, Filled };
enum class Fill { LeftToRight, RightToLeft, BottomToTop, TopToBottom, Clockwise, CounterClockwise };
std::span<const std::string_view> EnumNames(Drawn);
std::span<const std::string_view> EnumNames(Fill);

/// A picture from an atlas.
class Sprite : public Widget {
 public:
  FIELDS(Widget, spriteName, drawn, fill, fillAmount, flipX, materialName)

  /// Marks a picture that nobody has drawn by a box with its name. A player sees an empty place instead, and
  /// the log gets one line.
  static inline bool marksMissing = false;

  std::string spriteName;          ///< "btn_yellow" or "kit:btn_yellow"
  Drawn drawn = Drawn::Stretched;  ///< without borders in the art the same as Simple
  Fill fill = Fill::LeftToRight;
  float fillAmount = 1;
  bool flipX = false;
  std::string materialName;  ///< "sweep", or "cardBack:bright" for one that all who name it share
  std::shared_ptr<Material> material;

  void Create() override;
  void setSprite(std::string_view name);
  bool hasArt() const;
  Vec2 naturalSize() const;
  void takeNaturalSize() { size = naturalSize(); }
  /// In its own size, made smaller when a side is longer than this. Its proportions stay.
  void fitInto(float side);
  const Atlases::Found& art() const;
  void Paint(Painter& painter, float alpha) override;
  void Check(const LayoutFault& fault) override;

 private:
  void paintMissing(Painter& painter, float alpha) const;
  mutable Atlases::Found art_;
  mutable std::string artName_;
  mutable int artVersion_ = 0;
};

/// A texture of its own, set by code: avatars.
class Picture : public Widget {
 public:
  FIELDS(Widget, materialName)
  std::shared_ptr<Texture> texture;
  std::string materialName;  ///< as a sprite's
  std::shared_ptr<Material> material;
  void Create() override;
  void Paint(Painter& painter, float alpha) override;
};
