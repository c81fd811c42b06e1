#pragma once

#include <array>

#include "pool/PoolObject.h"

namespace pool {

/// The 8-ball rack of an older table, in the coordinates of the 3D scene: the table's long axis is z. Its
/// sizes and its scale are not those of PoolRule.
class EightPoolRule {
 public:
  static constexpr float SIZESCALE = 0.01749781146645546f;  // scene units per mm
  static constexpr float BALL_RADIUS = 57.15f;              // mm; twice the radius in PoolRule

  /// Racks the balls, the 8 in the middle.
  void InitPos();

  int GetBallCount() const { return static_cast<int>(ballsPos.size()); }
  const std::array<Vec3, 16>& GetBallPos() const { return ballsPos; }
  Vec3 GetBallPot(int i) const { return ballsPos.at(i); }  ///< the position of ball `i`

 private:
  void SwapPos();

  std::array<Vec3, 16> ballsPos{};
};

}  // namespace pool
