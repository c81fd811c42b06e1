#pragma once
#include <array>
#include <memory>

#include "engine/base/Math.h"
#include "engine/draw/Material.h"
#include "engine/draw/Texture.h"

/// Collects what the widgets of one camera look like, in draw order, and sends it to the graphics device in as few
/// calls as clipping and textures allow. Keeps its memory: an unchanged screen allocates nothing.
class Painter {
 public:
  enum class Kind {
    Picture,   ///< premultiplied picture times the tint; tint with red, green, blue 0: greys
    Distance,  ///< one channel: distance to a glyph's edge, filled with the tint
  };
  struct Corner {
    Vec3 at;  ///< world space
    Vec2 uv;
  };

  virtual ~Painter() = default;
  /// Corners in the order bottom left, top left, top right, bottom right.
  virtual void quad(const Texture& texture, Kind kind, const std::array<Corner, 4>& corners, Color tint) = 0;
  /// Distance glyphs: outline in world units on each side, drawn before the fill.
  virtual void outline(float width, Color color) = 0;
  /// A picture with a material of its own.
  virtual void material(const Material& material, const std::array<Corner, 4>& corners, Color tint) = 0;
};
