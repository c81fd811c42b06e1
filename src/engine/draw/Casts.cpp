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
  float enter = -INFINITY, leave = INFINITY;  // distances along the ray
  for (int i = 0; i < 3; ++i) {
    if (std::abs(direction[i]) < 1e-8f) {  // the ray is parallel to these two sides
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

/// Like `intersectBox`, for a sphere around the origin.
std::optional<float> intersectSphere(Vec3 from, Vec3 direction, float radius) {
  // The distance t solves t² + 2bt + c = 0. `c` is negative inside the sphere.
  const float b = glm::dot(from, direction), c = glm::dot(from, from) - radius * radius;
  const float discriminant = b * b - c;
  if (c < 0 || discriminant < 0) return {};
  const float distance = -b - std::sqrt(discriminant);
  if (distance < 0) return {};
  return distance;
}

std::optional<float> intersect(const Volume& volume, Vec3 from, Vec3 direction) {
  const Node& node = volume.node();
  const Vec3 scale = node.worldScale();
  const Quat toLocal = glm::conjugate(node.worldRotation());
  const Vec3 localFrom = toLocal * (from - node.toWorld(volume.center));
  const Vec3 localDirection = toLocal * direction;
  if (auto* box = dynamic_cast<const BoxVolume*>(&volume))
    return intersectBox(localFrom, localDirection, box->size * scale * 0.5f);
  if (auto* sphere = dynamic_cast<const SphereVolume*>(&volume))
    return intersectSphere(localFrom, localDirection, sphere->radius * scale.x);
  return {};
}
}  // namespace

std::vector<Hit> castRay(const Ray& ray, float length, int layer) {
  std::vector<Hit> hits;
  const Vec3 direction = glm::normalize(ray.direction);
  for (Volume* volume : scenes().active<Volume>()) {
    if (layer >= 0 && volume->node().layer() != layer) continue;
    const auto distance = intersect(*volume, ray.origin, direction);
    if (distance && *distance <= length)
      hits.push_back({volume, ray.origin + direction * *distance, *distance});
  }
  std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
  return hits;
}
