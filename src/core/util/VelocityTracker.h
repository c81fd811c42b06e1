#pragma once
#include <array>

#include "engine/base/Math.h"

/// Measures the mean speed of a finger over its last ten moves, in the unit of `delta` per second.
class VelocityTracker {
 public:
  static constexpr int sampleSize = 10;
  double lastTime = 0;  ///< seconds

  void Start(double timeStamp) {
    samples_ = {};
    numSamples_ = 0;
    lastTime = timeStamp;
  }
  void Update(Vec2 delta, double timeStamp) {
    samples_[size_t(numSamples_++ % sampleSize)] = {delta.x, delta.y, float(timeStamp - lastTime)};
    lastTime = timeStamp;
  }
  float GetVelocityX() const { return Velocity().x; }
  float GetVelocityY() const { return Velocity().y; }

 private:
  Vec2 Velocity() const {
    Vec3 sum{0};  // x, y, time; unused samples are 0
    for (const Vec3& sample : samples_) sum += sample;
    return sum.z == 0 ? Vec2(0) : Vec2(sum.x, sum.y) / sum.z;
  }
  std::array<Vec3, sampleSize> samples_{};
  int numSamples_ = 0;
};
