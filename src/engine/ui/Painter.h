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

/// Draws the widgets that a camera sees. Sorts them by panel depth and widget depth, calls `Paint` for each,
/// and sends the result in as few draw calls as possible. Reuses its memory: an unchanged screen allocates
/// nothing.
class Painter {
 public:
  struct Corner {
    Vec3 at;  ///< world space
    Vec2 uv;
    Vec2 inWidget{0};  ///< position in the widget, 0 to 1: for materials whose effect moves across it
  };
  using Quad = std::array<Corner, 4>;  ///< bottom left, top left, top right, bottom right

  // ---- what widgets call
  /// Draws a texture with premultiplied alpha, times the tint. A black tint (red, green, blue 0) draws it in
  /// greys, without the material. Otherwise the material replaces the usual shader. The material must live
  /// until the frame is drawn.
  void picture(const Texture& texture, const Quad& quad, Color tint, const Material* material = nullptr);
  /// Draws a texture with additive blending.
  void light(const Texture& texture, const Quad& quad, Color tint);
  /// Draws a glyph from its distance field. `sharpness`: range of the distances in screen pixels. `grow`:
  /// moves the edge outwards by this fraction of the range.
  void glyph(const Texture& texture, const Quad& quad, Color tint, float sharpness, float grow);
  /// Returns how many screen pixels a unit of world space has.
  float pixelsPerUnit() const { return pixelsPerUnit_; }

  /// The camera's right and up, for images that face the camera.
  Vec3 right() const { return right_; }
  Vec3 up() const { return up_; }

  void draw(const Camera& camera);

  // ---- draw order, also used by touch
  struct Item {
    Widget* widget = nullptr;
    Panel* panel = nullptr;
    float alpha = 1;  ///< product of the alphas of everything above the widget
    Rect clip;        ///< in pixels
    /// The items are sorted by `panelDepth`, then by the next value, and so on. `panelOrder` and `order`
    /// count the panels and the widgets from the top of the tree.
    int panelDepth = 0, panelOrder = 0, depth = 0, order = 0;
  };
  /// Returns what a camera draws, back to front. Valid until the next call.
  const std::vector<Item>& itemsDrawnBy(const Camera& camera);

 private:
  struct Vertex {
    Vec3 at;
    Vec2 uv;
    uint8_t tint[4];    // premultiplied
    Vec2 shaderValues;  // for a glyph: sharpness and grow; for a material: position in the widget
  };
  /// What the quads of one draw call have in common.
  struct Batch {
    const Texture* texture = nullptr;
    const Material* material = nullptr;
    Program* program = nullptr;
    bool usesMipmaps = false;  // the texture is drawn at less than half its size
    Rect clip;
    friend bool operator==(const Batch&, const Batch&) = default;
  };
  struct Call {
    Batch batch;
    size_t firstQuad;
  };
  void collect(const Node& node, const Item& parentItem, int layer, const Camera& camera);
  bool isOutsideClip(const Item& item, const Camera& camera) const;
  void prepare();
  /// `alphaScale`: 0 for additive blending, otherwise 1.
  void addQuad(const Texture& texture, Program* program, const Material* material, const Quad& quad,
               Color tint, const Vec2* shaderValues, float alphaScale = 1);
  void drawBatches();

  std::vector<Item> items_;
  std::vector<Vertex> vertices_;
  std::vector<Call> calls_;
  Rect clip_;
  float pixelsPerUnit_ = 1;
  int panelCount_ = 0;
  uint64_t seenLayers_ = 0;  // layers that the camera sees, one bit each
  Mat4 viewProjection_{1};
  Vec3 right_{1, 0, 0}, up_{0, 1, 0};

  int device_ = 0;  // the graphics device that the following objects belong to
  std::shared_ptr<Program> picture_, grey_, glyph_;
  unsigned vertexArray_ = 0, vertexBuffer_ = 0, indexBuffer_ = 0, samplers_[2] = {};
  size_t indexedQuads_ = 0;  // number of quads in the index buffer
};
Painter& painter();
