#pragma once
#include "engine/scene/Component.h"

/// The invisible touch area over the table. All other widgets of the HUD are in front of it.
class PlayDragPanelCtr : public Component {
 public:
  void Enable() override;
  void Start() override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  /// Returns whether a tap at this pixel is on an ad. Such a tap clicks the ad and doesn't turn the cue.
  std::function<bool(Vec2 pixel)> isOnAd = [](Vec2) { return false; };

 private:
  void Resize();
  /// Returns how far the finger has moved, as a fraction of the distance at which a press becomes a drag.
  float DragProgress() const;
  bool quickTap = false;     // the touch has not become a drag yet
  Vec2 pressedAt{0};         // pixels
  double touchDownTime = 0;  // s of real time
};
