#include "pool/PoolRandom.h"

#include <random>

namespace pool {

PoolRandom::PoolRandom() {
  std::random_device device;
  state_ = static_cast<uint64_t>(device()) << 32 | device();
}

// SplitMix64: works with every seed, also with 0 and with consecutive seeds.
uint32_t PoolRandom::Next() {
  state_ += 0x9E3779B97F4A7C15u;
  uint64_t z = state_;
  z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9u;
  z = (z ^ (z >> 27)) * 0x94D049BB133111EBu;
  return static_cast<uint32_t>((z ^ (z >> 31)) >> 32);
}

int PoolRandom::Range(int min, int max) {
  if (max <= min) return min;
  const uint64_t span = static_cast<uint64_t>(static_cast<int64_t>(max) - min);
  return min + static_cast<int>(span * Next() >> 32);
}

// 24 random bits, because a float can represent all of these numbers exactly.
float PoolRandom::value() { return static_cast<float>(Next() >> 8) / 16777215.0f; }

}  // namespace pool
