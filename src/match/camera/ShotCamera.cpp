#include "match/camera/ShotCamera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"
#include "match/camera/CameraSF.h"

namespace {
/// Degrees by which the camera looks above the cue ball in the flattest view. The table ahead is more
/// important than the cloth in front of the ball.
constexpr float kLift = 12;
/// Limits for the far end of the table (up) and the cue ball (down), as fractions of half the image height.
/// The players' names need the space above, and the cue's tip the space below.
constexpr float kFarEnd = 0.74f, kOwnBall = 0.78f;
constexpr Vec2 kPocket{53, 103};  // corner pocket

// While balls run.
constexpr float kPitch = 44;                     // degrees
constexpr float kNearest = 85, kFarthest = 200;  // distance to the middle of the balls
// Fractions of half the image that the HUD leaves free.
constexpr float kSide = 0.80f, kTop = 0.50f, kFoot = 0.78f;
constexpr float kStartFollowRate = 8, kFollowRate = 5;  // the camera arrives after about 4 / rate seconds
constexpr float kBack = 0.9f;                           // s, for the way back to the orbit

/// Returns the nearest position from which a camera with this rotation sees all balls.
Vec3 placeFor(std::span<const Vec3> balls, const Quat& turn, Vec2 half) {
  const Vec3 right = turn * Vec3(1, 0, 0), up = turn * Vec3(0, 1, 0), ahead = turn * Vec3(0, 0, 1);
  const float side = half.x * kSide, top = half.y * kTop, foot = half.y * kFoot;
  // Each edge of the image is a plane through the camera. No ball may be beyond it.
  float fromLeft = 1e9f, fromRight = -1e9f, fromFoot = 1e9f, fromTop = -1e9f;
  float nearest = 1e9f, farthest = -1e9f;
  for (const Vec3& ball : balls) {
    const float x = glm::dot(ball, right), y = glm::dot(ball, up), z = glm::dot(ball, ahead);
    fromLeft = std::min(fromLeft, x + z * side);
    fromRight = std::max(fromRight, x - z * side);
    fromFoot = std::min(fromFoot, y + z * foot);
    fromTop = std::max(fromTop, y - z * top);
    nearest = std::min(nearest, z);
    farthest = std::max(farthest, z);
  }
  const float wide = (fromLeft - fromRight) / (2 * side), high = (fromFoot - fromTop) / (top + foot);
  const float middle = (nearest + farthest) / 2;
  const float z = std::clamp(std::min(wide, high), middle - kFarthest, middle - kNearest);
  return right * ((fromLeft + fromRight) / 2) + up * ((fromFoot + fromTop - z * (foot - top)) / 2) +
         ahead * z;
}

/// The orbit camera may look past a near ball, most of all from high up. This function moves the camera back
/// from there, until it sees both the ball and the far end of the table.
Vec3 behindBall(Vec3 place, Vec3 ball, const Quat& turn, float half) {
  const Vec3 up = turn * Vec3(0, 1, 0), ahead = turn * Vec3(0, 0, 1);
  const Vec3 way = glm::normalize(Vec3(ahead.x, 0, ahead.z));
  const float farthest = std::abs(way.x) * kPocket.x + std::abs(way.z) * kPocket.y;
  const Vec3 end = ball + way * (farthest - glm::dot(ball, way));
  const float top = half * kFarEnd, foot = half * kOwnBall;
  // As above, both edges of the image are planes through the camera.
  const float fromFoot = glm::dot(ball, up) + glm::dot(ball, ahead) * foot;
  const float fromTop = glm::dot(end, up) - glm::dot(end, ahead) * top;
  const float y = glm::dot(place, up), z = glm::dot(place, ahead);
  const float back = std::min(z, (fromFoot - fromTop) / (top + foot));
  const float high = std::min(std::max(y, fromTop + back * top), fromFoot - back * foot);
  return place + up * (high - y) + ahead * (back - z);
}
}  // namespace

void ShotCamera::Apply(const CameraSF& orbit, std::span<const Vec3> balls, float dt) {
  const float turned = orbit.Yaw() - std::exchange(yaw_, orbit.Yaw());
  if (balls.empty()) {
    part_ = std::max(part_ - dt / kBack, 0.0f);
    place_ = orbit.target + fromEuler({0, turned, 0}) * (place_ - orbit.target);  // turns with the orbit
  } else {
    if (part_ < 1) {
      part_ = 1;
      place_ = node().worldPosition();
      pitch_ = toEuler(node().worldRotation()).x;
      speed_ = {};
      pitchSpeed_ = 0;
      followRate_ = kStartFollowRate;
    }
    followRate_ += (kFollowRate - followRate_) * 2 * dt;  // fast at first, then slower
    const Vec2 screen = surfaceSize();
    const float half = node().get<Camera>()->spread();
    const Vec3 wanted =
        placeFor(balls, fromEuler({kPitch, orbit.Yaw(), 0}), {half * screen.x / screen.y, half});
    speed_ += ((wanted - place_) * followRate_ - speed_ * 2.0f) * followRate_ *
              dt;  // a spring that doesn't overshoot
    place_ += speed_ * dt;
    // The camera tilts down only as fast as it rises. Otherwise the players' names would cover the part of
    // the table to which the cue ball runs.
    pitchSpeed_ += ((kPitch - pitch_) * followRate_ - pitchSpeed_ * 2) * followRate_ * dt;
    pitch_ += pitchSpeed_ * dt;
  }
  const float part = part_ * part_ * (3 - 2 * part_);
  const float flat = (orbit.maxPitch - orbit.Pitch()) / (orbit.maxPitch - orbit.minPitch);
  const float aim = orbit.Pitch() - kLift * flat * flat;
  const Vec3 home = behindBall(orbit.node().worldPosition(), orbit.Focus(), fromEuler({aim, orbit.Yaw(), 0}),
                               node().get<Camera>()->spread());
  node().setWorldPosition(home + (place_ - home) * part);
  node().setWorldRotation(fromEuler({aim + (pitch_ - aim) * part, orbit.Yaw(), 0}));
}
