#pragma once

#include <cfloat>
#include <cmath>

namespace pool {

// The devices of both players simulate each shot, and must get the same result to the last bit. So the
// compiler must not compute float expressions in a wider type.
static_assert(FLT_EVAL_METHOD == 0, "float arithmetic must be rounded to float at every operation");

/// Mathematical functions with the same result on every device, to the last bit. The results of the C
/// libraries differ between devices. Sine, cosine and arc tangent are computed in double precision, and
/// rounded to float once.
struct PoolMath {
  static constexpr float PI = 3.1415927f;
  static constexpr float Deg2Rad = 0.017453292f;
  static constexpr float Rad2Deg = 57.29578f;

  /// Angles in radians.
  static float Sin(float radians);
  static float Cos(float radians);
  /// Returns the angle of the point (x, y), from -PI to PI; 0 for (0, 0).
  static float Atan2(float y, float x);

  /// The same in degrees, which all aim angles use: 0 is along +x, 90 along +y.
  static float SinDeg(float degrees) { return Sin(degrees * Deg2Rad); }
  static float CosDeg(float degrees) { return Cos(degrees * Deg2Rad); }
  static float Atan2Deg(float y, float x) { return Atan2(y, x) * Rad2Deg; }

  static float Sqrt(float value) { return std::sqrt(value); }
  static float Clamp(float value, float min, float max) {
    return value < min ? min : value <= max ? value : max;
  }
};

}  // namespace pool
