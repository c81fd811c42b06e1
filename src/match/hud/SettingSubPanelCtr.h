#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The menu that drops down during a match: leave, buy a cue, settings. A press beside it lifts it again.
class SettingSubPanelCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, menu, buyCueBtn)
  ACTIONS(DoTweenAnimationPanel, OnLeave, OnBuyCue, OnSetting, OnBeside)
  Ref<Node> menu;         ///< slides between `startPot` and `endPot`
  Ref<Button> buyCueBtn;  ///< online only

  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void OnLeave();
  void OnBuyCue();
  void OnSetting();
  void OnBeside() { HideOut(0.5f); }
};
