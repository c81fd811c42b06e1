#pragma once
#include "engine/draw/Casts.h"
#include "engine/scene/Node.h"

/// Helpers for what stands in a scene. `SetItemVisible` is beside the nodes.
class Util3D {
 public:
  static constexpr float Epsilon = 1e-6f;

  static bool IsActive(const Component* behavior) { return behavior && behavior->node().activeInTree(); }
  /// At the parent's origin, upright, full size.
  static void SetParent(Node& parent, Node& child);
  static void InitLocalTf(Node& node);
  /// Within one full size of the centre on every axis: a region twice the box, so that the cue fades in time.
  static bool IsInBoxColliderBounds(const BoxVolume& collider, Vec3 pot);
  /// A ball's rotation on the pool table, in the axes of the scene.
  static Quat XYZ_2_ZNXY(const Quat& qua) { return Quat(qua.w, qua.y, qua.z, qua.x); }
};
