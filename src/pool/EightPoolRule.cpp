#include "pool/EightPoolRule.h"

#include <cstdlib>
#include <utility>

namespace pool {

void EightPoolRule::InitPos() {
  constexpr float columnPitch = 98.9867f;  // 2 * BALL_RADIUS * cos(30 degrees)
  ballsPos[0] = {0, 0, -705};              // the cue ball
  int ball = 1;
  for (int column = 0; column < 5; column++) {
    for (int row = 0; row <= column; row++) {
      // In every second column, the outer balls are a little nearer to the cue ball.
      const float forward = column % 2 == 0 ? static_cast<float>(std::abs(row - column / 2)) : 0;
      const float c = static_cast<float>(column), j = static_cast<float>(row);
      ballsPos[ball++] = {-BALL_RADIUS * c + 2 * BALL_RADIUS * j - 0.5f, 0,
                          505 + c * columnPitch - 0.5f - forward};
    }
  }
  for (Vec3& pos : ballsPos) pos.x *= SIZESCALE, pos.z *= SIZESCALE;
  SwapPos();
}

// Puts the 8 in the middle, and mixes solids and stripes.
void EightPoolRule::SwapPos() {
  for (const auto& [i, j] : {std::pair{5, 8}, {2, 10}, {6, 11}, {7, 14}}) std::swap(ballsPos[i], ballsPos[j]);
}

}  // namespace pool
