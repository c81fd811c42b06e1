/*
 * Turns the tree of nodes into a sorted list of widgets, lets the visible ones paint themselves,
 * and sends their quads to OpenGL in batches. `draw` sets the camera's values and each widget's
 * clip rectangle before it calls Paint, which comes back through `picture`, `light` or `glyph` to
 * `addQuad`. The quads gather in `vertices_` and `calls_` until `drawBatches` uploads them and
 * empties both. Colours are stored multiplied by their alpha, so that one blend function serves
 * all batches.
 */
#include "engine/ui/Painter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

// The instance is never deleted, so no destructor runs at exit, when the graphics context may be
// gone.
Painter& painter() {
  static Painter& instance = *new Painter;
  return instance;
}

namespace {
constexpr float kInvisible = 0.002f;  // alpha: half a step of an 8-bit colour

// Rectangles that don't overlap give a width or height of 0, never a negative one: 0 to 10 and 20
// to 30 give x = 20, w = 0. `isOutsideClip` relies on this.
Rect intersection(Rect a, Rect b) {
  const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  const float right = std::min(a.x + a.w, b.x + b.w), top = std::min(a.y + a.h, b.y + b.h);
  return {x, y, std::max(0.0f, right - x), std::max(0.0f, top - y)};
}

/// Returns the smallest rectangle around the corners: pixels.
Rect screenBounds(const Camera& camera, const std::array<Vec3, 4>& corners) {
  // The limits start the wrong way round, so that the first corner replaces both.
  Vec2 low(1e9f), high(-1e9f);
  for (const Vec3& corner : corners) {
    const Vec3 at = camera.worldToScreen(corner);
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}
}  // namespace

// Works on a copy of the parent's item, so that a node passes its clip, alpha, panel and depth
// down to its children without affecting its siblings.
void Painter::collect(const Node& node, const Item& parentItem, int layer, const Camera& camera) {
  if (!node.activeInTree()) return;
  Item item = parentItem;
  item.widget = nullptr;
  Panel* panel = nullptr;
  for (auto& component : node.components()) {
    if (!component->enabled()) continue;
    if (Panel* found = component->asPanel()) panel = found;
    if (Widget* found = component->asWidget()) item.widget = found;
  }
  if (panel) {
    // Handled before the widget, so that a widget on the same node belongs to this panel. Widget
    // depths count anew in each panel, and the increasing `panelOrder` keeps panels of equal
    // `drawDepth` from mixing their widgets.
    item.depth = 0;
    item.panel = panel;
    item.panelDepth = panel->drawDepth();
    item.panelOrder = ++panelCount_;
    item.alpha *= panel->alpha;
    if (panel->clip) item.clip = intersection(item.clip, screenBounds(camera, panel->worldCorners()));
  }
  // Skips the children too, because they would inherit this alpha.
  if (item.alpha <= kInvisible) return;
  if (item.widget) {
    if (item.widget->depth != 0) item.depth = item.widget->depth;  // 0: as the widget above
    // A widget on an unseen layer isn't listed, but its children are still visited, since they may
    // have a layer of their own.
    const bool isOnSeenLayer = seenLayers_ >> layer & 1;
    if (item.panel && isOnSeenLayer) {
      item.order = int(items_.size());
      // Stored before the widget's own alpha is multiplied in: Paint receives only the alpha from
      // above, while the children get both.
      items_.push_back(item);
    }
    item.alpha *= item.widget->alpha();
  }
  for (auto& child : node.children())
    collect(*child, item, child->ownLayer() >= 0 ? child->ownLayer() : layer, camera);
}

const std::vector<Painter::Item>& Painter::itemsDrawnBy(const Camera& camera) {
  items_.clear();
  panelCount_ = 0;
  seenLayers_ = camera.layerMask();
  const Vec2 surface = surfaceSize();
  const Item top{.clip = {0, 0, surface.x, surface.y}};
  for (auto& root : scenes().roots()) collect(*root, top, root->layer(), camera);
  // `order` is unique, so no two items compare equal and the unstable sort can't make widgets swap
  // places between frames.
  std::sort(items_.begin(), items_.end(), [](const Item& a, const Item& b) {
    if (a.panelDepth != b.panelDepth) return a.panelDepth < b.panelDepth;
    if (a.panelOrder != b.panelOrder) return a.panelOrder < b.panelOrder;
    if (a.depth != b.depth) return a.depth < b.depth;
    return a.order < b.order;
  });
  return items_;
}

/// Returns whether a widget is outside its clip rectangle and needn't be drawn, such as a row that a list has
/// scrolled away.
bool Painter::isOutsideClip(const Item& item, const Camera& camera) const {
  if (item.clip.w <= 0 || item.clip.h <= 0) return true;
  // `collect` lists only items with a panel, so the pointer is never null here. If this panel
  // doesn't clip but one above does, the widget is painted and the scissor cuts it.
  if (!item.panel->clip || !item.widget->drawsOnlyInside()) return false;
  constexpr float kOutline = 8;  // pixels by which the outline of a text may exceed the widget
  const Rect bounds = screenBounds(camera, item.widget->worldCorners()), &clip = item.clip;
  return bounds.x > clip.x + clip.w + kOutline || bounds.x + bounds.w < clip.x - kOutline ||
         bounds.y > clip.y + clip.h + kOutline || bounds.y + bounds.h < clip.y - kOutline;
}

void Painter::draw(const Camera& camera) {
  itemsDrawnBy(camera);
  if (items_.empty()) return;
  prepare();
  // These values must be set before the first Paint: `addQuad` needs the scale to choose mipmaps,
  // and labels need it for sharpness. With a `halfHeight` of 360 and a surface 1080 high, it is
  // 1.5 pixels per unit.
  viewProjection_ = camera.projection() * camera.view();
  // A 3D camera has no fixed scale. 2 is a rough value: the height that the interface's camera shows.
  pixelsPerUnit_ = surfaceSize().y / (camera.orthographic ? 2 * camera.halfHeight : 2);
  right_ = camera.node().right();
  up_ = camera.node().up();
  for (const Item& item : items_) {
    if (isOutsideClip(item, camera)) continue;
    // `addQuad` copies this into the batch, so it must be set before each Paint.
    clip_ = item.clip;
    item.widget->Paint(*this, item.alpha);
  }
  drawBatches();
}

void Painter::prepare() {
  if (device_ == graphicsDevice()) return;
  device_ = graphicsDevice();
  picture_ = Program::load("widget", "picture", /*common=*/{});
  grey_ = Program::load("widget", "grey", /*common=*/{});
  glyph_ = Program::load("widget", "glyph", /*common=*/{});
  glGenSamplers(2, samplers_);
  for (int i = 0; i < 2; ++i) {  // 0: without mipmaps, 1: with them
    glSamplerParameteri(samplers_[i], GL_TEXTURE_MIN_FILTER, i ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    glSamplerParameteri(samplers_[i], GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glSamplerParameteri(samplers_[i], GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(samplers_[i], GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // Smaller mipmaps would mix neighbours in the atlas.
    glSamplerParameterf(samplers_[i], GL_TEXTURE_MAX_LOD, 2);
  }
  // The new index buffer is empty; with the old count, `drawBatches` wouldn't fill it.
  indexedQuads_ = 0;
  glGenVertexArrays(1, &vertexArray_);
  glGenBuffers(1, &vertexBuffer_);
  glGenBuffers(1, &indexBuffer_);
  // The vertex array remembers the index buffer and the attribute layout, so it must be bound
  // before them.
  glBindVertexArray(vertexArray_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
  const auto attribute = [](GLuint index, GLint size, GLenum type, GLboolean normalize, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, size, type, normalize, sizeof(Vertex),
                          reinterpret_cast<const void*>(offset));
  };
  attribute(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, at));
  attribute(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
  attribute(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, tint));
  attribute(3, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, shaderValues));
}

// A black tint selects the grey program, even if there is a material; only its alpha is used as a
// tint.
void Painter::picture(const Texture& texture, const Quad& quad, Color tint, const Material* material) {
  const bool grey = tint.r == 0 && tint.g == 0 && tint.b == 0;
  if (grey || !material)
    return addQuad(texture, (grey ? grey_ : picture_).get(), /*material=*/nullptr, quad, tint,
                   /*shaderValues=*/nullptr);
  // A material may have a texture of its own.
  const Material::Value* value = material->get("_MainTex");
  const auto* ownTexture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
  addQuad(ownTexture && *ownTexture ? **ownTexture : texture, &material->program(), material, quad, tint,
          /*shaderValues=*/nullptr);
}
// The colour is still multiplied by `tint.a`, but the stored alpha is 0. With the blend function
// of `drawBatches`, an output alpha of 0 leaves the background in full and adds the colour to it.
void Painter::light(const Texture& texture, const Quad& quad, Color tint) {
  addQuad(texture, picture_.get(), /*material=*/nullptr, quad, tint, /*shaderValues=*/nullptr,
          /*alphaScale=*/0);
}
void Painter::glyph(const Texture& texture, const Quad& quad, Color tint, float sharpness, float grow) {
  const Vec2 shaderValues{sharpness, grow};
  addQuad(texture, glyph_.get(), /*material=*/nullptr, quad, tint, &shaderValues);
}

void Painter::addQuad(const Texture& texture, Program* program, const Material* material, const Quad& quad,
                      Color tint, const Vec2* shaderValues, float alphaScale) {
  if (tint.a <= kInvisible || !texture.id()) return;
  // Use mipmaps when more than two texels fall on a pixel.
  const float texels = std::abs(quad[3].uv.x - quad[0].uv.x) * float(texture.width());
  const float pixels = glm::length(quad[3].at - quad[0].at) * pixelsPerUnit_;
  // The batch holds plain pointers: texture, material and program must live until `drawBatches`.
  // Only neighbouring quads are merged, because reordering them would change what covers what.
  const Batch batch{&texture, material, program, texture.mipmaps() && texels > 2.1f * pixels, clip_};
  if (calls_.empty() || !(calls_.back().batch == batch)) calls_.push_back({batch, vertices_.size() / 4});
  // Rounds to the nearest step: white with an alpha of 0.5 is stored as 128 in all four bytes.
  const auto byte = [](float value) { return uint8_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
  const uint8_t r = byte(tint.r * tint.a), g = byte(tint.g * tint.a), b = byte(tint.b * tint.a),
                a = byte(tint.a * alphaScale);
  for (const Corner& corner : quad)
    vertices_.push_back({corner.at, corner.uv, {r, g, b, a}, shaderValues ? *shaderValues : corner.inWidget});
}

void Painter::drawBatches() {
  const size_t quads = vertices_.size() / 4;
  if (quads == 0) return;
  // The order of the quads decides what is on top, so depth isn't tested. Without culling,
  // mirrored quads are drawn too.
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glEnable(GL_SCISSOR_TEST);
  glActiveTexture(GL_TEXTURE0);
  glBindVertexArray(vertexArray_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices_.size() * sizeof(Vertex)), vertices_.data(),
               GL_STREAM_DRAW);
  // The indices depend only on the number of quads, so they are kept between calls and replaced
  // only when too few. The count at least doubles: 1500 quads after 1024 give 2048.
  if (quads > indexedQuads_) {
    indexedQuads_ = std::max(quads, std::max<size_t>(1024, indexedQuads_ * 2));
    std::vector<uint32_t> indices;
    indices.reserve(indexedQuads_ * 6);
    // Two triangles share the diagonal from corner 0 to 2. Quad 2 gets 8, 9, 10 and 8, 10, 11.
    for (uint32_t i = 0; i < indexedQuads_; ++i)
      for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(i * 4 + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
  }
  const Program* currentProgram = nullptr;
  for (size_t i = 0; i < calls_.size(); ++i) {
    const auto& [batch, firstQuad] = calls_[i];
    // A batch ends where the next begins, the last one at the end of all quads.
    const size_t endQuad = i + 1 < calls_.size() ? calls_[i + 1].firstQuad : quads;
    const Rect& clip = batch.clip;
    // Rounds the edges instead of the width, so that adjoining clip rectangles neither overlap nor
    // leave a gap.
    const int left = int(std::lround(clip.x)), right = int(std::lround(clip.x + clip.w));
    const int bottom = int(std::lround(clip.y)), top = int(std::lround(clip.y + clip.h));
    // In a window that is too high, the surface begins above a dark bar.
    glScissor(left, bottom + renderer()->barHeight(), right - left, top - bottom);
    // Uniforms belong to a program, so the matrix is set again after each change of program.
    if (currentProgram != batch.program) {
      currentProgram = batch.program;
      glUseProgram(currentProgram->id());
      glUniformMatrix4fv(batch.program->uniform("viewProjection"), 1, GL_FALSE, &viewProjection_[0][0]);
    }
    if (batch.material) batch.material->apply();
    glBindTexture(GL_TEXTURE_2D, batch.texture->id());
    // The sampler overrides the texture's own filter settings; it is unbound after the loop, so
    // that later drawing isn't affected.
    glBindSampler(0, samplers_[batch.usesMipmaps]);
    // The offset is in bytes: a batch that starts at quad 10 begins at 10 * 6 * 4 = 240.
    glDrawElements(GL_TRIANGLES, GLsizei((endQuad - firstQuad) * 6), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(firstQuad * 6 * sizeof(uint32_t)));
  }
  glBindSampler(0, 0);
  glBindVertexArray(0);
  glDisable(GL_SCISSOR_TEST);
  vertices_.clear();
  calls_.clear();
}
