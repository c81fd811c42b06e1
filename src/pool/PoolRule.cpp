/*
 * Supplies the fixed geometry of the table and decides where a ball can be put on it. The flag
 * smallPockets_ selects the constants that resetBlockers, resetHoles and getHolePos read. The
 * first two copy them into the table's objects, while canPut reads them afresh through getHolePos,
 * so after a change of the flag the two disagree until the table is reset. canPut only answers a
 * question; putBall changes a ball, first through PlaceBall and then by a search along x.
 */
#include "pool/PoolRule.h"

#include <cmath>
#include <limits>

namespace pool {

namespace {

struct Segment {
  float x0, y0, x1, y1;
};

// The index is the cushion's id in onHitBlocker. The order affects the result of a shot: of two contacts at
// the same time, the contact with the lower id happens first.
constexpr Segment kSmallPocketBlockers[] = {
    // the rails' outer edge
    {-1085, 595, 1085, 595},
    {1085, 595, 1085, -595},
    {1085, -595, -1085, -595},
    {-1085, -595, -1085, 595},
    // the six cushions
    {-927.5f, 495.3f, -75.1f, 495.3f},
    {75.1f, 495.3f, 927.5f, 495.3f},
    {990.6f, 432.2f, 990.6f, -432.2f},
    {927.5f, -495.3f, 75.1f, -495.3f},
    {-75.1f, -495.3f, -927.5f, -495.3f},
    {-990.6f, -432.2f, -990.6f, 432.2f},
    // the pockets' jaws
    {-990.6f, 432.2f, -1041.1f, 472.3f},
    {-927.5f, 495.3f, -967.6f, 545.8f},
    {-75.1f, 495.3f, -42.5f, 547.9f},
    {75.1f, 495.3f, 42.5f, 547.9f},
    {927.5f, 495.3f, 967.6f, 545.8f},
    {990.6f, 432.2f, 1041.1f, 472.3f},
    {990.6f, -432.2f, 1041.1f, -472.3f},
    {927.5f, -495.3f, 967.6f, -545.8f},
    {75.1f, -495.3f, 42.5f, -547.9f},
    {-75.1f, -495.3f, -42.5f, -547.9f},
    {-927.5f, -495.3f, -967.6f, -545.8f},
    {-990.6f, -432.2f, -1041.1f, -472.3f},
};

// In the order of kSmallPocketBlockers.
constexpr Segment kBigPocketBlockers[] = {
    {-1085, 595, 1085, 595},
    {1085, 595, 1085, -595},
    {1085, -595, -1085, -595},
    {-1085, -595, -1085, 595},
    {-917.1f, 495.3f, -75.1f, 495.3f},
    {75.1f, 495.3f, 917.1f, 495.3f},
    {990.6f, 421.8f, 990.6f, -421.8f},
    {917.1f, -495.3f, 75.1f, -495.3f},
    {-75.1f, -495.3f, -917.1f, -495.3f},
    {-990.6f, -421.8f, -990.6f, 421.8f},
    {-990.6f, 421.8f, -1041.1f, 472.3f},
    {-917.1f, 495.3f, -967.6f, 545.8f},
    {-75.1f, 495.3f, -44.7f, 547.9f},
    {75.1f, 495.3f, 44.7f, 547.9f},
    {917.1f, 495.3f, 967.6f, 545.8f},
    {990.6f, 421.8f, 1041.1f, 472.3f},
    {990.6f, -421.8f, 1041.1f, -472.3f},
    {917.1f, -495.3f, 967.6f, -545.8f},
    {75.1f, -495.3f, 44.7f, -547.9f},
    {-75.1f, -495.3f, -44.7f, -547.9f},
    {-917.1f, -495.3f, -967.6f, -545.8f},
    {-990.6f, -421.8f, -1041.1f, -472.3f},
};

struct Circle {
  float x, y, radius;
};

// The index is the pocket's id: clockwise from the corner at -x, +y.
constexpr Circle kSmallPockets[] = {{-1025.6f, 530.3f, 60}, {0, 537.8f, 42.5f},  {1025.6f, 530.3f, 60},
                                    {1025.6f, -530.3f, 60}, {0, -537.8f, 42.5f}, {-1025.6f, -530.3f, 60}};
// Only the radius of the two middle pockets differs from kSmallPockets. The corners get wider
// through kBigPocketBlockers, whose long cushions end at 917.1 instead of 927.5.
constexpr Circle kBigPockets[] = {{-1025.6f, 530.3f, 60}, {0, 537.8f, 44.7f},  {1025.6f, 530.3f, 60},
                                  {1025.6f, -530.3f, 60}, {0, -537.8f, 44.7f}, {-1025.6f, -530.3f, 60}};

float SquaredDistance(const PoolObject& object, float x, float y) {
  const float dx = object.x - x, dy = object.y - y;
  return dx * dx + dy * dy;
}

// The default context. All rules can share it, because it has no state.
PoolContext& EmptyContext() {
  static PoolContext context;
  return context;
}

}  // namespace

PoolRule::PoolRule() : context_(&EmptyContext()) {}

// Null selects the shared default, so context_ is never null and Context() can dereference it.
void PoolRule::SetContext(PoolContext* context) { context_ = context ? context : &EmptyContext(); }

void PoolRule::resetBlockers(std::span<PoolBlocker> blockers) const {
  // Both arrays must have the same length. Otherwise the conditional would yield a pointer, and
  // std::size would not compile.
  const auto& table = smallPockets_ ? kSmallPocketBlockers : kBigPocketBlockers;
  for (size_t k = 0; k < blockers.size() && k < std::size(table); k++) {
    blockers[k].id = static_cast<int>(k);
    blockers[k].setLinePosition(table[k].x0, table[k].y0, table[k].x1, table[k].y1);
  }
}

void PoolRule::resetHoles(std::span<PoolHole> holes) const {
  const auto& table = smallPockets_ ? kSmallPockets : kBigPockets;
  for (size_t h = 0; h < holes.size() && h < std::size(table); h++) {
    holes[h].id = static_cast<int>(h);
    holes[h].SetPosition(table[h].x, table[h].y);
    // SetSize takes the diameter, which PoolHole::Radius halves again: 60 is stored as 120.
    holes[h].SetSize(table[h].radius * 2, table[h].radius * 2);
  }
}

Vec3 PoolRule::getHolePos(int id) const {
  if (id < 0 || id >= getHoleCount()) return {};
  const Circle& pocket = (smallPockets_ ? kSmallPockets : kBigPockets)[id];
  return {pocket.x, pocket.y, pocket.radius};
}

// `ind` must be a valid index even for a ball that is out of play, because its radius is read
// below. Its own position is ignored.
bool PoolRule::canPut(std::span<const PoolBall> balls, int ind, float x, float y) const {
  constexpr float r = BALL_RADIUS;
  constexpr Corners in = insideTableCorners;
  // The centre may be at most 990.6 - 28.575 = 962.025 from the middle along x, and 466.725 along
  // y.
  if (x - r < in.left || r + x > in.right || r + y > in.top || y - r < in.bottom) return false;

  for (int i = 0; i < static_cast<int>(balls.size()); i++) {
    // 4 * r * r is the square of the ball diameter, 57.15. The comparison is strict, so a distance
    // of exactly one diameter passes.
    if (i != ind && balls[i].isAvailable && 4 * r * r > SquaredDistance(balls[i], x, y)) return false;
  }
  // The cushion check alone is not enough at the middle pockets. With the big pockets, (0, 466) is
  // inside the cushions, but only 71.8 from the pocket's centre, less than 28.575 + 44.7 = 73.275.
  for (int h = 0; h < getHoleCount(); h++) {
    const Vec3 hole = getHolePos(h);
    const float dx = x - hole.x, dy = y - hole.y;
    const float minDistance = balls[ind].scale + hole.z;  // both radii
    if (dx * dx + dy * dy < minDistance * minDistance) return false;
  }
  return true;
}

void PoolRule::PlaceBall(PoolBall& ball, float x, float y) {
  ball.Reset(/*resetQuat=*/true);
  // PoolTable moves only balls that have both flags set.
  ball.visible = ball.isAvailable = true;
  ball.SetPosition(x, y);
}

void PoolRule::putBall(std::span<PoolBall> balls, int ind, float basex, float basey, bool ignoreOtherBalls) {
  // Placed before the search, so that the ball stays at the base position if no candidate is
  // accepted.
  PlaceBall(balls[ind], basex, basey);
  if (ignoreOtherBalls) return;

  constexpr float minDistance = 2 * BALL_RADIUS + 1;
  constexpr float minSquaredDistance = minDistance * minDistance;
  const int count = static_cast<int>(balls.size());
  // Tests only x, because y stays at basey. `ignored` is the ball that x was computed from: its
  // distance is the minimum by construction, and rounding could make it seem too close.
  const auto isFree = [&](float x, int ignored) {
    for (int i = 0; i < count; i++) {
      if (i == ind || i == ignored || !balls[i].isAvailable) continue;
      if (SquaredDistance(balls[i], x, basey) < minSquaredDistance) return false;
    }
    return true;
  };
  if (isFree(basex, /*ignored=*/-1)) return;

  // The nearest free position is 1 mm from another ball, so it is enough to try both sides of each ball.
  float bestDistance = std::numeric_limits<float>::max();
  for (int j = 0; j < count; j++) {
    if (j == ind || !balls[j].isAvailable) continue;
    const float dy = balls[j].y - basey;
    // Pythagoras: the offset along x that makes the distance 58.15. For a ball 30 mm away along y,
    // it is sqrt(3381.4 - 900), about 49.8.
    const float squaredOffset = minSquaredDistance - dy * dy;
    // This ball is too far away along y to block any x, and the root would not be real.
    if (squaredOffset < 0) continue;
    const float offset = std::sqrt(squaredOffset);
    for (const float x : {balls[j].x + offset, balls[j].x - offset}) {
      // These limits are beyond the cushions. They must stay, because the opponent's game uses the same
      // limits.
      if (x < BALL_RADIUS - 1225 || x > 1217 - BALL_RADIUS) continue;
      const float distance = std::fabs(x - basex);
      // On a tie, the candidate found first stays: the lower ball number, and the +x side before
      // the -x side. So the order of both loops affects the result.
      if (distance >= bestDistance || !isFree(x, j)) continue;
      bestDistance = distance;
      // Moving the ball during the search doesn't disturb it: both loops skip `ind`, and distances
      // are measured from basex.
      balls[ind].x = x;
    }
  }
}

}  // namespace pool
