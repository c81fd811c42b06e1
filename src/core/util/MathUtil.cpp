/*
 * Offers angles in degrees, a weighted random choice and short forms of large numbers. Sine,
 * cosine and arc tangent go straight to PoolMath; the other methods calculate here and share only
 * the constants for thousand, million and billion.
 */
#include "core/util/MathUtil.h"

#include <fmt/format.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <glm/geometric.hpp>

#include "core/util/StrUtil.h"
#include "engine/base/Random.h"
#include "pool/PoolMath.h"

namespace {
constexpr int64_t kThousand = 1000, kMillion = kThousand * 1000, kBillion = kMillion * 1000;
}

float MathUtil::Cos(float angle) { return pool::PoolMath::CosDeg(angle); }
float MathUtil::Sin(float angle) { return pool::PoolMath::SinDeg(angle); }
float MathUtil::Atan2(float y, float x) { return pool::PoolMath::Atan2Deg(y, x); }

// Adds up the probabilities until the sum passes a random number. With {0.2, 0.5, 0.3} and 0.6,
// the sums 0.2 and 0.7 give index 1. An empty list gives -1.
int MathUtil::getRandomByProbability(std::span<const float> probabilityList) {
  const float random = randomNumbers().range(0.f, 1.f);
  float sum = 0;
  for (size_t i = 0; i < probabilityList.size(); ++i) {
    sum += probabilityList[i];
    if (random < sum) return int(i);
  }
  // Probabilities that add up to 1 may give slightly less, because of rounding.
  return std::abs(sum - 1) <= EPSILON ? int(probabilityList.size()) - 1 : -1;
}

float MathUtil::AngleAroundAxis(Vec3 dirA, Vec3 dirB, Vec3 axis) {
  // Remove the parts of both directions that are parallel to the axis.
  const float axisLengthSquared = glm::dot(axis, axis);
  // Avoids a division by zero. Without a usable axis, the directions stay as they are.
  if (axisLengthSquared >= FLT_MIN) {
    dirA -= axis * (glm::dot(dirA, axis) / axisLengthSquared);
    dirB -= axis * (glm::dot(dirB, axis) / axisLengthSquared);
  }
  const double lengthProduct = std::sqrt(double(glm::dot(dirA, dirA)) * double(glm::dot(dirB, dirB)));
  if (lengthProduct < 1e-15) return 0;  // a direction was parallel to the axis
  // Rounding may push the cosine slightly past 1, for which acos would return NaN.
  const double cosine = std::clamp(double(glm::dot(dirA, dirB)) / lengthProduct, -1.0, 1.0);
  const float angle = float(std::acos(cosine)) * pool::PoolMath::Rad2Deg;
  // From x to y around z, the cross product points along z and the result is 90; from y to x it is
  // -90.
  return glm::dot(axis, glm::cross(dirA, dirB)) < 0 ? -angle : angle;
}

std::string MathUtil::GetNumByUnit(int64_t num) {
  if (num < kThousand) return std::to_string(num);
  if (num < kMillion) return std::to_string(num / kThousand) + "K";
  // Millions continue up to 9999M, so that a number below ten billion keeps more digits than "9B"
  // would show.
  if (num < 10 * kBillion) return std::to_string(num / kMillion) + "M";
  return std::to_string(num / kBillion) + "B";
}

std::string MathUtil::GetNumByUnit_B(int64_t num) {
  constexpr int64_t kTrillion = kBillion * 1000, kKiloTrillion = kTrillion * 1000;
  if (num < kBillion) return StrUtil::GetNumWithComma(num);
  const auto [unit, name] = num < kTrillion       ? std::pair(kBillion, "B")
                            : num < kKiloTrillion ? std::pair(kTrillion, "T")
                                                  : std::pair(kKiloTrillion, "KT");
  const int64_t thousandth = unit / 1000;
  // For 1,234,567,890 the thousandth is 1,000,000 and the remainder 567,890. Twice that is more
  // than a thousandth, so 1234 becomes 1235 and the text "1.235 B".
  const bool roundsUp = num % thousandth * 2 >= thousandth;
  const int64_t rounded = num / thousandth + roundsUp;  // in thousandths of the unit
  return fmt::format("{}.{:03} {}", StrUtil::GetNumWithComma(rounded / 1000), rounded % 1000, name);
}
