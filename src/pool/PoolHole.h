#pragma once

#include "pool/PoolObject.h"

namespace pool {

/// A pocket: a circle around (x, y). A ball whose centre reaches it is caught.
class PoolHole : public PoolObject {
 public:
  float Radius() const { return width / 2; }
};

}  // namespace pool
