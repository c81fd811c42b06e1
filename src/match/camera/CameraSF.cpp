#include "match/camera/CameraSF.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/scene/Node.h"
#include "engine/ui/Panel.h"

namespace {
/// Returns the fraction of the remaining way for a step, at most 1.
float Part(float speed, float dt) { return std::clamp(speed * dt, 0.0f, 1.0f); }
float Turn(float from, float to, float part) { return from + std::remainder(to - from, 360.0f) * part; }
}  // namespace

Camera& CameraSF::camera() const { return *lens->node().get<Camera>(); }

void CameraSF::IdealPitch(float degrees) { idealPitch = std::clamp(degrees, minPitch, maxPitch); }

bool CameraSF::OnDrag(Vec2 pixels) {
  constexpr float kDegreesPerUnit = 0.009f;
  const Vec2 way = pixels * UIRoot::unitsPerPixel();  // independent of the window's size
  idealYaw += way.x * yawSensitivity * kDegreesPerUnit;
  IdealPitch(idealPitch - way.y * pitchSensitivity * kDegreesPerUnit);
  return true;
}

void CameraSF::RotateCamareY(float amount) { idealYaw += amount * 0.04f; }

void CameraSF::InitCameraDir(float angleY) {
  idealYaw = yaw = angleY;
  placed = false;
  lens->Apply(*this, {}, 1);  // within 1 s, the lens is back from the last shot's balls
}

void CameraSF::SetAngle(float pitch_, float yaw_, bool fine) {
  isFineAdjust = fine;
  target_IdealPitch = pitch_;
  // Takes the shorter way, even if one of the two cameras has made several turns.
  target_IdealYaw = Turn(idealYaw, yaw_, 1);
  smoothToTargetAngle = true;
}

void CameraSF::_Reset() {
  yaw = idealYaw = 0;
  pitch = idealPitch = 32.75f;
  node().setEuler({pitch, yaw, 0});
  node().setPosition({-6.2f, 82.5f, -10});
  placed = true;
  smoothToTargetAngle = false;
}

void CameraSF::Glide(float dt) {
  if (!smoothToTargetAngle) return;
  const float part = Part(4, dt);
  IdealPitch(idealPitch + (target_IdealPitch - idealPitch) * part);
  const float turn = (target_IdealYaw - idealYaw) * part;
  idealYaw += turn;
  if (isFineAdjust && onFineTurn) onFineTurn(turn);
  if (std::abs(target_IdealPitch - idealPitch) >= 0.005f || std::abs(target_IdealYaw - idealYaw) >= 0.005f)
    return;
  IdealPitch(target_IdealPitch);
  idealYaw = target_IdealYaw;
  smoothToTargetAngle = false;
}

float CameraSF::Rise(float pitch) const {
  const float t = std::clamp((pitch - minPitch) / (maxPitch - minPitch), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}
float CameraSF::DistanceAt(float pitch) const {
  return std::clamp(40 + 180 * Rise(pitch), minDistance, maxDistance);
}

Vec3 CameraSF::Seat() const {
  // From high up, the camera looks at the middle of the table, not at the ball.
  constexpr float kPush = 20;
  const Vec3 ahead = fromEuler({0, yaw, 0}) * Vec3(0, 0, 1);
  Vec3 toMiddle{-target.x, 0, -target.z};
  if (const float length = glm::length(toMiddle); !dynamicFollow && length > 1e-5f)
    toMiddle *= 1 + (glm::dot(toMiddle, ahead) >= 0 ? kPush : -kPush) / length;
  const Vec3 panOffset = ahead * glm::dot(toMiddle, ahead) * Rise(pitch);
  return target + panOffset - fromEuler({pitch, yaw, 0}) * Vec3(0, 0, DistanceAt(pitch));
}

void CameraSF::Apply(float dt, std::span<const Vec3> watched) {
  Glide(dt);
  const Vec3 behind = placed ? Focus() - target : Vec3(0);
  const float before = yaw;
  yaw = Turn(yaw, idealYaw, Part(smoothOrbitSpeed, dt));
  constexpr float kOverCue = 12;
  const float over = cueTilt > 0 ? std::min(cueTilt + kOverCue, maxPitch) : minPitch;
  pitch = Turn(pitch, std::max(idealPitch, over), Part(smoothOrbitSpeed, dt));
  node().setEuler({pitch, yaw, 0});
  // The camera turns, tilts and stops with the finger. Only a target that moves is followed more slowly.
  node().setPosition(Seat() + fromEuler({0, yaw - before, 0}) * behind * (1 - Part(2, dt)));
  placed = true;
  lens->Apply(*this, watched, dt);
}
