#include "ui/drag/SpringCtr.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/base/Loop.h"

SpringCtr& SpringCtr::Begin(Node& node, Vec3 place, float strength) {
  auto& spring = node.getOrAdd<SpringCtr>();
  spring.target = place;
  spring.strength = strength;
  spring.onFinished = nullptr;
  spring.setEnabled(true);
  return spring;
}

void SpringCtr::Update(float) {
  // The distance that is left shrinks by the fraction strength / 1000 in each millisecond.
  const int milliseconds = int(std::nearbyint(std::min(clockNow().realDt, 1.0f) * 1000));
  const float part = 1 - std::pow(1 - std::clamp(strength * 0.001f, 0.0f, 1.0f), float(milliseconds));
  Vec3 at = node().position();
  at += (target - at) * part;
  const Vec3 left = target - at;
  const bool arrived = glm::dot(left, left) < 0.01f;
  node().setPosition(arrived ? target : at);
  if (!arrived) return;
  setEnabled(false);
  if (auto call = std::exchange(onFinished, nullptr)) call();
}
