#pragma once

#include "pool/PoolRandom.h"
#include "pool/VSRule.h"

namespace pool {

/// 8-ball: fifteen balls, racked anew by chance each time with the 8 in the middle.
class EightBallVsRule : public VSRule {
 public:
  PoolRandom random;        // give it a seed to repeat a rack
  bool IsRandomPos = true;  // false: always the same rack

  void resetBalls(std::span<PoolBall> balls) override;
};

}  // namespace pool
