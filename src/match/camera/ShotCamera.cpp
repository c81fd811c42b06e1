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
constexpr float kLookAboveBall = 12;
/// Limits for the far end of the table (up) and the cue ball (down), as fractions of half the image height.
/// The players' names need the space above, and the cue's tip the space below.
constexpr float kFarEndLimit = 0.74f, kCueBallLimit = 0.78f;
constexpr Vec2 kCornerPocket{53, 103};  // scene units, (x, z)

// While balls run.
constexpr float kBallsPitch = 44;                       // degrees
constexpr float kMinDistance = 85, kMaxDistance = 200;  // distance to the middle of the balls
// Fractions of half the image that the HUD leaves free.
constexpr float kSideLimit = 0.80f, kTopLimit = 0.50f, kBottomLimit = 0.78f;
constexpr float kStartFollowRate = 8, kFollowRate = 5;  // see followRate_
constexpr float kReturnTime = 0.9f;                     // s, for the way back to the orbit

/// Returns the nearest position from which a camera with this rotation sees all balls. `half`: half the width
/// and half the height of the image, at a distance of 1.
Vec3 positionToSee(std::span<const Vec3> balls, const Quat& turn, Vec2 half) {
  const Vec3 right = turn * Vec3(1, 0, 0), up = turn * Vec3(0, 1, 0), ahead = turn * Vec3(0, 0, 1);
  const float side = half.x * kSideLimit, top = half.y * kTopLimit, bottom = half.y * kBottomLimit;
  // Each edge of the image is a plane through the camera, and no ball may be beyond it. Let the planes just
  // touch the outermost balls. Then they cross the lines through the scene's origin in the directions `right`
  // and `up` at these positions.
  float fromLeft = 1e9f, fromRight = -1e9f, fromBottom = 1e9f, fromTop = -1e9f;
  float nearest = 1e9f, farthest = -1e9f;
  for (const Vec3& ball : balls) {
    const float x = glm::dot(ball, right), y = glm::dot(ball, up), z = glm::dot(ball, ahead);
    fromLeft = std::min(fromLeft, x + z * side);
    fromRight = std::max(fromRight, x - z * side);
    fromBottom = std::min(fromBottom, y + z * bottom);
    fromTop = std::max(fromTop, y - z * top);
    nearest = std::min(nearest, z);
    farthest = std::max(farthest, z);
  }
  // At these depths, the camera just sees all balls in the width and in the height of the image. The smaller
  // depth is farther back.
  const float zForWidth = (fromLeft - fromRight) / (2 * side);
  const float zForHeight = (fromBottom - fromTop) / (top + bottom);
  const float middle = (nearest + farthest) / 2;
  const float x = (fromLeft + fromRight) / 2;
  const float z = std::clamp(std::min(zForWidth, zForHeight), middle - kMaxDistance, middle - kMinDistance);
  const float y = (fromBottom + fromTop - z * (bottom - top)) / 2;
  return right * x + up * y + ahead * z;
}

/// The orbit camera may look past a near ball, most of all from high up. This function moves the camera back
/// from there, until it sees both the ball and the far end of the table. `half`: half the height of the
/// image, at a distance of 1.
Vec3 moveBackBehindBall(Vec3 position, Vec3 ball, const Quat& turn, float half) {
  const Vec3 up = turn * Vec3(0, 1, 0), ahead = turn * Vec3(0, 0, 1);
  const Vec3 level = glm::normalize(Vec3(ahead.x, 0, ahead.z));
  // How far the table reaches from its centre in this direction.
  const float farthest = std::abs(level.x) * kCornerPocket.x + std::abs(level.z) * kCornerPocket.y;
  const Vec3 farEnd = ball + level * (farthest - glm::dot(ball, level));
  const float top = half * kFarEndLimit, bottom = half * kCueBallLimit;
  // As above, the edges of the image are planes through the camera. The lower plane touches the ball, the
  // upper plane the far end.
  const float fromBottom = glm::dot(ball, up) + glm::dot(ball, ahead) * bottom;
  const float fromTop = glm::dot(farEnd, up) - glm::dot(farEnd, ahead) * top;
  const float y = glm::dot(position, up), z = glm::dot(position, ahead);
  const float newZ = std::min(z, (fromBottom - fromTop) / (top + bottom));
  const float newY = std::min(std::max(y, fromTop + newZ * top), fromBottom - newZ * bottom);
  return position + up * (newY - y) + ahead * (newZ - z);
}
}  // namespace

void ShotCamera::Apply(const CameraSF& orbit, std::span<const Vec3> balls, float dt) {
  const float turned = orbit.Yaw() - std::exchange(orbitYaw_, orbit.Yaw());
  if (balls.empty()) {
    blend_ = std::max(blend_ - dt / kReturnTime, 0.0f);
    // The way back turns with the orbit camera.
    ballsPosition_ = orbit.target + fromEuler({0, turned, 0}) * (ballsPosition_ - orbit.target);
  } else {
    if (blend_ < 1) {
      blend_ = 1;
      ballsPosition_ = node().worldPosition();
      ballsPitch_ = toEuler(node().worldRotation()).x;
      velocity_ = {};
      pitchSpeed_ = 0;
      followRate_ = kStartFollowRate;
    }
    followRate_ += (kFollowRate - followRate_) * 2 * dt;  // fast at first, then slower
    const Vec2 screen = surfaceSize();
    const float half = node().get<Camera>()->halfHeightPerDistance();
    const Vec3 wanted =
        positionToSee(balls, fromEuler({kBallsPitch, orbit.Yaw(), 0}), {half * screen.x / screen.y, half});
    // A spring that doesn't overshoot.
    velocity_ += ((wanted - ballsPosition_) * followRate_ - velocity_ * 2.0f) * followRate_ * dt;
    ballsPosition_ += velocity_ * dt;
    // The camera tilts down only as fast as it rises. Otherwise the players' names would cover the part of
    // the table to which the cue ball runs.
    pitchSpeed_ += ((kBallsPitch - ballsPitch_) * followRate_ - pitchSpeed_ * 2) * followRate_ * dt;
    ballsPitch_ += pitchSpeed_ * dt;
  }
  const float blend = blend_ * blend_ * (3 - 2 * blend_);  // starts and ends slowly
  const float flatness = (orbit.maxPitch - orbit.Pitch()) / (orbit.maxPitch - orbit.minPitch);
  const float aimPitch = orbit.Pitch() - kLookAboveBall * flatness * flatness;
  const Vec3 aimPosition =
      moveBackBehindBall(orbit.node().worldPosition(), orbit.Focus(), fromEuler({aimPitch, orbit.Yaw(), 0}),
                         node().get<Camera>()->halfHeightPerDistance());
  node().setWorldPosition(aimPosition + (ballsPosition_ - aimPosition) * blend);
  node().setWorldRotation(fromEuler({aimPitch + (ballsPitch_ - aimPitch) * blend, orbit.Yaw(), 0}));
}
