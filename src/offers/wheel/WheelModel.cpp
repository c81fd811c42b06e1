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
/// Colors of the fields with prizes of level 1 to 3.
constexpr std::array<Color, 3> kPrizeColors{
    {{0.1f, 0.6f, 0.16f, 1}, {0.5f, 0.18f, 0.82f, 1}, {0.98f, 0.56f, 0.05f, 1}}};

constexpr Vec3 kNotShaded{0, 0, 1};  // `Mesh::Vertex::surface` of parts without painted shadows

/// Turns the meshes upright. They lie flat: x to the right, z to the top of the wheel, y toward the player.
const Mat4 kUpright(Vec4(1, 0, 0, 0), Vec4(0, 0, -1, 0), Vec4(0, 1, 0, 0), Vec4(0, 0, 0, 1));

/// Returns a point of the flat wheel. `degrees`: clockwise from the top.
Vec3 PointAt(float degrees, float radius, float height) {
  return {radius * std::sin(degrees * kDegree), height, radius * std::cos(degrees * kDegree)};
}

float SmoothStep(float x) {
  x = std::clamp(x, 0.0f, 1.0f);
  return x * x * (3 - 2 * x);
}

/// Returns a field of the wheel. `middle`, `width`: degrees. The field is flat, but has the normals of a
/// slight dome. So a reflection moves over each field that passes the lamp.
Mesh FieldMesh(float middle, float width) {
  constexpr int kAlong = 16, kAcross = 6;
  constexpr float kDome = 0.3f;
  std::vector<std::vector<Mesh::Vertex>> rows;
  for (int i = 0; i <= kAlong; ++i) {
    // The field begins under the ring of the hub.
    const float fromHub = float(i) / kAlong,
                radius = std::lerp(WheelModel::kHub - 8, WheelModel::kFields, fromHub);
    auto& row = rows.emplace_back();
    for (int k = 0; k <= kAcross; ++k) {
      const float side = 2 * float(k) / kAcross - 1, angle = middle + side * width / 2;
      const Vec3 across = PointAt(angle + 90, 1, 0), out = PointAt(angle, 1, 0);
      const Vec3 normal =
          glm::normalize(Vec3(0, 1, 0) + across * (kDome * side) + out * (0.16f * (fromHub - 0.5f)));
      // Painted shadows: bright outside, darker toward the hub, under the rim and beside the brass.
      float brightness = 0.42f + 0.78f * SmoothStep(fromHub / 0.8f);
      brightness *= 1 - 0.42f * SmoothStep((fromHub - 0.84f) / 0.16f);
      brightness *= 1 - 0.14f * std::pow(std::abs(side), 4.0f);
      // The shader needs linear light: the square of the brightness on the screen.
      row.push_back({PointAt(angle, radius, 0), normal, {radius, angle, brightness * brightness}});
    }
  }
  Mesh mesh;
  mesh.addStrips(rows);
  return mesh;
}

/// Returns a brass rod between two fields: only its visible half.
Mesh RodMesh(float angle) {
  constexpr float kRadius = 2.1f;
  std::vector<std::vector<Mesh::Vertex>> rows;
  for (const float radius : {WheelModel::kHub - 8, WheelModel::kFields}) {
    auto& row = rows.emplace_back();
    for (int k = 0; k <= 6; ++k) {
      const float around = float(k) * 30 * kDegree;
      const Vec3 normal = PointAt(angle + 90, -std::cos(around), std::sin(around));
      row.push_back({PointAt(angle, radius, 0) + normal * kRadius, normal, kNotShaded});
    }
  }
  Mesh mesh;
  mesh.addStrips(rows);
  return mesh;
}

/// Returns a pin that pushes the pointer. Each point of its profile is a radius and a height.
Mesh PinMesh(float angle) {
  Mesh pin = Mesh::turned({{3.6f, 0}, {3.6f, 5}, {6.2f, 7}, {7, 10}, {6.2f, 13}, {3.9f, 15.4f}, {0, 16.4f}},
                          /*segments=*/14);
  for (auto& vertex : pin.vertices) vertex.position += PointAt(angle, WheelModel::kPins, 0);
  return pin;
}

/// Returns a ring of ivory diamonds in the wood, like the marks on the rails of a pool table. `radius`: of
/// the ring.
Mesh DiamondsMesh(int count, float radius, float height, float size) {
  Mesh mesh;
  for (int i = 0; i < count; ++i) {
    const float angle = 360 * float(i) / float(count);
    const Vec3 middle = PointAt(angle, radius, height), out = PointAt(angle, size, 0),
               across = PointAt(angle + 90, size * 1.3f, 0);
    const Vec3 up(0, 1, 0);
    const std::vector<Mesh::Vertex> edge = {{middle + out, up, kNotShaded},
                                            {middle + across, up, kNotShaded},
                                            {middle - out, up, kNotShaded},
                                            {middle - across, up, kNotShaded},
                                            {middle + out, up, kNotShaded}};
    mesh.addFan({middle, up, kNotShaded}, edge);
  }
  return mesh;
}

/// Returns the part of a sphere from its top down to `degrees`. `height`: of the sphere's middle.
Mesh DomeMesh(float radius, float height, float degrees) {
  std::vector<Vec2> profile;
  constexpr int kSteps = 12;
  for (int i = kSteps; i >= 0; --i) {
    const float angle = degrees * kDegree * float(i) / kSteps;
    profile.push_back({radius * std::sin(angle), height + radius * std::cos(angle)});
  }
  return Mesh::turned(profile, /*segments=*/48);
}
}  // namespace

void WheelModel::Build(std::vector<int> levels, int topRow) {
  levels_ = std::move(levels);
  topRow_ = topRow;
  parts_.clear();
}

void WheelModel::SetSmallPrizeColors(const std::array<Color, 2>& colors) {
  blues = colors;
  parts_.clear();
}

void WheelModel::BuildMeshes() {
  parts_.clear();
  device_ = graphicsDevice();
  const auto addTurning = [this](const Mesh& mesh, const Finish& finish) {
    if (!mesh.indices.empty()) parts_.push_back({std::make_unique<GpuMesh>(mesh), finish, /*turns=*/true});
  };
  const auto addFixed = [this](const Mesh& mesh, const Finish& finish) {
    parts_.push_back({std::make_unique<GpuMesh>(mesh), finish, /*turns=*/false});
  };
  constexpr Finish kPolished{.color = kBrass, .gloss = 0.85f, .metal = 1};
  constexpr Finish kWood{.color = kMahogany, .gloss = 0.4f, .grain = 0.012f};

  std::array<Mesh, 5> fields;  // by color: the two `blues`, then `kPrizeColors`
  Mesh brass;
  const int rows = int(levels_.size());
  int smallPrizes = 0;
  for (int row = 0; row < rows; ++row) {
    const float width = 360.0f / float(rows), middle = width * float(row - topRow_);
    const int level = std::clamp(levels_[size_t(row)], 0, 3);
    fields[size_t(level == 0 ? smallPrizes++ % 2 : level + 1)].append(FieldMesh(middle, width));
    brass.append(RodMesh(middle + width / 2));
    brass.append(PinMesh(middle + width / 2));
  }
  for (size_t i = 0; i < fields.size(); ++i)
    addTurning(fields[i], {.color = i < 2 ? blues[i] : kPrizeColors[i - 2], .gloss = 0.2f});
  addTurning(brass, kPolished);

  // The rim. Each point of a profile is a radius and a height.
  constexpr int kSides = 128;
  const float in = kFields - 3, out = kRim;
  addFixed(Mesh::turned({{out + 2, -30}, {out + 3, 1}}, kSides), kWood);
  addFixed(Mesh::turned({{out + 3, 0}, {out + 4, 2}, {out + 2, 7}, {out - 2, 9}, {out - 6, 7}}, kSides),
           kPolished);
  addFixed(Mesh::turned({{out - 5, 6}, {out - 9, 8.5f}, {in + 10, 8.5f}, {in + 6, 6}}, kSides), kWood);
  addFixed(Mesh::turned({{in + 7, 6}, {in + 5, 9}, {in + 2, 9}, {in, 6}, {in, -1}}, kSides), kPolished);

  // The hub: rings, diamonds, and an 8-ball. The ball's spot is slightly right of and below the middle.
  constexpr int kHubSides = 72;
  addFixed(Mesh::turned({{kHub, 0}, {kHub, 6}, {kHub - 2, 8}, {kHub - 5, 8}}, kHubSides), kPolished);
  addFixed(Mesh::turned({{kHub - 4, 7}, {kHub - 6, 10}, {46, 12}, {44, 11}}, kHubSides), kWood);
  addFixed(Mesh::turned({{45, 11}, {44, 14}, {41, 14}, {39, 4}}, kHubSides), kPolished);
  addFixed(DiamondsMesh(/*count=*/24, kDiamonds, /*height=*/9, /*size=*/3), {.color = kIvory, .gloss = 0.6f});
  addFixed(DiamondsMesh(/*count=*/8, /*radius=*/50, /*height=*/12.2f, /*size=*/2.4f),
           {.color = kIvory, .gloss = 0.6f});
  constexpr float kBallRadius = 40, kBallHeight = 8;
  addFixed(DomeMesh(kBallRadius, kBallHeight, /*degrees=*/100), {.color = kBlack, .gloss = 0.97f});
  Mesh spot = DomeMesh(kBallRadius + 0.2f, /*height=*/0, /*degrees=*/25);
  const Mat4 toPlayer =
      glm::rotate(glm::rotate(Mat4(1), -9 * kDegree, Vec3(0, 0, 1)), -10 * kDegree, Vec3(1, 0, 0));
  for (auto& vertex : spot.vertices) {
    vertex.position = Vec3(toPlayer * Vec4(vertex.position, 0)) + Vec3(0, kBallHeight, 0);
    vertex.normal = Vec3(toPlayer * Vec4(vertex.normal, 0));
  }
  addFixed(spot, {.color = kIvory, .gloss = 0.9f});
}

void WheelModel::Draw(const Camera& camera) {
  if (parts_.empty() || device_ != graphicsDevice()) BuildMeshes();
  solids_.begin(camera);
  const Mat4 fixed = node().worldMatrix() * kUpright, turning = wheel->worldMatrix() * kUpright;
  for (const Part& part : parts_) solids_.draw(*part.mesh, part.turns ? turning : fixed, part.finish);
}
