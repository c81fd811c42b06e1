#include "engine/ui/Painter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <utility>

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
  return {x, y, std::max(0.0f, std::min(a.x + a.w, b.x + b.w) - x), std::max(0.0f, std::min(a.y + a.h, b.y + b.h) - y)};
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

void Painter::collect(const Node& node, Panel* panel, int panelOrder, float alpha, int layer, int depth, Rect clip, const Camera& camera) {
  if (!node.activeInTree()) return;
  Widget* widget = nullptr;
  Panel* own = nullptr;
  for (auto& component : node.components()) {
    if (!component->enabled()) continue;
    if (Panel* found = component->asPanel()) own = found;
    if (Widget* found = component->asWidget()) widget = found;
  }
  if (own) {
    depth = 0;
    panel = own;
    panelOrder = ++panels_;
    alpha *= own->alpha;
    if (own->clip) clip = meet(clip, onScreen(camera, own->worldCorners()));
  }
  if (alpha <= 0.002f) return;
  if (widget) {
    if (widget->depth != 0) depth = widget->depth;
    if (panel && camera.sees(layer))
      items_.push_back({widget, panel, alpha, clip, panel->drawDepth(), panelOrder, depth, int(items_.size())});
    alpha *= widget->alpha();
  }
  for (auto& child : node.children())
    collect(*child, panel, panelOrder, alpha, child->ownLayer() >= 0 ? child->ownLayer() : layer, depth, clip, camera);
}

const std::vector<Painter::Item>& Painter::gather(const Camera& camera) {
  items_.clear();
  panels_ = 0;
  const Vec2 surface = surfaceSize();
  for (auto& root : scenes().roots())
    collect(*root, nullptr, 0, 1, root->layer(), 0, {0, 0, surface.x, surface.y}, camera);
  std::sort(items_.begin(), items_.end(), [](const Item& a, const Item& b) {
    if (a.panelDepth != b.panelDepth) return a.panelDepth < b.panelDepth;
    if (a.panelOrder != b.panelOrder) return a.panelOrder < b.panelOrder;
    if (a.depth != b.depth) return a.depth < b.depth;
    return a.order < b.order;
  });
  return items_;
}

void Painter::draw(const Camera& camera) {
  gather(camera);
  if (items_.empty()) return;
  if (!program_) {
    program_ = Program::load("widget");
    glGenVertexArrays(1, &vertexArray_);
    glGenBuffers(1, &vertexBuffer_);
    glGenBuffers(1, &indexBuffer_);
    glBindVertexArray(vertexArray_);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
    const auto part = [](GLuint place, GLint size, GLenum type, GLboolean normalize, size_t offset) {
      glEnableVertexAttribArray(place);
      glVertexAttribPointer(place, size, type, normalize, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    part(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, at));
    part(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
    part(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, tint));
    part(3, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, kind));
  }
  viewProjection_ = camera.projection() * camera.view();
  pixelsPerUnit_ = surfaceSize().y / (camera.orthographic ? 2 * camera.halfHeight : 2);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glEnable(GL_SCISSOR_TEST);
  vertices_.clear();
  texture_ = nullptr;
  for (const Item& item : items_) {
    if (item.clip.w <= 0 || item.clip.h <= 0) continue;
    if (!(item.clip == clip_)) {
      flush();
      clip_ = item.clip;
    }
    item.widget->Paint(*this, item.alpha);
  }
  flush();
  glDisable(GL_SCISSOR_TEST);
  clip_ = {};
}

void Painter::add(const Texture& texture, const Quad& quad, Color tint, float kind, float sharpness, float grow) {
  if (tint.a <= 0.002f) return;
  if (texture_ != &texture) {
    flush();
    texture_ = &texture;
  }
  const auto byte = [](float value) { return uint8_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
  const uint8_t r = byte(tint.r), g = byte(tint.g), b = byte(tint.b), a = byte(tint.a);
  for (const Corner& corner : quad) vertices_.push_back({corner.at, corner.uv, {r, g, b, a}, kind, sharpness, grow});
}

void Painter::picture(const Texture& texture, const Quad& quad, Color tint) {
  const bool grey = tint.r == 0 && tint.g == 0 && tint.b == 0;
  add(texture, quad, tint, grey ? 1 : 0, 0, 0);
}
void Painter::glyph(const Texture& texture, const Quad& quad, Color tint, float sharpness, float grow) {
  add(texture, quad, tint, 2, sharpness, grow);
}

void Painter::flush() {
  if (vertices_.empty() || !texture_) return;
  glBindVertexArray(vertexArray_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices_.size() * sizeof(Vertex)), vertices_.data(), GL_STREAM_DRAW);
  const size_t quads = vertices_.size() / 4;
  if (quads > indexed_) {
    indexed_ = std::max(quads, std::max<size_t>(1024, indexed_ * 2));
    std::vector<uint32_t> indices;
    indices.reserve(indexed_ * 6);
    for (uint32_t i = 0; i < indexed_; ++i)
      for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(i * 4 + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
  }
  glScissor(int(std::floor(clip_.x)), int(std::floor(clip_.y)), int(std::ceil(clip_.w + 0.01f)), int(std::ceil(clip_.h + 0.01f)));
  glUseProgram(program_->id());
  glUniformMatrix4fv(program_->uniform("viewProjection"), 1, GL_FALSE, &viewProjection_[0][0]);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture_->id());
  glDrawElements(GL_TRIANGLES, GLsizei(quads * 6), GL_UNSIGNED_INT, nullptr);
  glBindVertexArray(0);
  vertices_.clear();
}

void Painter::material(const Material& material, const Quad& quad, Color tint) {
  flush();
  const auto program = Program::load("widget", material.shader(), {});
  glUseProgram(program->id());
  int unit = 0;
  for (const auto& [name, value] : material.values()) {
    const int place = glGetUniformLocation(program->id(), name.c_str());
    if (const auto* number = std::get_if<float>(&value)) glUniform1f(place, *number);
    if (const auto* color = std::get_if<Color>(&value)) glUniform4f(place, color->r, color->g, color->b, color->a);
    if (const auto* vector = std::get_if<Vec4>(&value)) glUniform4f(place, vector->x, vector->y, vector->z, vector->w);
    if (const auto* texture = std::get_if<std::shared_ptr<Texture>>(&value); texture && *texture) {
      glActiveTexture(GLenum(GL_TEXTURE0 + unit));
      glBindTexture(GL_TEXTURE_2D, (*texture)->id());
      glUniform1i(place, unit++);
    }
  }
  glActiveTexture(GL_TEXTURE0);
  // Drawn through the same buffers with the material's own program.
  const auto usual = std::exchange(program_, program);
  static const auto blank = Texture::make(Pixels{1, 1, {255, 255, 255, 255}});
  const Texture* first = blank.get();
  for (const auto& [name, value] : material.values())
    if (const auto* texture = std::get_if<std::shared_ptr<Texture>>(&value); texture && *texture) {
      first = texture->get();
      break;
    }
  add(*first, quad, tint, 0, 0, 0);
  flush();
  program_ = usual;
  texture_ = nullptr;
}
