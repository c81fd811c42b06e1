#pragma once
#include <vector>

#include "engine/ui/Controls.h"
#include "menu/MenuBar.h"

/// The rail at the bottom: the ways to the side screens, and settings or back.
class BottomGroupCtr : public MenuBar {
 public:
  FIELDS(MenuBar, onlineBtns, backBtn, settingBtn)
  ACTIONS(MenuBar, OnBackBtn)

  std::vector<Ref<Button>> onlineBtns;
  Ref<Node> backBtn, settingBtn;

  void Start() override { OnlineHint::Add(onlineBtns); }
  void Show(bool backBtnVisible);
  void ShowOffline();
  void UpdateUI();

  void OnBackBtn();
};
