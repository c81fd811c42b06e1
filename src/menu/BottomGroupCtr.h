#pragma once
#include <vector>

#include "engine/ui/Controls.h"
#include "menu/MenuBar.h"

/// The bar at the bottom of the menu: buttons for the shop, the friends and other screens, and the settings
/// or the back button.
class BottomGroupCtr : public MenuBar {
 public:
  FIELDS(MenuBar, onlineBtns, backBtn, settingBtn)
  ACTIONS(MenuBar, OnBackBtn)

  std::vector<Ref<Button>> onlineBtns;  ///< disabled while offline
  Ref<Node> backBtn, settingBtn;

  void Start() override { OnlineHint::Add(onlineBtns); }
  void Show(bool backBtnVisible);
  void ShowOffline();  ///< shows the bar at once, without the back button
  void UpdateUI();

  void OnBackBtn();
};
