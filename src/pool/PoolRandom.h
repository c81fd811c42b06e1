#pragma once

#include <cstdint>

namespace pool {

/// Chance at the table: random racks, the computer's errors. Each rule and each opponent owns one, so a seed
/// repeats a whole match.
class PoolRandom {
 public:
  /// Starts somewhere else each time.
  PoolRandom();
  explicit PoolRandom(uint64_t seed) : state_(seed) {}

  /// An integer from min up to, but not including, max.
  int Range(int min, int max);
  /// Uniform in [0, 1].
  float value();
  /// Uniform between min and max.
  float Between(float min, float max) { return min + (max - min) * value(); }

 private:
  uint32_t Next();

  uint64_t state_;
};

}  // namespace pool
