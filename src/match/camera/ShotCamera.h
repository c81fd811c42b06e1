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
  float part_ = 0;  // 1: where the balls are seen, 0: at the orbit
  Vec3 place_{0}, speed_{0};
  float pitch_ = 0, pitchSpeed_ = 0, yaw_ = 0;  // degrees
  float followRate_ = 0;
};
