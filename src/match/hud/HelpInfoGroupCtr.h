#pragma once
#include <array>

#include "match/hud/SideBubble.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// Tips beside the controls. The help button shows all of them. In a new player's first turns, the first five
/// tips also appear by themselves, one at a time.
class HelpInfoGroupCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, items, controls, boxCollider, helpBtn)
  ACTIONS(DoTweenAnimationPanel, OnPressed)
  /// By tip id: fine aim, spin, opponent, chat, leave; then the power bar and the two push-out buttons.
  std::array<Ref<SideBubble>, 8> items;
  std::array<Ref<Widget>, 8> controls;  ///< explained by the tips; no tip for a control that can't be pressed
  Ref<Node> boxCollider;                ///< takes the press that closes the tips
  Ref<Node> helpBtn;

  void _Reset();
  void ShowIn(float duration) override;  ///< shows all tips
  void HideOut(float duration) override;
  void ForceHide() override { HideOut(/*duration=*/0); }
  bool IOnBackHide() override {
    HideOut(/*duration=*/0);
    return true;
  }
  void OnPressed() { CloseThis(); }
  void ShowTip();  ///< shows the next tip for new players; the first call in a match does nothing
  void HideTip();
  /// Call when the player has used a control. If the control's tip is shown, hides this tip and
  /// skips the next tip.
  void HandleCurTip(int tipId);
  /// Returns false if the next tip is about the opponent's state or the chat. Such a tip appears only when
  /// the turn has passed from the opponent to the player.
  bool ShowInRoundStart() const;
  void Update(float dt) override;

 private:
  bool ShowItem(int tipId);  ///< false: the tip's control can't be pressed now
  void HideItems();
  void OnNext();                 ///< counts the next automatic tip as seen
  int curTipId = -1;             // the tip that has appeared by itself; -1: none
  bool wasTipRequested = false;  // ShowTip has been called in this match
  float showTime = 0;            // seconds since the tip `curTipId` appeared
  Tween pulse_;
};
