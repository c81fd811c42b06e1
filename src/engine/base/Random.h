#pragma once
#include <cstdint>
#include <random>

/// The game's random numbers. The option `--seed` makes them repeatable.
class Random {
 public:
  void seed(uint64_t value) { engine_.seed(value); }
  /// Returns a number from `low` to `high`, both included.
  float range(float low, float high) {
    return low + (high - low) * float(double(engine_()) / double(std::mt19937_64::max()));
  }
  /// Returns a number from `low` to `high` - 1, or `low` when `high` isn't larger.
  int range(int low, int high) {
    return high <= low ? low : int(low + int64_t(engine_() % uint64_t(int64_t(high) - low)));
  }

 private:
  std::mt19937_64 engine_{std::random_device{}()};
};

inline Random& randomNumbers() {
  static Random& instance = *new Random;
  return instance;
}
