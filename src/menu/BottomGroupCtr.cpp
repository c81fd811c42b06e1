#include "menu/BottomGroupCtr.h"

#include "menu/MenuSceneCtr.h"

void BottomGroupCtr::Show(bool backBtnVisible) {
  Appear();
  SetItemVisible(backBtn, backBtnVisible);
  SetItemVisible(settingBtn, !backBtnVisible);
  UpdateUI();
}
void BottomGroupCtr::ShowOffline() {
  Place();  // must come first: what is anchored to the bar is laid out when it is shown
  Show(false);
}
void BottomGroupCtr::UpdateUI() {
  for (auto& button : onlineBtns) button->setClickable(IsEnable());
}

void BottomGroupCtr::OnBackBtn() { MenuSceneCtr::Instance().OnBack(); }
