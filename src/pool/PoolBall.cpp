#include "pool/PoolBall.h"

#include <cmath>

#include "pool/PoolHole.h"
#include "pool/PoolRule.h"

namespace pool {

bool BallPlace::IsValid() const { return id >= 0 && std::isfinite(x) && std::isfinite(y); }

void PoolBall::Update(const PoolBall& other) {
  id = other.id;
  SetPosition(other.x, other.y, other.z);
  isAvailable = other.isAvailable;
  visible = other.visible;
}

void PoolBall::Update(const BallPlace& place) {
  const bool returnsToTable = place.available && !isAvailable;
  if (returnsToTable) Reset(/*resetQuat=*/true);
  SetPosition(place.x, place.y);
  // Both flags must be equal: the simulation skips balls that aren't `visible`, but the rules count every
  // ball that is `isAvailable`.
  isAvailable = visible = place.available;
}

void PoolBall::Reset(bool resetQuat) {
  vx = vy = vz = rvx = rvy = w = z = 0;
  inHole = nullptr;
  isStartFallInHole = isEndFallInHole = isFalling = false;
  if (resetQuat) quat = {0, 0, 0, 1};  // x, y, z, w: not rotated
}

bool PoolBall::IsMoving() const { return std::fabs(vx) > 5 || std::fabs(vy) > 5; }

bool PoolBall::CheckFallOver(float t) {
  if (!isStartFallInHole || !inHole) return false;
  if (isFalling) {
    vz = vz + gravity * t;
    z = z + vz * t;
    if (z >= -3 * PoolRule::BALL_RADIUS) return false;  // the fall ends three radii below the cloth
    isStartFallInHole = false;
    isEndFallInHole = true;
    if (dg_EndInHole) dg_EndInHole();
    return true;
  }
  // The ball starts to drop when its centre is inside the pocket's circle.
  const float dx = x - inHole->x, dy = y - inHole->y;
  if (dx * dx + dy * dy < inHole->width * inHole->width / 4) {
    vz = z = 0;
    isFalling = true;
  }
  return false;
}

void PoolBall::OnPottedOver() {
  Reset(/*resetQuat=*/true);
  visible = isAvailable = false;
  SetPosition(0, 0, -150);  // below the cloth
}

}  // namespace pool
