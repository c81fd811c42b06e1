#include "engine/draw/Casts.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <optional>

#include "engine/scene/Scenes.h"

namespace {
/// Returns the distance along a ray to a box around the origin, or nothing when the ray misses the box or
/// starts inside.
std::optional<float> intersectBox(Vec3 from, Vec3 direction, Vec3 half) {
  float enter = -INFINITY, leave = INFINITY;
  for (int i = 0; i < 3; ++i) {
    if (std::abs(direction[i]) < 1e-8f) {
      if (std::abs(from[i]) > half[i]) return {};
      continue;
    }
    float a = (-half[i] - from[i]) / direction[i], b = (half[i] - from[i]) / direction[i];
    if (a > b) std::swap(a, b);
    enter = std::max(enter, a);
    leave = std::min(leave, b);
  }
  if (enter > leave || enter < 0) return {};
  return enter;
}

std::optional<float> intersectSphere(Vec3 from, Vec3 direction, float radius) {
  const float b = glm::dot(from, direction), c = glm::dot(from, from) - radius * radius;
  const float d = b * b - c;
  if (c < 0 || d < 0) return {};
  const float at = -b - std::sqrt(d);
  if (at < 0) return {};
  return at;
}

std::optional<float> meet(const Volume& volume, Vec3 from, Vec3 direction) {
  const Node& node = volume.node();
  const Vec3 size = node.worldScale();
  const Quat back = glm::conjugate(node.worldRotation());
  const Vec3 local = back * (from - node.toWorld(volume.center)), along = back * direction;
  if (auto* box = dynamic_cast<const BoxVolume*>(&volume))
    return intersectBox(local, along, box->size * size * 0.5f);
  if (auto* sphere = dynamic_cast<const SphereVolume*>(&volume))
    return intersectSphere(local, along, sphere->radius * size.x);
  return {};
}
}  // namespace

std::vector<Hit> castRay(const Ray& ray, float length, int layer) {
  std::vector<Hit> hits;
  const Vec3 along = glm::normalize(ray.direction);
  for (Volume* volume : scenes().active<Volume>()) {
    if (layer >= 0 && volume->node().layer() != layer) continue;
    const auto at = meet(*volume, ray.origin, along);
    if (at && *at <= length) hits.push_back({volume, ray.origin + along * *at, *at});
  }
  std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
  return hits;
}
