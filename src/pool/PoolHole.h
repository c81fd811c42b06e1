#pragma once

#include "pool/PoolObject.h"

namespace pool {

/// A pocket: a circle around (x, y). It catches a ball when the centre of the ball reaches the circle.
class PoolHole : public PoolObject {
 public:
  float Radius() const { return width / 2; }
};

}  // namespace pool
