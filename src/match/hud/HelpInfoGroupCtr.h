#pragma once
#include <array>

#include "match/hud/SideBubble.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// Tips at the controls: all at once when the player asks, and one at a time on the first own turns.
class HelpInfoGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, items, controls, boxCollider, helpBtn)
  ACTIONS(DoTweenAnimationPanel, OnPressed)
  /// By tip id: fine aim, spin, opponent, chat, leave; then the power bar and the two push-out buttons.
  std::array<Ref<SideBubble>, 8> items;
  std::array<Ref<Widget>, 8> controls;  ///< what they speak of; none while it cannot be pressed
  Ref<Node> boxCollider;                ///< takes the press that closes the overlay
  Ref<Node> helpBtn;

  void _Reset();
  void ShowIn(float duration) override;  ///< all of them
  void HideOut(float duration) override;
  void ForceHide() override { HideOut(0); }
  bool IOnBackHide() override { return HideOut(0), true; }
  void OnPressed() { CloseThis(); }
  void ShowTip();  ///< the next first-time tip; never at the first occasion of a match
  void HideTip();
  /// The player used a control: its tip goes at once.
  void HandleCurTip(int tipId);
  bool ShowInRoundStart() const;
  void Update(float dt) override;

 private:
  bool ShowItem(int tipId);
  void HideItems();
  void OnNext();
  int curTipId = -1;
  bool armed = false;  // the first occasion has passed
  float showTime = 0;
  Tween flash_;
};
