#pragma once

#include "pool/PoolObject.h"

namespace pool {

/// Converts positions between the table (mm) and the 3D scene. The scene's x is the table's y, its y is the
/// height, and its z is the table's x.
struct PoolEngineMiddleware {
  static constexpr float ENGINE_2_REAL_SCALE = 0.1f;  // scene units per mm
  static constexpr float REAL_2_ENGINE_SCALE = 10;    // mm per scene unit

  /// Table position to scene position.
  static Vec3 Engine2Real_Pos(Vec3 table) {
    return {table.y * ENGINE_2_REAL_SCALE, table.z * ENGINE_2_REAL_SCALE, table.x * ENGINE_2_REAL_SCALE};
  }

  /// Scene position to table position.
  static Vec3 Real2Engine_Pos(Vec3 scene) {
    return {scene.z * REAL_2_ENGINE_SCALE, scene.x * REAL_2_ENGINE_SCALE, scene.y * REAL_2_ENGINE_SCALE};
  }
};

}  // namespace pool
