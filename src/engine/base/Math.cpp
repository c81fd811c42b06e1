#include "engine/base/Math.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;
}

Quat fromEuler(Vec3 degrees) {
  // Rotates about z (roll) first, then about x (pitch), then about y (yaw). The formulas are those for
  // right-handed axes. In our left-handed axes they turn yaw from +z toward +x and positive pitch downward,
  // as we need it.
  const auto about = [](float angle, Vec3 axis) {
    const float half = angle * kRadiansPerDegree / 2;
    return Quat(std::cos(half), std::sin(half) * axis.x, std::sin(half) * axis.y, std::sin(half) * axis.z);
  };
  return about(degrees.y, {0, 1, 0}) * about(degrees.x, {1, 0, 0}) * about(degrees.z, {0, 0, 1});
}

Vec3 toEuler(const Quat& q) {
  const float sinPitch = std::clamp(2 * (q.w * q.x - q.y * q.z), -1.0f, 1.0f);
  if (std::abs(sinPitch) > 0.99999f)  // straight up or down: yaw and roll turn about the same axis
    return {std::copysign(90.0f, sinPitch), 2 * std::atan2(q.y, q.w) / kRadiansPerDegree, 0};
  return {std::asin(sinPitch) / kRadiansPerDegree,
          std::atan2(2 * (q.x * q.z + q.w * q.y), 1 - 2 * (q.x * q.x + q.y * q.y)) / kRadiansPerDegree,
          std::atan2(2 * (q.x * q.y + q.w * q.z), 1 - 2 * (q.x * q.x + q.z * q.z)) / kRadiansPerDegree};
}
