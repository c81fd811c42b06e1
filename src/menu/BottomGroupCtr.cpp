#include "menu/BottomGroupCtr.h"

#include "menu/MenuSceneCtr.h"
#include "ui/NotYet.h"

void BottomGroupCtr::Show(bool backBtnVisible) {
  SetItemVisible(&node(), true);
  SetItemVisible(backBtn, backBtnVisible);
  SetItemVisible(settingBtn, !backBtnVisible);
  m_IsVisible = true;
  UpdateUI();
}
void BottomGroupCtr::ShowOffline() {
  Show(false);
  Place();
}
void BottomGroupCtr::UpdateUI() {
  for (auto& button : onlineBtns) button->setEnabledLook(IsEnable());
}

void BottomGroupCtr::OnBackBtn() { MenuSceneCtr::Instance().OnBack(); }
void BottomGroupCtr::OnSetting() { NotYet("settings"); }
void BottomGroupCtr::OnDailyTask() { NotYet("daily tasks"); }
void BottomGroupCtr::OnRank() { NotYet("ranking"); }
void BottomGroupCtr::OnAch() { NotYet("achievements"); }
void BottomGroupCtr::OnShop() { NotYet("shop"); }
void BottomGroupCtr::OnFriend() { NotYet("friends"); }
void BottomGroupCtr::OnMail() { NotYet("mail"); }
void BottomGroupCtr::OnHamper() { NotYet("hamper"); }
void BottomGroupCtr::OnVip() { NotYet("VIP"); }
