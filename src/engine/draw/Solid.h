#pragma once
#include <array>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/draw/Renderer.h"
#include "engine/draw/SolidRenderer.h"

/// "Turned" is a round shape, such as a cup or the leg of a table.
enum class SolidShape { Box, Capsule, Turned };
constexpr std::array<std::string_view, 3> kSolidShapes = {"Box", "Capsule", "Turned"};
constexpr std::span<const std::string_view> EnumNames(SolidShape) { return kSolidShapes; }

/// A solid shape, lit by `SolidRenderer::lamp`. Several solids can form an object, such as a figure.
/// An example is this thin stand with a wide foot:
///   { "type": "Solid", "shape": "Turned", "profile": [[0.2, 0], [0.03, 0.05], [0.03, 1.6]],
///     "color": "#C8963C", "metal": 1 }
class Solid : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, shape, size, round, profile, color, gloss, metal, grain, glow, drawOrder)
  SolidShape shape = SolidShape::Box;
  Vec3 size{1};               ///< for a capsule: x is the radius, y the length without the round ends
  float round = 0.02f;        ///< radius of a box's edges
  std::vector<Vec2> profile;  ///< for "Turned": (radius, height) from bottom to top, see `Mesh::turned`
  Color color;
  float gloss = 0.5f, metal = 0, grain = 0, glow = 0;  ///< as in `Finish`

  void Draw(const Camera& camera) override;

 private:
  std::unique_ptr<GpuMesh> mesh_;
  int device_ = 0;  // the `graphicsDevice` that `mesh_` belongs to
};
