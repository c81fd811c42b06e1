#pragma once

#include "pool/PoolRandom.h"
#include "pool/VSRule.h"

namespace pool {

/// 8-ball: fifteen balls in a random rack, with the 8 in the middle.
class EightBallVsRule : public VSRule {
 public:
  PoolRandom random;        // set a seed to repeat a rack
  bool IsRandomPos = true;  // false: always the same rack

  void resetBalls(std::span<PoolBall> balls) override;
};

}  // namespace pool
