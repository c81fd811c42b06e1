/*
 * Slides the match menu in and out, and hides the buttons that open it and the help while it is
 * shown. Both ways of closing, the animated HideOut and the immediate ForceHide, bring these
 * buttons back. The menu's own entries close it at once before they open something else.
 */
#include "match/hud/SettingSubPanelCtr.h"

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "shop/ShopPanelCtr.h"
#include "ui/MenuLink.h"

void SettingSubPanelCtr::ShowButtons(bool shown) {
  SetItemVisible(settingBtn, shown);
  SetItemVisible(helpBtn, shown);
}

void SettingSubPanelCtr::ShowIn(float duration) {
  PlayShow([&] {
    // `startPot` is the open position, so HideOut runs the same path backwards.
    return sequence(*this).append(tween(*this, localPosition(*menu), startPot, duration).from(endPot));
  });
  Appear();
  ShowButtons(false);
  buyCueBtn->setClickable(GameData::Instance().poolData.isNetVs);
}

void SettingSubPanelCtr::HideOut(float duration) {
  PlayHide([&] {
    return sequence(*this)
        .append(tween(*this, localPosition(*menu), endPot, duration).from(startPot))
        .then([this] { HideOver(); });
  });
}

void SettingSubPanelCtr::HideOver() {
  DoTweenAnimationPanel::HideOver();
  ShowButtons(true);
}

void SettingSubPanelCtr::ForceHide() {
  DoTweenAnimationPanel::ForceHide();
  ShowButtons(true);
}

void SettingSubPanelCtr::OnBeside() {
  // A second press while the menu is already sliding out must not close it again.
  if (!IsHiding()) CloseThis();
}

void SettingSubPanelCtr::CloseForDialog() {
  PlaySceneCtr::Instance()->RemovePanel(this);
  ForceHide();
}

void SettingSubPanelCtr::OnLeave() {
  CloseForDialog();
  PlayPanelCtr::Instance()->ShowLeaveDlg();
}
void SettingSubPanelCtr::OnBuyCue() {
  CloseForDialog();
  ShopPanelCtr::Open(/*showCue=*/true);
}
void SettingSubPanelCtr::OnSetting() {
  CloseForDialog();
  MenuLink::Open("settings");
}
