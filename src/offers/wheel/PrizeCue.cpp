#include "offers/wheel/PrizeCue.h"

#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/trigonometric.hpp>
#include <utility>

#include "data/resources/CueLook.h"
#include "engine/scene/Node.h"

namespace {
constexpr float kButt = 0.021f, kTip = 0.0095f;  // radius at the ends
float Radius(float at) { return std::lerp(kButt, kTip, at); }

/// Between two places on the way from the butt to the tip.
Mesh Piece(float from, float to, float thicker = 0) {
  return Mesh::turned({{Radius(from) + thicker, from}, {Radius(to) + thicker, to}}, 20);
}

/// Inlaid spears: wide where they begin, their points toward the tip.
Mesh Spears(int count, float from, float to) {
  constexpr int kSteps = 8;
  constexpr float kAbove = 0.0002f;
  Mesh mesh;
  for (int i = 0; i < count; ++i) {
    std::vector<std::vector<Mesh::Vertex>> rows;
    for (int k = 0; k <= kSteps; ++k) {
      const float far = float(k) / kSteps, at = std::lerp(from, to, far);
      const float wide = 0.72f * 3.14159f / float(count) * (1 - far);
      auto& row = rows.emplace_back();
      for (int side = -2; side <= 2; ++side) {
        const float a = 6.28319f * float(i) / float(count) + wide * float(side) / 2;
        const Vec3 out(std::cos(a), 0, std::sin(a));
        row.push_back({out * (Radius(at) + kAbove) + Vec3(0, at, 0), out, {0, 0, 1}});
      }
    }
    mesh.strips(rows);
  }
  return mesh;
}

Color OnScreen(Vec3 light) { return {std::sqrt(light.r), std::sqrt(light.g), std::sqrt(light.b), 1}; }
}  // namespace

void PrizeCue::ShowCue(int id) {
  if (std::exchange(id_, id) != id) parts_.clear();
}

void PrizeCue::Make() {
  const CueLook& look = CueLook::of(id_);
  const auto add = [this](const Mesh& mesh, Color color, float gloss = 0.85f, float metal = 0) {
    parts_.push_back({std::make_unique<DrawnMesh>(mesh), {.color = color, .gloss = gloss, .metal = metal}});
  };
  constexpr Color kBrass{0.86f, 0.64f, 0.27f, 1}, kIvory{0.95f, 0.92f, 0.84f, 1},
      kRubber{0.1f, 0.1f, 0.1f, 1}, kLeather{0.2f, 0.42f, 0.66f, 1};
  device_ = graphicsDevice();
  parts_.clear();
  add(Mesh::turned({{0, 0}, {kButt * 0.8f, 0}, {kButt, 0.006f}}, 20), kRubber, 0.2f);
  add(Piece(0.006f, 0.14f), OnScreen(look.sleeve));
  add(Piece(0.14f, 0.146f, 0.0003f), kBrass, 0.9f, 1);
  add(Piece(0.146f, 0.29f), OnScreen(look.wrap), 0.25f);
  add(Piece(0.29f, 0.296f, 0.0003f), kBrass, 0.9f, 1);
  add(Piece(0.296f, 0.5f), OnScreen(look.sleeve));
  if (look.spears > 0) {
    add(Spears(look.spears, 0.297f, 0.485f), OnScreen(look.inlay));
    add(Spears(look.spears, 0.139f, 0.03f), OnScreen(look.inlay));
  }
  add(Piece(0.5f, 0.508f, 0.0003f), kBrass, 0.9f, 1);
  add(Piece(0.508f, 0.978f), OnScreen(look.shaft), 0.7f);
  add(Piece(0.978f, 0.993f), kIvory);
  add(Mesh::turned({{kTip, 0.993f}, {kTip * 0.9f, 0.998f}, {0, 1}}, 20), kLeather, 0.1f);
}

void PrizeCue::Update(float dt) { rolled_ = std::fmod(rolled_ + turn * dt, 360.0f); }

void PrizeCue::Draw(const Camera& camera) {
  if (id_ < 0) return;
  if (parts_.empty() || device_ != graphicsDevice()) Make();
  Mat4 place = glm::rotate(node().worldMatrix(), glm::radians(-90.0f), Vec3(0, 0, 1));
  place = glm::translate(glm::rotate(place, glm::radians(rolled_), Vec3(0, 1, 0)), Vec3(0, -0.5f, 0));
  solids_.begin(camera);
  for (const Part& part : parts_) solids_.draw(*part.mesh, place, part.finish);
}
