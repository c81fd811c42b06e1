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
constexpr float kFlattest = 100, kSteepest = 170;  // degrees between up and the view direction
constexpr float kTurning = 3;                      // degrees per second for each pixel

float Part(float perSecond, float dt) { return std::clamp(perSecond * dt, 0.0f, 1.0f); }
/// Returns the shorter turn between two angles, -180 to 180.
float Between(float from, float to) { return std::remainder(to - from, 360.0f); }
}  // namespace

// ---- the finger

void ScreenDrag::OnFling(float velocityX, float velocityY) {
  isStartFling = true;
  flingVector2 = {std::clamp(velocityX, -maxVelocity, maxVelocity),
                  std::clamp(velocityY, -maxVelocity, maxVelocity)};
}

void CameraSmoothFollowTarget::OnPress(bool down) {
  drag.isOnDrageScreen = false;
  if (down) return speed_ = Vec2(0), OnTouchDown();
  if (speed_ != Vec2(0)) OnFling(speed_.x, speed_.y);
}

bool CameraSmoothFollowTarget::OnDrag(Vec2 pixels) {
  drag.isOnDrageScreen = true;
  drag.dragDelta = pixels;
  speed_ = pixels / std::max(clockNow().realDt, 1e-3f);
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
  const Vec3 way = point - node().worldPosition();
  if (glm::length(way) < MathUtil::EPSILON) return;
  node().setEuler({-glm::degrees(std::atan2(way.y, std::hypot(way.x, way.z))),
                   glm::degrees(std::atan2(way.x, way.z)), 0});
}

void CameraSmoothFollow::LookAtTarget_Imeiditately() { LookAt(curLookAtPot = LookPoint()); }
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
    return GlideLook(dt);
  }
  ComputerPosition(node().euler().y, dt);
  if (Finger().isOnDrageScreen)
    RotateCamare(Finger().dragDelta, dt);
  else if (Finger().isStartFling)
    UpdateFling(dt);
  Finger().dragDelta = Vec2(0);  // a resting finger must not turn the camera
  if (turnsTarget) TurnTarget();
  if (isLookAtTarget) GlideLook(dt);
  AdjustPosition();
}

/// Moves the camera toward its position behind the point where it looks.
void CameraSmoothFollow::ComputerPosition(float yaw, float dt) {
  const float now = node().euler().y, heading = now + Between(now, yaw) * Part(rotationDamping, dt);
  const Vec3 wanted = LookPoint() - fromEuler({0, heading, 0}) * Vec3(0, 0, distance) + kUp * height;
  node().setWorldPosition(glm::mix(node().worldPosition(), wanted, Part(1, dt)));
}

void CameraSmoothFollow::GlideLook(float dt) {
  LookAt(curLookAtPot = glm::mix(curLookAtPot, LookPoint(), Part(1, dt)));
}

/// Turns the camera around the point where it looks.
void CameraSmoothFollow::Around(Vec3 axis, float angle) {
  const Quat turn = glm::angleAxis(glm::radians(angle), axis);
  node().setWorldPosition(LookPoint() + turn * (node().worldPosition() - LookPoint()));
  node().setWorldRotation(turn * node().worldRotation());
}

void CameraSmoothFollow::RotateCamare(Vec2 delta, float dt) {
  Around(kUp, delta.x * dt * kTurning);
  const auto fromUp = [&] {
    return std::abs(MathUtil::AngleAroundAxis(kUp, node().forward(), glm::cross(kUp, node().forward())));
  };
  const float pitch = -delta.y * dt * kTurning, now = fromUp();
  if (now > kFlattest && now < kSteepest) {
    Around(node().right(), pitch);
    if (fromUp() <= kFlattest || fromUp() >= kSteepest) Around(node().right(), -pitch);
  }
  const Vec3 away = glm::normalize(node().worldPosition() - LookPoint()) * viewRaduis;
  node().setWorldPosition(LookPoint() + away);
  height = away.y;
  distance = std::hypot(away.x, away.z);
}

void CameraSmoothFollow::UpdateFling(float dt) {
  Vec2& fling = Finger().flingVector2;
  const Vec2 drag = fling * 0.03f;
  if (glm::dot(drag, drag) < 0.04f) return;
  RotateCamare(drag, dt);
  fling *= 1 - Part(2, dt);
}

void CameraSmoothFollow::TurnTarget() {
  rotationAngle = MathUtil::AngleAroundAxis(target->forward(), node().forward(), kUp);
  const Quat turn = glm::angleAxis(glm::radians(0.3f * rotationAngle), kUp);
  const Vec3 middle = LookPoint();
  target->setWorldPosition(middle + turn * (target->worldPosition() - middle));
  target->setWorldRotation(turn * target->worldRotation());
}

/// Moves the camera in front of an obstacle, and back when the view is free.
void CameraSmoothFollow::AdjustPosition() {
  const Vec3 from = LookPoint(), way = glm::normalize(node().worldPosition() - from);
  const auto hits = castRay({from, way}, viewRaduis + 1, layerNumber("CameraFollowAdjust"));
  if (hits.empty()) {
    if (isAdjust) node().setWorldPosition(from + way * viewRaduis);
    isAdjust = false;
    return;
  }
  node().setWorldPosition(from + way * std::max(0.5f, hits.front().distance - 1));
  isAdjust = true;
}
