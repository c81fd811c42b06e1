/*
 * Overwrites the stored shot and stamps it with the device's clock, but leaves `comb` and
 * `isFirstShoot` as they were.
 */
#include "data/match/ShootData.h"

#include "core/time/TimeUtil.h"

void RecordShootData::Update(float newStrength, float newSpx, float newSpy, float newAimAngle,
                             std::vector<BallState> newBalls) {
  strength = newStrength;
  spx = newSpx;
  spy = newSpy;
  aimAngle = newAimAngle;
  poolBalls = std::move(newBalls);
  shootTime = TimeUtil::CurrentTimeMills();
}
