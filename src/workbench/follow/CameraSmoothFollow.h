#pragma once
#include "engine/draw/Casts.h"

/// What a finger on the screen does to a camera that follows.
struct ScreenDrag {
  static constexpr float maxVelocity = 500;
  bool isOnDrageScreen = false, isStartFling = false;
  Vec2 dragDelta{0}, flingVector2{0};

  void OnFling(float velocityX, float velocityY);
  void EndFling() { isStartFling = false; }
};

/// Hears the finger for the camera: lies on a widget as large as the screen.
class CameraSmoothFollowTarget : public Component {
 public:
  void OnFling(float velocityX, float velocityY) { drag.OnFling(velocityX, velocityY); }
  void OnTouchDown() { drag.EndFling(); }
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

  ScreenDrag drag;

 private:
  Vec2 speed_{0};  // pixels a second
};

/// Follows something that walks. In the player's mode the finger turns the view and what is followed turns
/// along; else it trails behind it.
class CameraSmoothFollow : public Component {
 public:
  FIELDS(Component, target, targetCenter, screen, isFollowPlayer, isFollowTargetByTargetDir, isLookAtTarget,
         preferDistance, preferHeight, rotationDamping, turnsTarget)
  Ref<Node> target;
  Maybe<Node> targetCenter;                ///< what it looks at, when that is not the target's own place
  Maybe<CameraSmoothFollowTarget> screen;  ///< the finger
  bool isFollowPlayer = true, isFollowTargetByTargetDir = false, isLookAtTarget = false;
  bool turnsTarget = true;  ///< what is followed turns to where the player looks
  float preferDistance = 10, preferHeight = 5;
  float rotationDamping = 5;  ///< parts of the way a second

  void SetFollowTarget(Node* target, bool isFollowPlayer, bool isFollowTargetByTargetDir);
  void SetTargetCenter(Node* center) { targetCenter = center; }
  void SetInitCameraDir();  ///< behind the target
  void InitCameraDir(float angleY);
  void StartLookAtTarget() { isLookAtTarget = true; }
  void LookAtTarget_Imeiditately();
  void RotateCamareX(float x) { RotateCamare({x, 0}, 1); }
  void OnFling(float velocityX, float velocityY) { own_.OnFling(velocityX, velocityY); }
  void EndFling() { own_.EndFling(); }

  void Start() override;
  void LateUpdate(float dt) override;

 private:
  Vec3 LookPoint() const;
  ScreenDrag& Finger() { return screen ? screen->drag : own_; }
  void ComputeViewRaduis();
  void ComputerPosition(float yaw, float dt);
  void RotateCamare(Vec2 delta, float dt);
  void UpdateFling(float dt);
  void TurnTarget();
  void GlideLook(float dt);
  void AdjustPosition();
  void Around(Vec3 axis, float angle);
  void LookAt(Vec3 point);

  ScreenDrag own_;
  float distance = 10, height = 5, viewRaduis = 0, rotationAngle = 0;
  Vec3 curLookAtPot{0};
  bool isAdjust = false;
};
