#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Widget.h"

class SpinBigCtr;

/// The small ball that shows where the tip will hit; pressed, it opens the large disc.
class SpinCtr : public Component {
 public:
  FIELDS(Component, spinBigCtr, point_UISprite, bg_UISprite)
  Ref<SpinBigCtr> spinBigCtr;
  Ref<Sprite> point_UISprite, bg_UISprite;

  void OnPress(bool down) override;
  void _Reset();
  void SetGray(bool gray);
};

/// The large disc: a press or a drag sets the hit point, the release closes it.
class SpinBigCtr : public Component {
 public:
  FIELDS(Component, spinCtr, spin_UISprite, face, spinPoint_UISprite, bg_UISprite)
  Ref<SpinCtr> spinCtr;
  Ref<Sprite> spin_UISprite, spinPoint_UISprite;
  Ref<Widget> face;         ///< the white within the frame
  Ref<Widget> bg_UISprite;  ///< the veil behind the disc

  void Create() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void Show();   ///< the player opens it
  void Close();  ///< and closes it, also the opponent's, which lies over all
  // ---- the other player's disc
  void OnNetResponseShow();
  void OnNetResponse(Vec2 point);
  void OnNetResponseClose();
  void Update(float dt) override;
  void Hide();
  void _Reset();

 private:
  void Set(Vec2 offset);
  void Follow();
  void Grow();  ///< out of the small ball
  void Shrink();
  Vec3 SmallPlace() const;

  float r = 100, s = 1;  // usable radius; size of the small ball to the disc's
  Vec2 spanVec{0};
  bool closing = false;
  Tween move_;
  bool smoothToTargetSp = false;
  Vec2 targetSp{0};
};

/// The veil: a release beside the disc closes it too.
class SpinBigBgCtr : public Component {
 public:
  FIELDS(Component, spinBigCtr)
  Ref<SpinBigCtr> spinBigCtr;
  void OnPress(bool down) override {
    if (!down) spinBigCtr->Close();
  }
};
