#pragma once
#include "engine/draw/Casts.h"

/// The finger's input for the camera: a drag, or a fling that continues after the release.
struct ScreenDrag {
  static constexpr float maxVelocity = 500;
  bool isOnDrageScreen = false, isStartFling = false;
  Vec2 dragDelta{0};     ///< pixels since the last step
  Vec2 flingVector2{0};  ///< pixels per second

  void OnFling(float velocityX, float velocityY);
  void EndFling() { isStartFling = false; }
};

/// Receives the finger's events for the camera. Add it to a widget as large as the screen.
class CameraSmoothFollowTarget : public Component {
 public:
  void OnFling(float velocityX, float velocityY) { drag.OnFling(velocityX, velocityY); }
  void OnTouchDown() { drag.EndFling(); }
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

  ScreenDrag drag;

 private:
  Vec2 dragSpeed_{0};  // pixels per second
};

/// Moves a camera behind a walking target. With `isFollowPlayer`, the finger turns the camera, and the target
/// turns with it.
class CameraSmoothFollow : public Component {
 public:
  FIELDS(Component, target, targetCenter, screen, isFollowPlayer, isFollowTargetByTargetDir, isLookAtTarget,
         preferDistance, preferHeight, rotationDamping, turnsTarget)
  Ref<Node> target;
  /// With `isFollowPlayer`: where the camera looks. Otherwise, or if there is none, it looks at the target's
  /// position.
  Maybe<Node> targetCenter;
  /// Receives the finger's events. None: only calls of `OnFling` and `RotateCamareX` turn the camera.
  Maybe<CameraSmoothFollowTarget> screen;
  bool isFollowPlayer = true;
  bool isFollowTargetByTargetDir = false;  ///< without `isFollowPlayer`: the camera turns with the target
  bool isLookAtTarget = false;             ///< with `isFollowPlayer`: the camera also turns toward the target
  /// With `isFollowPlayer`: the target turns until it faces in the same direction as the camera.
  bool turnsTarget = true;
  float preferDistance = 10, preferHeight = 5;  ///< of the camera, from the point where it looks
  float rotationDamping = 5;  ///< speed of the turn: degrees per second for each remaining degree

  void SetFollowTarget(Node* target, bool isFollowPlayer, bool isFollowTargetByTargetDir);
  void SetTargetCenter(Node* center) { targetCenter = center; }
  void SetInitCameraDir();  ///< puts the camera behind the target
  void InitCameraDir(float angleY);
  void StartLookAtTarget() { isLookAtTarget = true; }
  void LookAtTarget_Imeiditately();
  void RotateCamareX(float x) { RotateCamare({x, 0}, /*dt=*/1); }
  void OnFling(float velocityX, float velocityY) { ownDrag_.OnFling(velocityX, velocityY); }
  void EndFling() { ownDrag_.EndFling(); }

  void Start() override;
  void LateUpdate(float dt) override;

 private:
  Vec3 LookPoint() const;
  ScreenDrag& ActiveDrag() { return screen ? screen->drag : ownDrag_; }
  void ComputeViewRaduis();
  void ComputerPosition(float yaw, float dt);
  void RotateCamare(Vec2 delta, float dt);
  void UpdateFling(float dt);
  void TurnTarget();
  void TurnTowardLookPoint(float dt);
  void AdjustPosition();
  void RotateAround(Vec3 axis, float angle);
  void LookAt(Vec3 point);

  ScreenDrag ownDrag_;
  // `distance`, `height`: of the camera from the point where it looks, horizontally and vertically.
  // `viewRaduis`: the preferred distance in a straight line. `rotationAngle`: degrees by which the target's
  // direction differs from the camera's.
  float distance = 10, height = 5, viewRaduis = 0, rotationAngle = 0;
  Vec3 curLookAtPot{0};
  bool isAdjust = false;  // the camera is nearer than `viewRaduis`, because an obstacle is in the way
};
