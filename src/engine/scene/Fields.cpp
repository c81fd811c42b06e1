/*
 * Evaluates a curve, holding the first and last values outside its points.
 */
#include "engine/scene/Fields.h"

float Curve::at(float time) const {
  if (points.empty()) return time;
  if (time <= points.front().x) return points.front().y;
  for (size_t i = 1; i < points.size(); ++i) {
    const Vec2 a = points[i - 1], b = points[i];
    // Points (0, 0) and (2, 10) give 5 at time 1.
    if (time <= b.x) return b.x > a.x ? a.y + (b.y - a.y) * (time - a.x) / (b.x - a.x) : b.y;
  }
  return points.back().y;
}
