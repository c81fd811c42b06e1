#include "menu/BottomGroupCtr.h"

#include "menu/MenuSceneCtr.h"

void BottomGroupCtr::Show(bool backBtnVisible) {
  Appear();
  SetItemVisible(backBtn, backBtnVisible);
  SetItemVisible(settingBtn, !backBtnVisible);
  UpdateUI();
}
void BottomGroupCtr::ShowOffline() {
  Place();  // first: what hangs on the bar is laid out once it shows
  Show(false);
}
void BottomGroupCtr::UpdateUI() {
  for (auto& button : onlineBtns) button->setEnabledLook(IsEnable());
}

void BottomGroupCtr::OnBackBtn() { MenuSceneCtr::Instance().OnBack(); }
