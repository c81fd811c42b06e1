#pragma once
#include "engine/ui/Panel.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// A bar at the edge of the menu that the screens slide in and out. `startPot` is its place, `endPot` where
/// it waits.
class MenuBar : public DoTweenAnimationPanel {
 public:
  Tween SlideIn(float duration) { return sequence(*this).append(MoveIn(duration)).join(FadeIn(duration)); }
  Tween SlideOut(float duration) { return sequence(*this).append(MoveOut(duration)).join(FadeOut(duration)); }
  /// Off the screen at once.
  void Hide() {
    ForceHide();
    node().setPosition(endPot);
  }
  /// Online; offline most of the menu rests.
  static bool IsEnable();

 protected:
  void Place() {
    node().setPosition(startPot);
    if (auto* panel = node().get<Panel>()) panel->alpha = endAlpha;
  }
};
