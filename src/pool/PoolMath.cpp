#include "pool/PoolMath.h"

namespace pool {

namespace {

constexpr double kPi = 3.14159265358979323846;
constexpr double kHalfPi = kPi / 2;
// pi/2 in two parts: the first has 33 bits, so that small multiples of it are exact.
constexpr double kHalfPiHigh = 1.57079632673412561417;
constexpr double kHalfPiLow = 6.07710050650619224932e-11;

// Taylor series in z = x^2, exact to the last bit of a double for |x| <= pi/4.
double SinSeries(double x) {
  const double z = x * x;
  double sum = 0;
  for (int n = 16; n >= 2; n -= 2) sum = (1 - sum) * z / (n * (n + 1));
  return x - x * sum;
}

double CosSeries(double x) {
  const double z = x * x;
  double sum = 0;
  for (int n = 17; n >= 1; n -= 2) sum = (1 - sum) * z / (n * (n + 1));
  return 1 - sum;
}

// Returns sin(x + quarterTurns * pi/2). Subtracts the nearest multiple of pi/2 from x, because the series are
// only exact for small angles.
double SinOfShiftedAngle(double x, int quarterTurns) {
  // Such large angles are too imprecise for a useful direction. But fmod is exact, so the result is the same
  // on every device.
  if (std::fabs(x) > 1e6) x = std::fmod(x, 2 * kPi);
  const double quarters = std::floor(x / kHalfPi + 0.5);
  const double remainder = (x - quarters * kHalfPiHigh) - quarters * kHalfPiLow;
  switch ((static_cast<long long>(quarters) + quarterTurns) & 3) {
    case 0:
      return SinSeries(remainder);
    case 1:
      return CosSeries(remainder);
    case 2:
      return -SinSeries(remainder);
    default:
      return -CosSeries(remainder);
  }
}

// Returns the arc tangent for 0 <= x <= 1: the table's value for the nearest eighth, plus a series for the
// small difference.
double ArcTangent(double x) {
  static constexpr double kArcTangentOfEighths[] = {0,
                                                    0.12435499454676143503,
                                                    0.24497866312686415417,
                                                    0.35877067027057222040,
                                                    0.46364760900080611621,
                                                    0.55859931534356243597,
                                                    0.64350110879328438680,
                                                    0.71882999962162450542,
                                                    0.78539816339744830962};
  const int nearest = static_cast<int>(x * 8 + 0.5);
  const double base = nearest / 8.0;
  const double z = (x - base) / (1 + x * base);  // tangent of the small difference
  const double squared = z * z;
  double sum = 0;
  for (int n = 15; n >= 3; n -= 2) sum = squared * (1.0 / n - sum);
  return kArcTangentOfEighths[nearest] + (z - z * sum);
}

}  // namespace

float PoolMath::Sin(float radians) {
  return static_cast<float>(SinOfShiftedAngle(static_cast<double>(radians), /*quarterTurns=*/0));
}

float PoolMath::Cos(float radians) {
  return static_cast<float>(SinOfShiftedAngle(static_cast<double>(radians), /*quarterTurns=*/1));
}

float PoolMath::Atan2(float y, float x) {
  const double ay = std::fabs(static_cast<double>(y)), ax = std::fabs(static_cast<double>(x));
  double angle = 0;
  if (ay > ax) {
    angle = kHalfPi - ArcTangent(ax / ay);
  } else if (ax > 0) {
    angle = ArcTangent(ay / ax);
  }
  if (std::signbit(x)) angle = kPi - angle;
  return static_cast<float>(std::signbit(y) ? -angle : angle);
}

}  // namespace pool
