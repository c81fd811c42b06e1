#include "workbench/follow/CameraSmoothFollow.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

#include "core/log/Debuger.h"
#include "core/util/MathUtil.h"
#include "engine/base/Loop.h"

namespace {
constexpr Vec3 kUp{0, 1, 0};
constexpr float kMinAngleFromUp = 100, kMaxAngleFromUp = 170;  // degrees between up and the view direction
constexpr float kTurnSpeed = 3;                                // degrees per second for each dragged pixel

/// Returns which fraction of a remaining distance or angle to cover in this step. `speed`: the distance per
/// second, relative to the remaining distance.
float StepFraction(float speed, float dt) { return std::clamp(speed * dt, 0.0f, 1.0f); }
/// Returns the shorter turn between two angles: -180 to 180 degrees.
float AngleDifference(float from, float to) { return std::remainder(to - from, 360.0f); }
}  // namespace

// ---- the finger

void ScreenDrag::OnFling(float velocityX, float velocityY) {
  isStartFling = true;
  flingVector2 = {std::clamp(velocityX, -maxVelocity, maxVelocity),
                  std::clamp(velocityY, -maxVelocity, maxVelocity)};
}

void CameraSmoothFollowTarget::OnPress(bool down) {
  drag.isOnDrageScreen = false;
  if (down) {
    dragSpeed_ = Vec2(0);
    OnTouchDown();
  } else if (dragSpeed_ != Vec2(0)) {
    OnFling(dragSpeed_.x, dragSpeed_.y);
  }
}

bool CameraSmoothFollowTarget::OnDrag(Vec2 pixels) {
  drag.isOnDrageScreen = true;
  drag.dragDelta = pixels;
  dragSpeed_ = pixels / std::max(clockNow().realDt, 1e-3f);
  return true;
}

// ---- the camera

void CameraSmoothFollow::Start() {
  ComputeViewRaduis();
  distance = preferDistance;
  height = preferHeight;
  SetInitCameraDir();
}

void CameraSmoothFollow::SetFollowTarget(Node* followed, bool followPlayer, bool byTargetDir) {
  target = followed;
  isFollowPlayer = followPlayer;
  isFollowTargetByTargetDir = byTargetDir;
}

Vec3 CameraSmoothFollow::LookPoint() const {
  return isFollowPlayer && targetCenter ? targetCenter->worldPosition() : target->worldPosition();
}

void CameraSmoothFollow::ComputeViewRaduis() { viewRaduis = std::hypot(preferHeight, preferDistance); }

void CameraSmoothFollow::LookAt(Vec3 point) {
  const Vec3 direction = point - node().worldPosition();
  if (glm::length(direction) < MathUtil::EPSILON) return;
  node().setEuler({-glm::degrees(std::atan2(direction.y, std::hypot(direction.x, direction.z))),
                   glm::degrees(std::atan2(direction.x, direction.z)), 0});
}

void CameraSmoothFollow::LookAtTarget_Imeiditately() {
  curLookAtPot = LookPoint();
  LookAt(curLookAtPot);
}
void CameraSmoothFollow::SetInitCameraDir() { InitCameraDir(target->euler().y); }

void CameraSmoothFollow::InitCameraDir(float angleY) {
  Debuger::Log("CameraSmoothFollow", " angle y={}", angleY);
  const Vec3 back = fromEuler({0, angleY, 0}) * Vec3(0, 0, -distance);
  node().setWorldPosition(LookPoint() + back + kUp * height);
  LookAtTarget_Imeiditately();
  Debuger::Log("CameraSmoothFollow", " euler angle y={}", node().euler().y);
}

void CameraSmoothFollow::LateUpdate(float dt) {
  if (!target || dt <= 0) return;
  ComputeViewRaduis();
  if (!isFollowPlayer) {
    ComputerPosition(isFollowTargetByTargetDir ? target->euler().y : node().euler().y, dt);
    return TurnTowardLookPoint(dt);
  }
  ComputerPosition(node().euler().y, dt);
  if (ActiveDrag().isOnDrageScreen)
    RotateCamare(ActiveDrag().dragDelta, dt);
  else if (ActiveDrag().isStartFling)
    UpdateFling(dt);
  ActiveDrag().dragDelta = Vec2(0);  // a resting finger must not turn the camera
  if (turnsTarget) TurnTarget();
  if (isLookAtTarget) TurnTowardLookPoint(dt);
  AdjustPosition();
}

/// Moves the camera toward its position behind the point where it looks.
void CameraSmoothFollow::ComputerPosition(float yaw, float dt) {
  const float oldYaw = node().euler().y;
  const float newYaw = oldYaw + AngleDifference(oldYaw, yaw) * StepFraction(rotationDamping, dt);
  const Vec3 behind = LookPoint() - fromEuler({0, newYaw, 0}) * Vec3(0, 0, distance) + kUp * height;
  node().setWorldPosition(glm::mix(node().worldPosition(), behind, StepFraction(/*speed=*/1, dt)));
}

void CameraSmoothFollow::TurnTowardLookPoint(float dt) {
  curLookAtPot = glm::mix(curLookAtPot, LookPoint(), StepFraction(/*speed=*/1, dt));
  LookAt(curLookAtPot);
}

/// Turns the camera around the point where it looks.
void CameraSmoothFollow::RotateAround(Vec3 axis, float angle) {
  const Quat rotation = glm::angleAxis(glm::radians(angle), axis);
  node().setWorldPosition(LookPoint() + rotation * (node().worldPosition() - LookPoint()));
  node().setWorldRotation(rotation * node().worldRotation());
}

void CameraSmoothFollow::RotateCamare(Vec2 delta, float dt) {
  RotateAround(kUp, delta.x * dt * kTurnSpeed);
  const auto angleFromUp = [&] {
    return std::abs(MathUtil::AngleAroundAxis(kUp, node().forward(), glm::cross(kUp, node().forward())));
  };
  const auto isAllowed = [&] { return angleFromUp() > kMinAngleFromUp && angleFromUp() < kMaxAngleFromUp; };
  const float pitch = -delta.y * dt * kTurnSpeed;
  if (isAllowed()) {
    RotateAround(node().right(), pitch);
    if (!isAllowed()) RotateAround(node().right(), -pitch);
  }
  const Vec3 offset = glm::normalize(node().worldPosition() - LookPoint()) * viewRaduis;
  node().setWorldPosition(LookPoint() + offset);
  height = offset.y;
  distance = std::hypot(offset.x, offset.z);
}

void CameraSmoothFollow::UpdateFling(float dt) {
  // Seconds. Each step of a fling turns the camera as far as a drag of `fling * kDragTime` pixels.
  constexpr float kDragTime = 0.03f;
  constexpr float kMinDrag = 0.2f;  // pixels
  constexpr float kSlowdown = 2;    // loss of speed per second, relative to the speed
  Vec2& fling = ActiveDrag().flingVector2;
  const Vec2 drag = fling * kDragTime;
  if (glm::dot(drag, drag) < kMinDrag * kMinDrag) return;
  RotateCamare(drag, dt);
  fling *= 1 - StepFraction(kSlowdown, dt);
}

void CameraSmoothFollow::TurnTarget() {
  constexpr float kFractionPerStep = 0.3f;  // of the remaining angle
  rotationAngle = MathUtil::AngleAroundAxis(target->forward(), node().forward(), kUp);
  const Quat rotation = glm::angleAxis(glm::radians(kFractionPerStep * rotationAngle), kUp);
  const Vec3 center = LookPoint();
  target->setWorldPosition(center + rotation * (target->worldPosition() - center));
  target->setWorldRotation(rotation * target->worldRotation());
}

/// Moves the camera in front of an obstacle, and back when the view is free.
void CameraSmoothFollow::AdjustPosition() {
  constexpr float kObstacleDistance = 1, kMinViewDistance = 0.5f;
  const Vec3 from = LookPoint(), direction = glm::normalize(node().worldPosition() - from);
  const auto hits =
      castRay({from, direction}, viewRaduis + kObstacleDistance, layerNumber("CameraFollowAdjust"));
  if (hits.empty()) {
    if (isAdjust) node().setWorldPosition(from + direction * viewRaduis);
    isAdjust = false;
    return;
  }
  node().setWorldPosition(from +
                          direction * std::max(kMinViewDistance, hits.front().distance - kObstacleDistance));
  isAdjust = true;
}
