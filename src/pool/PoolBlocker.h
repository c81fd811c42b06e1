#pragma once

#include "pool/PoolEngineMiddleware.h"
#include "pool/PoolObject.h"

namespace pool {

/// A cushion: a straight segment that balls bounce off on both sides.
class PoolBlocker : public PoolObject {
 public:
  float x0 = 0, y0 = 0, x1 = 0, y1 = 0;

  void setLinePosition(float fromX, float fromY, float toX, float toY) {
    x0 = fromX, y0 = fromY, x1 = toX, y1 = toY;
  }

  /// The end points in the 3D scene, at the height of the cloth.
  Vec3 MapPot2Real_Start() const { return PoolEngineMiddleware::Engine2Real_Pos({x0, y0, 0}); }
  Vec3 MapPot2Real_End() const { return PoolEngineMiddleware::Engine2Real_Pos({x1, y1, 0}); }
};

}  // namespace pool
