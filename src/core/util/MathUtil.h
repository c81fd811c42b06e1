#pragma once
#include <algorithm>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>

#include "engine/base/Math.h"

/// Angles are degrees. Sine, cosine and arc tangent are those of the pool table, the same to the bit on every
/// device.
class MathUtil {
 public:
  static constexpr float EPSILON = 1e-5f;

  /// A number from outside, brought to where the game can still add and multiply it: far beyond what anybody
  /// wins, yet the sum of three counts fits.
  template <class T>
  static constexpr T ClampToRange(T value) {
    constexpr T most = std::floating_point<T> ? T(1e6) : sizeof(T) > 4 ? T(1e15) : T(7e8);
    return std::clamp(value, -most, most);
  }

  static float Cos(float angle);
  static float Sin(float angle);
  static float Atan2(float y, float x);  ///< -180 to 180

  /// The index drawn by weight; -1 when the weights add up to less than 1 and chance fell beyond them.
  static int getRandomByProbability(std::span<const float> probabilityList);
  /// From `dirA` to `dirB` as seen around the axis; signed.
  static float AngleAroundAxis(Vec3 dirA, Vec3 dirB, Vec3 axis);

  /// Coins in short: 999, 1K, 999K, 1M, 9999M, 10B. Cut, not rounded.
  static std::string GetNumByUnit(int64_t num);
  /// Winnings: 999,999,999, then 1.235 B, 1.235 T, 1.235 KT.
  static std::string GetNumByUnit_B(int64_t num);
};
