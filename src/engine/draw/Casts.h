#pragma once
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Component.h"

/// A shape that `castRay` hits while it is enabled and its node is active.
class Volume : public Component {
 public:
  Vec3 center{0};  ///< in the node's space
};
class BoxVolume : public Volume {
 public:
  FIELDS(Volume, center, size)
  Vec3 size{1};
};
class SphereVolume : public Volume {
 public:
  FIELDS(Volume, center, radius)
  float radius = 1;
};

struct Hit {
  Ref<Volume> volume;
  Vec3 point{0};
  float distance = 0;
};
/// Returns the volumes that a ray hits, the nearest first, without those that contain the start of the ray.
/// `layer` -1: all layers.
std::vector<Hit> castRay(const Ray& ray, float length, int layer = -1);
