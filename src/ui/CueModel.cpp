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
/// Returns the round body of the cue: a profile that turns around the z axis. The texture coordinates of its
/// vertices tell the shader the distance from the tip and the position around the cue.
Mesh MakeCueBody() {
  constexpr float kLength = 145;
  constexpr int kSides = 24;
  constexpr float kNotShaded = 1;  // baked light
  // Radius, and distance from the tip.
  constexpr Vec2 profile[] = {{0, 0},       {0.35f, 0.04f}, {0.55f, 0.2f}, {0.6f, 0.5f}, {0.6f, 2.6f},
                              {0.68f, 20},  {0.85f, 50},    {1.05f, 80},   {1.25f, 106}, {1.38f, 128},
                              {1.45f, 143}, {1.3f, 144.7f}, {0, kLength}};
  std::vector<std::vector<Mesh::Vertex>> rows;
  for (int side = 0; side <= kSides; ++side) {
    const float angle = glm::radians(side * 360.0f / kSides);
    const Vec2 outward{std::cos(angle), std::sin(angle)};
    rows.emplace_back();
    for (size_t i = 0; i < std::size(profile); ++i) {
      const Vec2 point = profile[i];
      const Vec2 before = profile[i ? i - 1 : 0], after = profile[std::min(i + 1, std::size(profile) - 1)];
      // The normal of the profile, as (radius, z). A profile point contains the distance from the tip instead
      // of z, and z gets smaller when this distance grows.
      const Vec2 profileNormal = glm::normalize(Vec2(after.y - before.y, after.x - before.x));
      const Vec3 position(outward * point.x, kLength / 2 - point.y);
      const Vec3 normal(outward * profileNormal.x, profileNormal.y);
      rows.back().push_back({position, normal, {point.y, float(side) / kSides, kNotShaded}});
    }
  }
  Mesh mesh;
  mesh.addStrips(rows);
  return mesh;
}
}  // namespace

CueModel::CueModel(const char* light, std::shared_ptr<Texture> grain)
    : mesh_(MakeCueBody()),
      program_(Program::load("table/solid", "table/cue", light)),
      grain_(std::move(grain)) {}

void CueModel::draw(const CueLook& look, const Mat4& transform) const {
  glUseProgram(program_->id());
  glBindTexture(GL_TEXTURE_2D, grain_->id());
  const std::pair<const char*, const Vec3&> colours[] = {{"inlay", look.inlay},   {"sleeve", look.sleeve},
                                                         {"wrap", look.wrap},     {"shaft", look.shaft},
                                                         {"accent", look.accent}, {"metal", look.metal}};
  for (const auto& [name, colour] : colours) glUniform3fv(program_->uniform(name), 1, &colour.x);
  glUniform1f(program_->uniform("spears"), float(look.spears));
  glUniform1f(program_->uniform("jewels"), look.jewels ? 1.0f : 0.0f);
  glUniform3i(program_->uniform("ornaments"), look.fore, look.grip, look.butt);
  glUniformMatrix4fv(program_->uniform("model"), 1, GL_FALSE, &transform[0][0]);
  mesh_.draw();
  glBindVertexArray(0);
}
