#pragma once
#include <span>

#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// A bar at the edge of the menu that the screens slide in and out. `startPot` is its place, `endPot` where
/// it waits.
class MenuBar : public DoTweenAnimationPanel {
 public:
  Tween SlideIn(float duration) { return sequence(*this).append(MoveIn(duration)).join(FadeIn(duration)); }
  Tween SlideOut(float duration) { return sequence(*this).append(MoveOut(duration)).join(FadeOut(duration)); }
  bool IsScreen() const override { return false; }
  /// Off the screen at once.
  void Hide() {
    ForceHide();
    node().setPosition(endPot);
  }
  /// Online; offline most of the menu rests.
  static bool IsEnable();
  /// The player pressed something that rests.
  static void TellToConnect();

 protected:
  void Place() {
    node().setPosition(startPot);
    if (auto* panel = node().get<Panel>()) panel->alpha = endAlpha;
  }
};

/// On a button of the bars: pressed while offline, it says what it wants.
class OnlineHint : public Component {
 public:
  void OnClick() override {
    if (!MenuBar::IsEnable()) MenuBar::TellToConnect();
  }
  static void Add(std::span<const Ref<Button>> buttons) {
    for (auto& button : buttons) button->node().add<OnlineHint>();
  }
};
