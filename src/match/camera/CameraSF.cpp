#include "match/camera/CameraSF.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/scene/Node.h"
#include "engine/ui/Panel.h"

namespace {
/// Returns which fraction of the remaining distance to move in this step. A movement with `rate` has nearly
/// ended after 4 / rate seconds.
float StepFraction(float rate, float dt) { return std::clamp(rate * dt, 0.0f, 1.0f); }
/// Returns the angle after a fraction of the shortest turn between two angles.
float TurnToward(float from, float to, float fraction) {
  return from + std::remainder(to - from, 360.0f) * fraction;
}
}  // namespace

Camera& CameraSF::camera() const { return *lens->node().get<Camera>(); }

void CameraSF::IdealPitch(float degrees) { idealPitch = std::clamp(degrees, minPitch, maxPitch); }

bool CameraSF::OnDrag(Vec2 pixels) {
  constexpr float kDegreesPerUnit = 0.009f;
  const Vec2 units = pixels * UIRoot::unitsPerPixel();  // independent of the window's size
  idealYaw += units.x * yawSensitivity * kDegreesPerUnit;
  IdealPitch(idealPitch - units.y * pitchSensitivity * kDegreesPerUnit);
  return true;
}

void CameraSF::RotateCamareY(float amount) { idealYaw += amount * 0.04f; }

void CameraSF::InitCameraDir(float angleY) {
  idealYaw = yaw = angleY;
  isPlaced = false;
  // The lens may still be where it watched the balls of the last shot. A step of 1 s is long enough to bring
  // it back.
  lens->Apply(*this, {}, /*dt=*/1);
}

void CameraSF::SetAngle(float pitch_, float yaw_, bool fine) {
  isFineAdjust = fine;
  target_IdealPitch = pitch_;
  // Takes the shorter turn, even if one of the two cameras has turned around several times.
  target_IdealYaw = TurnToward(idealYaw, yaw_, /*fraction=*/1);
  smoothToTargetAngle = true;
}

void CameraSF::_Reset() {
  yaw = idealYaw = 0;
  pitch = idealPitch = 32.75f;
  node().setEuler({pitch, yaw, 0});
  node().setPosition({-6.2f, 82.5f, -10});
  isPlaced = true;
  smoothToTargetAngle = false;
}

void CameraSF::FollowOpponentsView(float dt) {
  if (!smoothToTargetAngle) return;
  constexpr float kRate = 4;
  const float fraction = StepFraction(kRate, dt);
  IdealPitch(idealPitch + (target_IdealPitch - idealPitch) * fraction);
  const float turn = (target_IdealYaw - idealYaw) * fraction;
  idealYaw += turn;
  if (isFineAdjust && onFineTurn) onFineTurn(turn);
  if (std::abs(target_IdealPitch - idealPitch) < 0.005f && std::abs(target_IdealYaw - idealYaw) < 0.005f)
    FinishNetSmooth();
}

void CameraSF::FinishNetSmooth() {
  if (!std::exchange(smoothToTargetAngle, false)) return;
  IdealPitch(target_IdealPitch);
  idealYaw = target_IdealYaw;
}

float CameraSF::Steepness() const {
  const float t = std::clamp((pitch - minPitch) / (maxPitch - minPitch), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);  // changes slowly near both limits
}

Vec3 CameraSF::PositionForTarget() const {
  // From high up, the camera looks at the middle of the table, not at the ball. While a player aims, it looks
  // a little further ahead.
  constexpr float kFurtherAhead = 20;  // scene units
  const Vec3 ahead = fromEuler({0, yaw, 0}) * Vec3(0, 0, 1);
  Vec3 toMiddle{-target.x, 0, -target.z};
  if (const float length = glm::length(toMiddle); !dynamicFollow && length > 1e-5f) {
    // If `toMiddle` points ahead, it gets longer. If it points back to the camera, it gets shorter.
    const bool isMiddleAhead = glm::dot(toMiddle, ahead) >= 0;
    toMiddle *= 1 + (isMiddleAhead ? kFurtherAhead : -kFurtherAhead) / length;
  }
  const float steepness = Steepness();
  const Vec3 panOffset = ahead * glm::dot(toMiddle, ahead) * steepness;
  constexpr float kFlatDistance = 40, kSteepDistance = 220;  // at minPitch and at maxPitch
  const float distance =
      std::clamp(kFlatDistance + (kSteepDistance - kFlatDistance) * steepness, minDistance, maxDistance);
  return target + panOffset - fromEuler({pitch, yaw, 0}) * Vec3(0, 0, distance);
}

void CameraSF::Apply(float dt, std::span<const Vec3> watched) {
  FollowOpponentsView(dt);
  const Vec3 lag = isPlaced ? Focus() - target : Vec3(0);
  const float oldYaw = yaw;
  yaw = TurnToward(yaw, idealYaw, StepFraction(smoothOrbitSpeed, dt));
  constexpr float kAboveCue = 12;  // degrees
  const float lowestPitch = cueTilt > 0 ? std::min(cueTilt + kAboveCue, maxPitch) : minPitch;
  pitch = TurnToward(pitch, std::max(idealPitch, lowestPitch), StepFraction(smoothOrbitSpeed, dt));
  node().setEuler({pitch, yaw, 0});
  // `yaw` and `pitch` are already smooth. So kFollowRate delays only the movement to a new target, not the
  // turns.
  constexpr float kFollowRate = 2;
  const Vec3 newLag = fromEuler({0, yaw - oldYaw, 0}) * lag * (1 - StepFraction(kFollowRate, dt));
  node().setPosition(PositionForTarget() + newLag);
  isPlaced = true;
  lens->Apply(*this, watched, dt);
}
