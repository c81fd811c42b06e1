#pragma once
#include <functional>

#include "match/camera/ShotCamera.h"

/// The camera of the 3D view. It circles its target, looks down on it steeper or flatter, and backs away as
/// it rises. While a player aims, its yaw is the aim. All angles are degrees.
class CameraSF : public Component {
 public:
  FIELDS(Component, minDistance, maxDistance, minPitch, maxPitch, yawSensitivity, pitchSensitivity,
         smoothOrbitSpeed, lens)

  float minDistance = 40, maxDistance = 220;
  float minPitch = 18, maxPitch = 80;
  float yawSensitivity = 45, pitchSensitivity = 45;  ///< degrees for 111 design units
  float smoothOrbitSpeed = 10;                       ///< parts of the way a second

  Ref<ShotCamera> lens;  ///< takes the picture, from here or from where the running balls are seen

  Vec3 target{0};              ///< the cue ball, or the middle of the running balls
  bool dynamicFollow = false;  ///< the balls run
  float cueTilt = 0;           ///< how high the cue's butt is raised: the view stays above it

  Camera& camera() const;
  Vec3 Focus() const { return target + node().position() - Seat(); }  ///< glides after its target
  float Yaw() const { return yaw; }
  float Pitch() const { return pitch; }
  float IdealYaw() const { return idealYaw; }
  float IdealPitch() const { return idealPitch; }
  void IdealYaw(float degrees) { idealYaw = degrees; }
  void IdealPitch(float degrees);

  bool OnDrag(Vec2 pixels) override;
  void RotateCamareY(float amount);
  /// Looks along an aim at once.
  void InitCameraDir(float angleY);
  /// Glides to where the other player looks. `fine`: by the wheel, which turns along.
  void SetAngle(float pitch, float yaw, bool fine = false);
  void ResetNetSmooth() { smoothToTargetAngle = false; }
  std::function<void(float degrees)> onFineTurn;
  void _Reset();  ///< the tutorial's first look
  /// One step of the glide. `watched`: the running balls, which have to stay in the picture.
  void Apply(float dt, std::span<const Vec3> watched = {});

 private:
  void Glide(float dt);
  float Rise(float pitch) const;  ///< 0 at the flattest, 1 at the steepest
  float DistanceAt(float pitch) const;
  Vec3 Seat() const;  ///< where it rests behind its target, turned and tilted as it is

  float yaw = 0, pitch = 30;
  float idealYaw = 0, idealPitch = 30;
  bool smoothToTargetAngle = false, isFineAdjust = false;
  float target_IdealPitch = 0, target_IdealYaw = 0;
  bool placed = false;
};
