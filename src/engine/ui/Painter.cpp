#include "engine/ui/Painter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

Painter& painter() {
  static Painter& instance = *new Painter;
  return instance;
}

namespace {
Rect meet(Rect a, Rect b) {
  const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.0f, std::min(a.x + a.w, b.x + b.w) - x),
          std::max(0.0f, std::min(a.y + a.h, b.y + b.h) - y)};
}

Rect onScreen(const Camera& camera, const std::array<Vec3, 4>& corners) {
  Vec2 low(1e9f), high(-1e9f);
  for (const Vec3& corner : corners) {
    const Vec3 at = camera.worldToScreen(corner);
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}
}  // namespace

void Painter::collect(const Node& node, const Item& above, int layer, const Camera& camera) {
  if (!node.activeInTree()) return;
  Item here = above;
  here.widget = nullptr;
  Panel* own = nullptr;
  for (auto& component : node.components()) {
    if (!component->enabled()) continue;
    if (Panel* found = component->asPanel()) own = found;
    if (Widget* found = component->asWidget()) here.widget = found;
  }
  if (own) {
    here.depth = 0;
    here.panel = own;
    here.panelDepth = own->drawDepth();
    here.panelOrder = ++panels_;
    here.alpha *= own->alpha;
    if (own->clip) here.clip = meet(here.clip, onScreen(camera, own->worldCorners()));
  }
  if (here.alpha <= 0.002f) return;
  if (here.widget) {
    if (here.widget->depth != 0) here.depth = here.widget->depth;
    if (here.panel && layers_ >> layer & 1) {
      here.order = int(items_.size());
      items_.push_back(here);
    }
    here.alpha *= here.widget->alpha();
  }
  for (auto& child : node.children())
    collect(*child, here, child->ownLayer() >= 0 ? child->ownLayer() : layer, camera);
}

const std::vector<Painter::Item>& Painter::gather(const Camera& camera) {
  items_.clear();
  panels_ = 0;
  layers_ = camera.layerBits();
  const Vec2 surface = surfaceSize();
  const Item top{nullptr, nullptr, 1, {0, 0, surface.x, surface.y}, 0, 0, 0, 0};
  for (auto& root : scenes().roots()) collect(*root, top, root->layer(), camera);
  std::sort(items_.begin(), items_.end(), [](const Item& a, const Item& b) {
    if (a.panelDepth != b.panelDepth) return a.panelDepth < b.panelDepth;
    if (a.panelOrder != b.panelOrder) return a.panelOrder < b.panelOrder;
    if (a.depth != b.depth) return a.depth < b.depth;
    return a.order < b.order;
  });
  return items_;
}

/// Returns true for a widget outside its clip rectangle, such as a row that a list has scrolled away. It need
/// not be drawn.
bool Painter::outside(const Item& item, const Camera& camera) const {
  if (item.clip.w <= 0 || item.clip.h <= 0) return true;
  if (!item.panel->clip || !item.widget->staysInside()) return false;
  const Rect shown = onScreen(camera, item.widget->worldCorners());
  constexpr float kOutline = 8;
  return shown.x > item.clip.x + item.clip.w + kOutline || shown.x + shown.w < item.clip.x - kOutline ||
         shown.y > item.clip.y + item.clip.h + kOutline || shown.y + shown.h < item.clip.y - kOutline;
}

void Painter::draw(const Camera& camera) {
  gather(camera);
  if (items_.empty()) return;
  prepare();
  viewProjection_ = camera.projection() * camera.view();
  pixelsPerUnit_ = surfaceSize().y / (camera.orthographic ? 2 * camera.halfHeight : 2);
  right_ = camera.node().right();
  up_ = camera.node().up();
  for (const Item& item : items_) {
    if (outside(item, camera)) continue;
    clip_ = item.clip;
    item.widget->Paint(*this, item.alpha);
  }
  send();
}

void Painter::prepare() {
  if (device_ == graphicsDevice()) return;
  device_ = graphicsDevice();
  picture_ = Program::load("widget", "picture", {});
  grey_ = Program::load("widget", "grey", {});
  glyph_ = Program::load("widget", "glyph", {});
  glGenSamplers(2, samplers_);
  for (int i = 0; i < 2; ++i) {
    glSamplerParameteri(samplers_[i], GL_TEXTURE_MIN_FILTER, i ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    glSamplerParameteri(samplers_[i], GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glSamplerParameteri(samplers_[i], GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(samplers_[i], GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // Smaller mipmaps would mix neighbours in the atlas.
    glSamplerParameterf(samplers_[i], GL_TEXTURE_MAX_LOD, 2);
  }
  indexed_ = 0;
  glGenVertexArrays(1, &vertexArray_);
  glGenBuffers(1, &vertexBuffer_);
  glGenBuffers(1, &indexBuffer_);
  glBindVertexArray(vertexArray_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
  const auto part = [](GLuint place, GLint size, GLenum type, GLboolean normalize, size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, size, type, normalize, sizeof(Vertex),
                          reinterpret_cast<const void*>(offset));
  };
  part(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, at));
  part(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
  part(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, tint));
  part(3, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, look));
}

void Painter::picture(const Texture& texture, const Quad& quad, Color tint, const Material* material) {
  const bool grey = tint.r == 0 && tint.g == 0 && tint.b == 0;
  if (grey || !material) return add(texture, (grey ? grey_ : picture_).get(), nullptr, quad, tint, nullptr);
  const Material::Value* own = material->get("_MainTex");
  const auto* main = own ? std::get_if<std::shared_ptr<Texture>>(own) : nullptr;
  add(main && *main ? **main : texture, &material->program(), material, quad, tint, nullptr);
}
void Painter::light(const Texture& texture, const Quad& quad, Color tint) {
  add(texture, picture_.get(), nullptr, quad, tint, nullptr, 0);
}
void Painter::glyph(const Texture& texture, const Quad& quad, Color tint, float sharpness, float grow) {
  const Vec2 look{sharpness, grow};
  add(texture, glyph_.get(), nullptr, quad, tint, &look);
}

void Painter::add(const Texture& texture, Program* program, const Material* material, const Quad& quad,
                  Color tint, const Vec2* look, float cover) {
  if (tint.a <= 0.002f || !texture.id()) return;
  // Use mipmaps when more than two texels fall on a pixel.
  const float texels = std::abs(quad[3].uv.x - quad[0].uv.x) * float(texture.width());
  const float pixels = glm::length(quad[3].at - quad[0].at) * pixelsPerUnit_;
  const Batch batch{&texture, material, program, texture.mipmaps() && texels > 2.1f * pixels, clip_};
  if (calls_.empty() || !(calls_.back().batch == batch)) calls_.push_back({batch, vertices_.size() / 4});
  const auto byte = [](float value) { return uint8_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
  const uint8_t r = byte(tint.r * tint.a), g = byte(tint.g * tint.a), b = byte(tint.b * tint.a),
                a = byte(tint.a * cover);
  for (const Corner& corner : quad)
    vertices_.push_back({corner.at, corner.uv, {r, g, b, a}, look ? *look : corner.across});
}

void Painter::send() {
  const size_t quads = vertices_.size() / 4;
  if (quads == 0) return;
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
  if (quads > indexed_) {
    indexed_ = std::max(quads, std::max<size_t>(1024, indexed_ * 2));
    std::vector<uint32_t> indices;
    indices.reserve(indexed_ * 6);
    for (uint32_t i = 0; i < indexed_; ++i)
      for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(i * 4 + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
  }
  const Program* inUse = nullptr;
  for (size_t i = 0; i < calls_.size(); ++i) {
    const auto& [batch, first] = calls_[i];
    const size_t end = i + 1 < calls_.size() ? calls_[i + 1].firstQuad : quads;
    const Rect& c = batch.clip;
    const int left = int(std::lround(c.x)), low = int(std::lround(c.y));
    glScissor(left, low + renderer()->margin(), int(std::lround(c.x + c.w)) - left,
              int(std::lround(c.y + c.h)) - low);
    if (inUse != batch.program) {
      inUse = batch.program;
      glUseProgram(inUse->id());
      glUniformMatrix4fv(batch.program->uniform("viewProjection"), 1, GL_FALSE, &viewProjection_[0][0]);
    }
    if (batch.material) batch.material->apply();
    glBindTexture(GL_TEXTURE_2D, batch.texture->id());
    glBindSampler(0, samplers_[batch.reduced]);
    glDrawElements(GL_TRIANGLES, GLsizei((end - first) * 6), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(first * 6 * 4));
  }
  glBindSampler(0, 0);
  glBindVertexArray(0);
  glDisable(GL_SCISSOR_TEST);
  vertices_.clear();
  calls_.clear();
}
