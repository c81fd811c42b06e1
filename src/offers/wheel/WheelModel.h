#pragma once
#include <array>
#include <memory>
#include <vector>

#include "engine/draw/Renderer.h"
#include "engine/draw/SolidRenderer.h"

/// The solid parts of a prize wheel: lacquered fields with brass between them, pins for the tongue, a
/// mahogany rim, and an 8-ball as hub. Its node faces the player; lengths are design units.
class WheelModel : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, wheel, blues)
  static constexpr float kRim = 208, kFields = 178, kPins = 170, kLamps = 193, kHub = 58;

  Ref<Node> wheel;             ///< what turns
  std::array<Color, 2> blues;  ///< of the fields that are worth little, in turn

  /// The levels of the fields, in the table's order: row r lies at r fields clockwise from `first`.
  void Build(std::vector<int> levels, int first);
  void Paint(const std::array<Color, 2>& little);  ///< the fields that are worth little
  void Draw(const Camera& camera) override;

 private:
  struct Part {
    std::unique_ptr<GpuMesh> mesh;
    Finish finish;
    bool turns;
  };
  void Make();

  std::vector<int> levels_;
  int first_ = 0;
  std::vector<Part> parts_;
  SolidRenderer solids_;
  int device_ = 0;
};
