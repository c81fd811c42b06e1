#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Widget.h"

class SpinBigCtr;

/// The small ball that shows where the tip will hit. A press on it opens the large disc.
class SpinCtr : public Component {
 public:
  FIELDS(Component, spinBigCtr, point_UISprite, bg_UISprite)
  Ref<SpinBigCtr> spinBigCtr;
  Ref<Sprite> point_UISprite, bg_UISprite;

  void OnPress(bool down) override;
  void _Reset();
  void SetGray(bool gray);
};

/// The large disc. A press or a drag sets the hit point, and the release closes the disc.
class SpinBigCtr : public Component {
 public:
  FIELDS(Component, spinCtr, spin_UISprite, face, spinPoint_UISprite, bg_UISprite)
  Ref<SpinCtr> spinCtr;
  Ref<Sprite> spin_UISprite, spinPoint_UISprite;  ///< the disc and the hit point on it
  Ref<Widget> face;                               ///< the white area inside the frame
  Ref<Widget> bg_UISprite;                        ///< darkens the screen behind the disc

  void Create() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void Show();   ///< the player opens the disc
  void Close();  ///< the player closes the disc, even when the opponent has opened it
  // ---- the opponent uses the disc
  void OnNetResponseShow();
  void OnNetResponse(Vec2 point);
  void OnNetResponseClose();
  void Update(float dt) override;
  // ---- for both players
  void Hide();    ///< hides the disc at once, without an animation
  void _Reset();  ///< moves the hit point to the middle

 private:
  void Set(Vec2 offset);  ///< moves the hit point of the disc and of the small ball
  void SetPointToFinger();
  void Grow();  ///< from the small ball, or from its present size if the disc is still closing
  void Shrink();
  Vec3 SmallBallPosition() const;

  float r = 100;    // how far the hit point may be from the middle of the disc, design units
  float s = 1;      // size of the small ball relative to the disc
  Vec2 spanVec{0};  // the hit point, from the middle of the disc, design units
  bool isClosing = false;
  Tween animation_;
  bool smoothToTargetSp = false;  // the hit point moves to `targetSp`
  Vec2 targetSp{0};               // the opponent's hit point, -1 to 1
};

/// The dark background behind the disc. A release there closes the disc, too.
class SpinBigBgCtr : public Component {
 public:
  FIELDS(Component, spinBigCtr)
  Ref<SpinBigCtr> spinBigCtr;
  void OnPress(bool down) override {
    if (!down) spinBigCtr->Close();
  }
};
