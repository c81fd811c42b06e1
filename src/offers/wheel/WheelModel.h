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
  /// Radii. `kDiamonds`: of the diamonds in the rim. The lamps (`SlotLightCtr`) are between them.
  static constexpr float kRim = 208, kFields = 178, kPins = 170, kDiamonds = 193, kHub = 58;

  Ref<Node> wheel;             ///< the part that turns
  std::array<Color, 2> blues;  ///< the two colors that alternate on the fields with small prizes

  /// Sets the fields. `levels`: the level of each field's prize (0: small, 3: best), clockwise in the order
  /// of the table. The field of row `topRow` is at the top.
  void Build(std::vector<int> levels, int topRow);
  void SetSmallPrizeColors(const std::array<Color, 2>& colors);
  void Draw(const Camera& camera) override;

 private:
  struct Part {
    std::unique_ptr<GpuMesh> mesh;
    Finish finish;
    bool turns;  ///< with the wheel
  };
  void BuildMeshes();

  std::vector<int> levels_;
  int topRow_ = 0;
  std::vector<Part> parts_;  ///< empty: must be built
  SolidRenderer solids_;
  int device_ = 0;  ///< graphics device of `parts_`: for a new device, the parts are built again
};
