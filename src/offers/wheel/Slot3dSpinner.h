#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Widget.h"

/// The ball on the lever that starts the wheel. When the player pulls the ball below the middle and releases
/// it, the ball snaps up and the wheel turns. Until the player pulls, a hand shows how.
class Slot3dSpinner : public Component {
 public:
  FIELDS(Component, ball, handSprite, upperY, bottomY, spin)
  Ref<Sprite> ball;
  Ref<Node> handSprite;
  float upperY = 100, bottomY = -90;  ///< ends of the lever
  Action spin;                        ///< starts the wheel

  void Reset();  ///< the player can pull the ball again
  void Spin();   ///< starts the wheel, as a full pull does

  void Enable() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

 private:
  void SnapUp();
  bool isSpinning_ = false;
  Tween snap_;
};
