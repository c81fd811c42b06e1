#include "ui/CueModel.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <utility>

#include "data/resources/CueLook.h"
#include "engine/draw/Renderer.h"

namespace {
/// Returns the round body of the cue. Its vertices tell the shader the distance from the tip and the position
/// around the cue.
Mesh Turned() {
  constexpr Vec2 profile[] = {{0, 0},       {0.35f, 0.04f}, {0.55f, 0.2f}, {0.6f, 0.5f}, {0.6f, 2.6f},
                              {0.68f, 20},  {0.85f, 50},    {1.05f, 80},   {1.25f, 106}, {1.38f, 128},
                              {1.45f, 143}, {1.3f, 144.7f}, {0, 145}};
  std::vector<std::vector<Mesh::Vertex>> rows;
  for (int i = 0; i <= 24; ++i) {
    const float turn = glm::radians(i * 15.0f);
    const Vec2 n{std::cos(turn), std::sin(turn)};
    rows.emplace_back();
    for (size_t k = 0; k < std::size(profile); ++k) {
      const Vec2 a = profile[k ? k - 1 : 0], b = profile[std::min(k + 1, std::size(profile) - 1)];
      const Vec2 slope = glm::normalize(Vec2(b.y - a.y, b.x - a.x));
      const Vec2 p = profile[k];
      rows.back().push_back({Vec3(n * p.x, 72.5f - p.y), Vec3(n * slope.x, slope.y), {p.y, i / 24.0f, 1}});
    }
  }
  Mesh mesh;
  mesh.addStrips(rows);
  return mesh;
}
}  // namespace

CueModel::CueModel(const char* light, std::shared_ptr<Texture> grain)
    : mesh_(Turned()), program_(Program::load("table/solid", "table/cue", light)), grain_(std::move(grain)) {}

void CueModel::draw(const CueLook& look, const Mat4& place) const {
  glUseProgram(program_->id());
  glBindTexture(GL_TEXTURE_2D, grain_->id());
  const std::pair<const char*, const Vec3&> colours[] = {{"inlay", look.inlay},   {"sleeve", look.sleeve},
                                                         {"wrap", look.wrap},     {"shaft", look.shaft},
                                                         {"accent", look.accent}, {"metal", look.metal}};
  for (const auto& [name, colour] : colours) glUniform3fv(program_->uniform(name), 1, &colour.x);
  glUniform1f(program_->uniform("spears"), float(look.spears));
  glUniform1f(program_->uniform("jewels"), look.jewels ? 1.0f : 0.0f);
  glUniform3i(program_->uniform("ornaments"), look.fore, look.grip, look.butt);
  glUniformMatrix4fv(program_->uniform("model"), 1, GL_FALSE, &place[0][0]);
  mesh_.draw();
  glBindVertexArray(0);
}
