#pragma once
#include <span>

#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// A bar at the edge of the menu. The menu's screens slide it in and out.
class MenuBar : public DoTweenAnimationPanel {
 public:
  Tween SlideIn(float duration) { return sequence(*this).append(MoveIn(duration)).join(FadeIn(duration)); }
  Tween SlideOut(float duration) { return sequence(*this).append(MoveOut(duration)).join(FadeOut(duration)); }
  bool IsScreen() const override { return false; }
  /// Hides the bar at once.
  void Hide() {
    ForceHide();
    node().setPosition(endPot);
  }
  /// Returns false while the player plays offline. Then most buttons of the menu are disabled.
  static bool IsEnable();
  /// Tells the player to connect. Call when the player has pressed a disabled button.
  static void ShowConnectHint();

 protected:
  /// Moves the bar to its visible position at once, and makes it opaque. Doesn't activate it.
  void MoveIntoView() {
    node().setPosition(startPot);
    if (auto* panel = node().get<Panel>()) panel->alpha = endAlpha;
  }
};

/// Added to buttons that need a connection: tells the player to connect when such a button is pressed
/// offline.
class OnlineHint : public Component {
 public:
  void OnClick() override {
    if (!MenuBar::IsEnable()) MenuBar::ShowConnectHint();
  }
  static void Add(std::span<const Ref<Button>> buttons) {
    for (auto& button : buttons) button->node().add<OnlineHint>();
  }
};
