#pragma once
#include <span>

#include "engine/draw/Camera.h"

class CameraSF;

/// Takes the picture of the 3D view. While a player aims it sits in the orbit camera's place; while balls run
/// it flies to where all of them are seen, as near as it can.
class ShotCamera : public Component {
 public:
  /// One step. `balls`: the places to keep in the picture; none: back to the orbit.
  void Apply(const CameraSF& orbit, std::span<const Vec3> balls, float dt);

 private:
  float part_ = 0;  // 1: where the balls are seen, 0: at the orbit
  Vec3 place_{0}, speed_{0};
  float pitch_ = 0, pitchSpeed_ = 0, yaw_ = 0;  // degrees
  float followRate_ = 0;
};
