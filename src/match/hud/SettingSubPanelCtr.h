#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DoTweenAnimationPanel.h"

/// The menu of a match: leave, buy a cue, settings. A press beside the menu closes it.
class SettingSubPanelCtr : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, menu, buyCueBtn, settingBtn, helpBtn)
  ACTIONS(DoTweenAnimationPanel, OnLeave, OnBuyCue, OnSetting, OnBeside)
  Ref<Node> menu;                 ///< slides in from its hidden position, `endPot`
  Ref<Button> buyCueBtn;          ///< can be pressed only in online matches
  Ref<Node> settingBtn, helpBtn;  ///< open this menu and the help; hidden while this menu is open

  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void HideOver() override;
  void ForceHide() override;
  void OnLeave();
  void OnBuyCue();
  void OnSetting();
  void OnBeside();

 private:
  void ShowButtons(bool shown);
  void CloseForDialog();  ///< without an animation
};
