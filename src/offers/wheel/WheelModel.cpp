#include "offers/wheel/WheelModel.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

#include "engine/scene/Node.h"

namespace {
constexpr float kDegree = 0.0174532925f;
constexpr Color kBrass{0.89f, 0.65f, 0.32f, 1}, kMahogany{0.5f, 0.17f, 0.06f, 1},
    kIvory{0.96f, 0.93f, 0.85f, 1}, kBlack{0.07f, 0.07f, 0.08f, 1};
constexpr std::array<Color, 3> kWorth{
    {{0.1f, 0.6f, 0.16f, 1}, {0.5f, 0.18f, 0.82f, 1}, {0.98f, 0.56f, 0.05f, 1}}};

/// Turns the meshes upright. They lie flat: x to the right, z to the top of the wheel, y toward the player.
const Mat4 kUpright(Vec4(1, 0, 0, 0), Vec4(0, 0, -1, 0), Vec4(0, 1, 0, 0), Vec4(0, 0, 0, 1));

Vec3 On(float degrees, float radius, float height) {
  return {radius * std::sin(degrees * kDegree), height, radius * std::cos(degrees * kDegree)};
}

float Soft(float way) {
  way = std::clamp(way, 0.0f, 1.0f);
  return way * way * (3 - 2 * way);
}

/// A field is flat, but has the normals of a slight dome. So a reflection moves over each field that passes
/// the lamp.
Mesh Field(float middle, float angle) {
  constexpr int kAlong = 16, kAcross = 6;
  constexpr float kDome = 0.3f;
  std::vector<std::vector<Mesh::Vertex>> rows;
  for (int i = 0; i <= kAlong; ++i) {
    const float far = float(i) / kAlong, radius = std::lerp(WheelModel::kHub - 8, WheelModel::kFields, far);
    auto& row = rows.emplace_back();
    for (int k = 0; k <= kAcross; ++k) {
      const float side = 2 * float(k) / kAcross - 1, at = middle + side * angle / 2;
      const Vec3 across = On(at + 90, 1, 0), out = On(at, 1, 0);
      const Vec3 normal =
          glm::normalize(Vec3(0, 1, 0) + across * (kDome * side) + out * (0.16f * (far - 0.5f)));
      // Painted shadows: bright outside, darker toward the hub, under the rim and beside the brass.
      float bright = 0.42f + 0.78f * Soft(far / 0.8f);
      bright *= 1 - 0.42f * Soft((far - 0.84f) / 0.16f);
      bright *= 1 - 0.14f * std::pow(std::abs(side), 4.0f);
      row.push_back({On(at, radius, 0), normal, {radius, at, bright * bright}});
    }
  }
  Mesh mesh;
  mesh.strips(rows);
  return mesh;
}

/// A brass rod between two fields: only its visible half.
Mesh Rib(float at) {
  constexpr float kThick = 2.1f;
  std::vector<std::vector<Mesh::Vertex>> rows;
  for (const float radius : {WheelModel::kHub - 8, WheelModel::kFields}) {
    auto& row = rows.emplace_back();
    for (int k = 0; k <= 6; ++k) {
      const float a = float(k) * 30 * kDegree;
      const Vec3 normal = On(at + 90, -std::cos(a), std::sin(a));
      row.push_back({On(at, radius, 0) + normal * kThick, normal, {0, 0, 1}});
    }
  }
  Mesh mesh;
  mesh.strips(rows);
  return mesh;
}

Mesh Pin(float at) {
  Mesh pin =
      Mesh::turned({{3.6f, 0}, {3.6f, 5}, {6.2f, 7}, {7, 10}, {6.2f, 13}, {3.9f, 15.4f}, {0, 16.4f}}, 14);
  for (auto& vertex : pin.vertices) vertex.position += On(at, WheelModel::kPins, 0);
  return pin;
}

/// Ivory diamonds in the wood, like those in a table's rails.
Mesh Diamonds(int count, float radius, float height, float size) {
  Mesh mesh;
  for (int i = 0; i < count; ++i) {
    const float at = 360 * float(i) / float(count);
    const Vec3 middle = On(at, radius, height), out = On(at, size, 0), across = On(at + 90, size * 1.3f, 0);
    const Vec3 up(0, 1, 0);
    const std::vector<Mesh::Vertex> edge = {{middle + out, up, {0, 0, 1}},
                                            {middle + across, up, {0, 0, 1}},
                                            {middle - out, up, {0, 0, 1}},
                                            {middle - across, up, {0, 0, 1}},
                                            {middle + out, up, {0, 0, 1}}};
    mesh.fan({middle, up, {0, 0, 1}}, edge);
  }
  return mesh;
}

Mesh Dome(float radius, float height, float degrees) {
  std::vector<Vec2> profile;
  constexpr int kSteps = 12;
  for (int i = kSteps; i >= 0; --i) {
    const float a = degrees * kDegree * float(i) / kSteps;
    profile.push_back({radius * std::sin(a), height + radius * std::cos(a)});
  }
  return Mesh::turned(profile, 48);
}
}  // namespace

void WheelModel::Build(std::vector<int> levels, int first) {
  levels_ = std::move(levels);
  first_ = first;
  parts_.clear();
}

void WheelModel::Paint(const std::array<Color, 2>& little) {
  blues = little;
  parts_.clear();
}

void WheelModel::Make() {
  parts_.clear();
  device_ = graphicsDevice();
  const auto add = [this](const Mesh& mesh, const Finish& finish, bool turns) {
    if (!mesh.indices.empty()) parts_.push_back({std::make_unique<GpuMesh>(mesh), finish, turns});
  };
  constexpr Finish kPolished{.color = kBrass, .gloss = 0.85f, .metal = 1};
  constexpr Finish kWood{.color = kMahogany, .gloss = 0.4f, .grain = 0.012f};

  std::array<Mesh, 5> fields;  // `blues`, then the better prizes by level
  Mesh brass;
  const int rows = int(levels_.size());
  int little = 0;
  for (int row = 0; row < rows; ++row) {
    const float angle = 360.0f / float(rows), at = angle * float(row - first_);
    const int level = std::clamp(levels_[size_t(row)], 0, 3);
    fields[size_t(level == 0 ? little++ % 2 : level + 1)].append(Field(at, angle));
    brass.append(Rib(at + angle / 2));
    brass.append(Pin(at + angle / 2));
  }
  for (size_t i = 0; i < fields.size(); ++i)
    add(fields[i], {.color = i < 2 ? blues[i] : kWorth[i - 2], .gloss = 0.2f}, true);
  add(brass, kPolished, true);

  constexpr int kRound = 128;
  const float in = kFields - 3, out = kRim;
  add(Mesh::turned({{out + 2, -30}, {out + 3, 1}}, kRound), kWood, false);
  add(Mesh::turned({{out + 3, 0}, {out + 4, 2}, {out + 2, 7}, {out - 2, 9}, {out - 6, 7}}, kRound), kPolished,
      false);
  add(Mesh::turned({{out - 5, 6}, {out - 9, 8.5f}, {in + 10, 8.5f}, {in + 6, 6}}, kRound), kWood, false);
  add(Mesh::turned({{in + 7, 6}, {in + 5, 9}, {in + 2, 9}, {in, 6}, {in, -1}}, kRound), kPolished, false);

  add(Mesh::turned({{kHub, 0}, {kHub, 6}, {kHub - 2, 8}, {kHub - 5, 8}}, 72), kPolished, false);
  add(Mesh::turned({{kHub - 4, 7}, {kHub - 6, 10}, {46, 12}, {44, 11}}, 72), kWood, false);
  add(Mesh::turned({{45, 11}, {44, 14}, {41, 14}, {39, 4}}, 72), kPolished, false);
  add(Diamonds(24, kLamps, 9, 3), {.color = kIvory, .gloss = 0.6f}, false);
  add(Diamonds(8, 50, 12.2f, 2.4f), {.color = kIvory, .gloss = 0.6f}, false);
  constexpr float kBall = 40, kOut = 8;
  add(Dome(kBall, kOut, 100), {.color = kBlack, .gloss = 0.97f}, false);
  Mesh spot = Dome(kBall + 0.2f, 0, 25);
  const Mat4 toPlayer =
      glm::rotate(glm::rotate(Mat4(1), -9 * kDegree, Vec3(0, 0, 1)), -10 * kDegree, Vec3(1, 0, 0));
  for (auto& vertex : spot.vertices) {
    vertex.position = Vec3(toPlayer * Vec4(vertex.position, 0)) + Vec3(0, kOut, 0);
    vertex.normal = Vec3(toPlayer * Vec4(vertex.normal, 0));
  }
  add(spot, {.color = kIvory, .gloss = 0.9f}, false);
}

void WheelModel::Draw(const Camera& camera) {
  if (parts_.empty() || device_ != graphicsDevice()) Make();
  solids_.begin(camera);
  const Mat4 still = node().worldMatrix() * kUpright, turning = wheel->worldMatrix() * kUpright;
  for (const Part& part : parts_) solids_.draw(*part.mesh, part.turns ? turning : still, part.finish);
}
