#include "match/hud/SettingSubPanelCtr.h"

#include "core/sound/AudioManager.h"
#include "data/GameData.h"
#include "match/hud/PlayPanelCtr.h"
#include "ui/NotYet.h"

void SettingSubPanelCtr::ShowIn(float duration) {
  PlayShow([&] {
    return sequence(*this).append(tween(*this, localPosition(*menu), startPot, duration).from(endPot));
  });
  SetItemVisible(&node(), true);
  m_IsVisible = true;
  buyCueBtn->setEnabledLook(GameData::Instance().poolData.isNetVs);
}

void SettingSubPanelCtr::HideOut(float duration) {
  PlayHide([&] {
    return sequence(*this)
        .append(tween(*this, localPosition(*menu), endPot, duration).from(startPot))
        .then([this] { HideOver(); });
  });
}

void SettingSubPanelCtr::OnLeave() {
  AudioManager::PlaySound_Btn();
  ForceHide();
  PlayPanelCtr::Instance()->ShowLeaveDlg();
}
void SettingSubPanelCtr::OnBuyCue() { NotYet("shop"); }
void SettingSubPanelCtr::OnSetting() { NotYet("settings"); }
