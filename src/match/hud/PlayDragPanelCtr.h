#pragma once
#include "engine/scene/Component.h"

/// The invisible touch area over the table: the lowest widget of the HUD.
class PlayDragPanelCtr : public Component {
 public:
  void Enable() override;
  void Start() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  /// Whether a tap at this pixel is for something beside the table, and turns no cue.
  std::function<bool(Vec2 pixel)> isTapTaken = [](Vec2) { return false; };

 private:
  void Resize();
  float Way() const;  ///< of the finger from where it was put; from 1 on it is a drag everywhere
  bool quickTap = false;
  Vec2 from{0};  // pixels
  double touchDownTime = 0;
};
