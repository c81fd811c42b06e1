#pragma once
#include <algorithm>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>

#include "engine/base/Math.h"

/// Angles are in degrees. Sine, cosine and arc tangent are those of the pool table, which give exactly the
/// same results on every device.
class MathUtil {
 public:
  static constexpr float EPSILON = 1e-5f;

  /// Limits a number from the server or the disk, so that calculations with it don't overflow. The limit is
  /// far above all real values, and the sum of three limited numbers still fits into the type.
  template <class T>
  static constexpr T ClampToSafeRange(T value) {
    constexpr T limit = std::floating_point<T> ? T(1e6) : sizeof(T) > 4 ? T(1e15) : T(7e8);
    return std::clamp(value, -limit, limit);
  }

  static float Cos(float angle);
  static float Sin(float angle);
  static float Atan2(float y, float x);  ///< -180 to 180

  /// Returns a random index; the list contains the probability of each. Returns -1 if the probabilities add
  /// up to less than 1 and none of them was hit.
  static int getRandomByProbability(std::span<const float> probabilityList);
  /// Returns the angle from `dirA` to `dirB` around the axis, -180 to 180. 0 if a direction is parallel to
  /// the axis.
  static float AngleAroundAxis(Vec3 dirA, Vec3 dirB, Vec3 axis);

  /// Formats coins briefly: 999, 1K, 999K, 1M, 9999M, 10B. Rounds down.
  static std::string GetNumByUnit(int64_t num);
  /// Formats winnings: 999,999,999, then 1.235 B, 1.235 T, 1.235 KT.
  static std::string GetNumByUnit_B(int64_t num);
};
