#include "menu/BottomGroupCtr.h"

#include "menu/MenuSceneCtr.h"

void BottomGroupCtr::Show(bool backBtnVisible) {
  Appear();
  SetItemVisible(backBtn, backBtnVisible);
  SetItemVisible(settingBtn, !backBtnVisible);
  UpdateUI();
}
void BottomGroupCtr::ShowOffline() {
  MoveIntoView();  // before `Show`, which positions the nodes that are anchored to the bar
  Show(/*backBtnVisible=*/false);
}
void BottomGroupCtr::UpdateUI() {
  for (auto& button : onlineBtns) button->setClickable(IsEnable());
}

void BottomGroupCtr::OnBackBtn() { MenuSceneCtr::Instance().OnBackButton(); }
