#pragma once
#include <array>
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Material.h"
#include "engine/draw/Texture.h"

class Node;
class Panel;
class Program;
class Widget;

/// Draws the widgets that a camera sees: gathers them by panel depth and widget depth, lets them paint themselves, and
/// sends it all in as few calls as clipping and textures allow. Keeps its memory: an unchanged screen allocates nothing.
class Painter {
 public:
  struct Corner {
    Vec3 at;  ///< world space
    Vec2 uv;
  };
  using Quad = std::array<Corner, 4>;  ///< bottom left, top left, top right, bottom right

  // ---- what widgets call
  /// A premultiplied picture times the tint; a tint with red, green, blue 0 draws it in greys.
  void picture(const Texture& texture, const Quad& quad, Color tint);
  /// A glyph kept as distances to its edge. `sharpness`: distance range in screen pixels; `grow`: moves the edge
  /// outwards by this part of the range.
  void glyph(const Texture& texture, const Quad& quad, Color tint, float sharpness, float grow);
  /// A picture with a material of its own.
  void material(const Material& material, const Quad& quad, Color tint);
  /// Screen pixels for a length of one in world space.
  float pixelsPerUnit() const { return pixelsPerUnit_; }

  void draw(const Camera& camera);

  // ---- the order of things, also used by touch
  struct Item {
    Widget* widget;
    Panel* panel;
    float alpha;   ///< of everything above
    Rect clip;     ///< in pixels
    int panelDepth, panelOrder, depth, order;
  };
  /// What a camera draws, back to front.
  const std::vector<Item>& gather(const Camera& camera);

 private:
  struct Vertex {
    Vec3 at;
    Vec2 uv;
    uint8_t tint[4];
    float kind, sharpness, grow;
  };
  void collect(const Node& node, Panel* panel, int panelOrder, float alpha, int layer, int depth, Rect clip, const Camera& camera);
  void add(const Texture& texture, const Quad& quad, Color tint, float kind, float sharpness, float grow);
  void flush();

  std::vector<Item> items_;
  std::vector<Vertex> vertices_;
  const Texture* texture_ = nullptr;
  Rect clip_;
  float pixelsPerUnit_ = 1;
  int panels_ = 0;
  std::shared_ptr<Program> program_;
  unsigned vertexArray_ = 0, vertexBuffer_ = 0, indexBuffer_ = 0;
  size_t indexed_ = 0;
  Mat4 viewProjection_{1};
};
Painter& painter();
