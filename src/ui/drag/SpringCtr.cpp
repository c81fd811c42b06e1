/*
 * Each update covers a share of the remaining distance, until the node is within 0.1 units and
 * jumps onto the target.
 */
#include "ui/drag/SpringCtr.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/base/Loop.h"

SpringCtr& SpringCtr::Begin(Node& node, Vec3 position, float strength) {
  auto& spring = node.getOrAdd<SpringCtr>();
  spring.target = position;
  spring.strength = strength;
  spring.onFinished = nullptr;
  spring.setEnabled(true);
  return spring;
}

void SpringCtr::Update(float) {
  const int milliseconds = int(std::nearbyint(std::min(clockNow().realDt, 1.0f) * 1000));
  // The power makes the speed independent of the frame rate: at strength 10, 16 ms cover 1 -
  // 0.99^16, about 15%.
  const float fraction = 1 - std::pow(1 - std::clamp(strength * 0.001f, 0.0f, 1.0f), float(milliseconds));
  Vec3 position = node().position();
  position += (target - position) * fraction;
  const Vec3 remaining = target - position;
  constexpr float kMaxSquaredDistance = 0.01f;  // of a node that has arrived
  const bool arrived = glm::dot(remaining, remaining) < kMaxSquaredDistance;
  node().setPosition(arrived ? target : position);
  if (!arrived) return;
  // Disabled before the callback runs, so that the callback can begin a new move.
  setEnabled(false);
  if (auto call = std::exchange(onFinished, nullptr)) call();
}
