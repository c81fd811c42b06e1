#pragma once
#include <span>

#include "engine/draw/Camera.h"

class CameraSF;

/// The camera that draws the 3D view. While a player aims, it is near the position of the orbit camera,
/// CameraSF. While balls run, it moves to the nearest position from which it sees all of them.
class ShotCamera : public Component {
 public:
  /// Call each step. `balls`: positions that must stay in sight; empty: the camera moves back to the orbit.
  void Apply(const CameraSF& orbit, std::span<const Vec3> balls, float dt);

 private:
  float blend_ = 0;  // 0: the camera is behind the cue, 1: at ballsPosition_
  // The position and the pitch from which the running balls are seen, and how fast these change.
  Vec3 ballsPosition_{0}, velocity_{0};
  float ballsPitch_ = 0, pitchSpeed_ = 0;  // degrees
  float followRate_ = 0;                   // 1/s: the movement takes about 4 / followRate_ seconds
  float orbitYaw_ = 0;                     // yaw of the orbit camera in the last step, degrees
};
