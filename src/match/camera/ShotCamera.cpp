#include "match/camera/ShotCamera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"
#include "match/camera/CameraSF.h"

namespace {
/// Degrees by which it looks over the cue ball at the flattest aim: the table ahead counts, not the cloth
/// before the ball.
constexpr float kLift = 12;
/// Parts of the picture, up and down, in which it has the far end of the table and the cue ball: there are
/// the players' names above, and the cue's tip has to be seen below.
constexpr float kFarEnd = 0.74f, kOwnBall = 0.78f;
constexpr Vec2 kPocket{53, 103};  // a corner's

// While balls run.
constexpr float kPitch = 44;                                 // degrees
constexpr float kNearest = 85, kFarthest = 200;              // to the middle of what is seen
constexpr float kSide = 0.80f, kTop = 0.50f, kFoot = 0.78f;  // parts of the picture that the HUD leaves free
constexpr float kStartFollowRate = 8, kFollowRate = 5;       // it follows in about 4 / haste seconds
constexpr float kBack = 0.9f;                                // s for the way back

/// The nearest place from which a camera, turned like this, has all balls in its picture.
Vec3 placeFor(std::span<const Vec3> balls, const Quat& turn, Vec2 half) {
  const Vec3 right = turn * Vec3(1, 0, 0), up = turn * Vec3(0, 1, 0), ahead = turn * Vec3(0, 0, 1);
  const float side = half.x * kSide, top = half.y * kTop, foot = half.y * kFoot;
  // Each edge of the picture is a plane through the camera. It has to pass the outermost ball.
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

/// The orbit looks past a ball that lies near, the steeper the farther. From there the lens backs away until
/// it has both the ball and the far end of the table.
Vec3 behindBall(Vec3 place, Vec3 ball, const Quat& turn, float half) {
  const Vec3 up = turn * Vec3(0, 1, 0), ahead = turn * Vec3(0, 0, 1);
  const Vec3 way = glm::normalize(Vec3(ahead.x, 0, ahead.z));
  const float farthest = std::abs(way.x) * kPocket.x + std::abs(way.z) * kPocket.y;
  const Vec3 end = ball + way * (farthest - glm::dot(ball, way));
  const float top = half * kFarEnd, foot = half * kOwnBall;
  // Both edges are planes through the camera, as above.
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
    place_ = orbit.target + fromEuler({0, turned, 0}) * (place_ - orbit.target);  // as the orbit does
  } else {
    if (part_ < 1) {
      part_ = 1;
      place_ = node().worldPosition();
      pitch_ = toEuler(node().worldRotation()).x;
      speed_ = {};
      pitchSpeed_ = 0;
      followRate_ = kStartFollowRate;
    }
    followRate_ += (kFollowRate - followRate_) * 2 * dt;  // the first moment is the fastest, then it glides
    const Vec2 screen = surfaceSize();
    const float half = node().get<Camera>()->spread();
    const Vec3 wanted =
        placeFor(balls, fromEuler({kPitch, orbit.Yaw(), 0}), {half * screen.x / screen.y, half});
    speed_ += ((wanted - place_) * followRate_ - speed_ * 2.0f) * followRate_ *
              dt;  // a spring that never swings over
    place_ += speed_ * dt;
    // It looks down only as fast as it rises, or the players' names would hide what the cue ball runs to.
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
