#pragma once
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Component.h"

/// A shape that rays find. Off when `enabled()` is false or its node is not active.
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
/// Nearest first. `layer` -1: all. A volume that contains the start is ignored.
std::vector<Hit> castRay(const Ray& ray, float length, int layer = -1);
