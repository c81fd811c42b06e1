#pragma once
#include <array>
#include <memory>
#include <vector>

#include "engine/draw/Renderer.h"
#include "engine/draw/SolidRenderer.h"

/// Draws the solid parts of a prize wheel: lacquered fields with brass between them, pins that push the
/// pointer, a mahogany rim, and an 8-ball as hub. Its node faces the player; lengths are design units.
class WheelModel : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, wheel, blues)
  static constexpr float kRim = 208, kFields = 178, kPins = 170, kLamps = 193, kHub = 58;

  Ref<Node> wheel;             ///< the part that turns
  std::array<Color, 2> blues;  ///< colors of the fields with small prizes, in turn

  /// `levels`: the level of each field's prize, in the table's order, clockwise. Row `first` is at the top.
  void Build(std::vector<int> levels, int first);
  void Paint(const std::array<Color, 2>& little);  ///< colors of the fields with small prizes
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
