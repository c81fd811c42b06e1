#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Widget.h"

/// The ball on the lever. Pulled below the middle and let go, it snaps up, and the wheel turns. Until then a
/// hand shows how.
class Slot3dSpinner : public Component {
 public:
  FIELDS(Component, ball, handSprite, upperY, bottomY, spin)
  Ref<Sprite> ball;
  Ref<Node> handSprite;
  float upperY = 100, bottomY = -90;
  Action spin;

  void Reset();  ///< it can be pulled again
  void Spin();   ///< what a full pull does

  void Enable() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;

 private:
  void SnapUp();
  bool isSpinning_ = false;
  Tween snap_;
};
