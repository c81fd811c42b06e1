#pragma once

#include <cstdint>

namespace pool {

/// Random numbers for the 8-ball racks and for the computer opponent's shots. The rule and each opponent have
/// their own generators, so the same seeds repeat a whole match.
class PoolRandom {
 public:
  /// Starts with a random seed.
  PoolRandom();
  explicit PoolRandom(uint64_t seed) : state_(seed) {}

  /// Returns an integer from min up to, but not including, max.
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
