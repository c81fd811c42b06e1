#pragma once
#include <functional>

#include "match/camera/ShotCamera.h"

/// The camera of the 3D view. It moves around its target. The steeper it looks down, the farther it is from
/// the target. It turns smoothly to its ideal yaw and pitch. While a player aims, the ideal yaw is the angle
/// of the aim. All angles are degrees.
class CameraSF : public Component {
 public:
  FIELDS(Component, minDistance, maxDistance, minPitch, maxPitch, yawSensitivity, pitchSensitivity,
         smoothOrbitSpeed, lens)

  float minDistance = 40, maxDistance = 220;
  float minPitch = 18, maxPitch = 80;
  float yawSensitivity = 45, pitchSensitivity = 45;  ///< degrees for a drag of 111 design units
  /// Speed of a turn, 1/s: each step covers smoothOrbitSpeed * dt of the remaining angle.
  float smoothOrbitSpeed = 10;

  Ref<ShotCamera> lens;  ///< draws the view: from here, or from where it sees all running balls

  Vec3 target{0};              ///< the cue ball or, while balls run, their middle
  bool dynamicFollow = false;  ///< true from a shot until the next turn begins
  float cueTilt = 0;           ///< tilt of a raised cue: the camera stays above the cue

  Camera& camera() const;
  /// Returns the point around which the camera turns now. It follows the target smoothly, so this is the
  /// target and the distance that the camera still has to cover.
  Vec3 Focus() const { return target + node().position() - PositionForTarget(); }
  float Yaw() const { return yaw; }
  float Pitch() const { return pitch; }
  float IdealYaw() const { return idealYaw; }
  float IdealPitch() const { return idealPitch; }
  void IdealYaw(float degrees) { idealYaw = degrees; }
  void IdealPitch(float degrees);

  bool OnDrag(Vec2 pixels) override;
  void RotateCamareY(float amount);  ///< turns by 0.04 * `amount` degrees
  /// Looks along an aim at once. Call when the 3D view opens.
  void InitCameraDir(float angleY);
  /// Moves smoothly to the opponent's view. `fine`: the opponent uses the fine-aim wheel, so this wheel
  /// turns here, too.
  void SetAngle(float pitch, float yaw, bool fine = false);
  void ResetNetSmooth() { smoothToTargetAngle = false; }  ///< ends the movement that SetAngle has begun
  void FinishNetSmooth();                                 ///< takes the end of this movement at once
  std::function<void(float degrees)> onFineTurn;  ///< called when the opponent's wheel has turned the view
  void _Reset();                                  ///< shows the first view of the tutorial at once
  /// Call each step. `watched`: positions that must stay in sight; empty unless balls run.
  void Apply(float dt, std::span<const Vec3> watched = {});

 private:
  void FollowOpponentsView(float dt);
  float Steepness() const;  ///< of the present pitch: 0 at minPitch, 1 at maxPitch
  /// Returns the position to which the camera moves, for its present yaw and pitch.
  Vec3 PositionForTarget() const;

  float yaw = 0, pitch = 30;
  float idealYaw = 0, idealPitch = 30;
  bool smoothToTargetAngle = false, isFineAdjust = false;  // see SetAngle
  float target_IdealPitch = 0, target_IdealYaw = 0;        // the opponent's view
  bool isPlaced = false;  // false: the next Apply moves to the target at once
};
