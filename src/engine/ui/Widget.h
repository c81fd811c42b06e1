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

/// A rectangle of the 2D interface around its node, in design units. Belongs to the nearest panel above it.
/// Changes of size and position take effect at once.
class Widget : public Component {
 public:
  FIELDS(Component, size, pivot, depth, color, alphaAtStart, touch, touchSize)

  Vec2 size{0};
  Pivot pivot = Pivot::Center;
  /// Draw order within the panel; 0: the depth of the widget above it in the tree. Widgets of the same depth
  /// are drawn in the order of the tree.
  int depth = 0;
  Color color;              ///< tint and alpha. Black (red, green, blue 0) draws an image in greys
  float alphaAtStart = -1;  ///< alpha from the layout; -1: that of `color`
  bool touch = false;       ///< may be pressed
  Vec2 touchSize{0};        ///< 0: as large as the widget

  Widget* asWidget() override { return this; }
  void Create() override {
    if (alphaAtStart >= 0) color.a = alphaAtStart;
  }
  float alpha() const { return color.a; }
  void setAlpha(float alpha) { color.a = alpha; }
  /// Draws the widget in greys, or in its own colours again.
  void setGrey(bool grey) { grey_ = grey; }
  bool grey() const { return grey_; }

  Panel* panel() const;
  /// Returns the corners in world space: bottom left, top left, top right, bottom right.
  std::array<Vec3, 4> worldCorners() const;
  /// Returns the rectangle in the space of the node.
  virtual Rect localRect() const { return rectOf(size); }

  /// Returns the alpha with which the widget is drawn: its own, times all alphas above it. 0 if it is
  /// inactive.
  float shownAlpha() const;
  /// Draws the widget. `alpha`: product of the alphas of everything above it.
  virtual void Paint(Painter& painter, float alpha) {}
  /// Returns whether the widget draws only inside its rectangle. Particles also draw outside.
  virtual bool drawsOnlyInside() const { return true; }

 protected:
  /// Returns a rectangle of this size, placed around the node by the pivot.
  Rect rectOf(Vec2 size) const;
  /// Returns the tint for `Painter::picture`: the widget's colour, or black for greys, faded by what is
  /// above.
  Color tint(float alpha) const {
    return grey_ ? Color{0, 0, 0, color.a * alpha} : color.withAlpha(color.a * alpha);
  }

 private:
  bool grey_ = false;
};

/// Attaches edges of the widget to its parent widget or to the screen. `left`, `bottom`, `right` and `top`
/// say where each edge is: from 0 (the target's left or lower edge) to 1 (its right or upper edge), -1: not
/// attached. `offset` moves the edges: left, bottom, right, top, in design units.
class Anchor : public Component {
 public:
  FIELDS(Component, toScreen, left, bottom, right, top, offset)
  bool toScreen = false;  ///< attached to the screen, not to the parent
  float left = -1, bottom = -1, right = -1, top = -1;
  Vec4 offset{0};
  void Apply();
  /// Reports no faults, but sets the size that the layout check needs for other components.
  void Check(const LayoutFault&) override { Apply(); }
  void Enable() override { Apply(); }
  void LateUpdate(float) override { Apply(); }
};

enum class Drawn {
  Simple,     ///< the whole art is scaled
  Stretched,  ///< the corners of the art keep their size; art without borders is drawn as with Simple
  Filled      ///< only the fraction `fillAmount` is drawn
};
/// The direction in which a Filled sprite grows.
enum class Fill { LeftToRight, RightToLeft, BottomToTop, TopToBottom, Clockwise, CounterClockwise };
std::span<const std::string_view> EnumNames(Drawn);
std::span<const std::string_view> EnumNames(Fill);

/// An image from an atlas.
class Sprite : public Widget {
 public:
  FIELDS(Widget, spriteName, drawn, fill, fillAmount, flipX, materialName)

  /// Shows a missing sprite as a box with its name, for tools. In the game it stays invisible. The log gets a
  /// warning in both cases.
  static inline bool marksMissing = false;

  std::string spriteName;  ///< "btn_yellow", or "kit:btn_yellow" to name its atlas
  Drawn drawn = Drawn::Stretched;
  Fill fill = Fill::LeftToRight;
  float fillAmount = 1;  ///< 0 to 1
  bool flipX = false;
  /// "sweep": a new material with the shader "sweep"; "cardBack:bright": the material "cardBack", which
  /// several sprites share, with the shader "bright".
  std::string materialName;
  std::shared_ptr<Material> material;

  void Create() override;
  void setSprite(std::string_view name);
  bool hasArt() const;
  Vec2 naturalSize() const;
  void takeNaturalSize() { size = naturalSize(); }
  /// Takes the sprite's own size, scaled down if its longer side exceeds `side`.
  void fitInto(float side);
  const Atlases::Found& art() const;
  void Paint(Painter& painter, float alpha) override;
  void Check(const LayoutFault& fault) override;

 private:
  void paintMissing(Painter& painter, float alpha) const;
  mutable Atlases::Found art_;
  mutable std::string artName_;
  mutable int artVersion_ = 0;  // of the atlases when `art_` was found
};

/// An image whose texture is set by code, such as an avatar.
class Picture : public Widget {
 public:
  FIELDS(Widget, materialName)
  std::shared_ptr<Texture> texture;
  std::string materialName;  ///< see Sprite::materialName
  std::shared_ptr<Material> material;
  void Create() override;
  void Paint(Painter& painter, float alpha) override;
};
