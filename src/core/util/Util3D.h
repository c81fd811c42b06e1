#pragma once
#include "engine/draw/Casts.h"
#include "engine/scene/Node.h"

/// Helpers for objects in a scene. `SetItemVisible` is in Node.h.
class Util3D {
 public:
  static constexpr float Epsilon = 1e-6f;

  static bool IsActive(const Component* behavior) { return behavior && behavior->node().activeInTree(); }
  /// Moves the child to the parent's origin, without rotation and in full size.
  static void SetParent(Node& parent, Node& child);
  static void InitLocalTf(Node& node);
  /// Returns whether the point is less than one full box size away from the centre on every axis. So the
  /// region is twice as large as the box.
  static bool IsInBoxColliderBounds(const BoxVolume& collider, Vec3 pot);
  /// Converts a ball's rotation from the axes of the pool table to those of the scene.
  static Quat XYZ_2_ZNXY(const Quat& qua) { return Quat(qua.w, qua.y, qua.z, qua.x); }
};
