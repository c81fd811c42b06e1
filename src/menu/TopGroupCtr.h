#pragma once
#include <vector>

#include "engine/ui/Controls.h"
#include "menu/MenuBar.h"
#include "ui/UIBadgeButton.h"
#include "ui/avatar/AvatarCtr.h"

/// The bar at the top of the menu: the player's name and level, the balance, and buttons for bonuses and
/// stores.
class TopGroupCtr : public MenuBar {
 public:
  FIELDS(MenuBar, name_UILabel, lv_UILabel, lv_Progress_UISlider, avatarCtr, storeBtns, onlineBtns,
         onlineSprites, freeCoin_UIBtn, freeCoinLeftTime_UILabel, freeCoinTip, festivalBtn, PiggyBtn,
         videoBtn, connectBtn, state_UILabel)
  ACTIONS(MenuBar, OnShowPlayerInf, OnFreeCoin, OnConnect)

  Ref<Label> name_UILabel, lv_UILabel;
  Ref<Slider> lv_Progress_UISlider;
  Ref<AvatarCtr> avatarCtr;
  std::vector<Ref<Button>> storeBtns;      ///< to the stores for coins and gems
  std::vector<Ref<Button>> onlineBtns;     ///< disabled while offline
  std::vector<Ref<Sprite>> onlineSprites;  ///< grey while offline
  Ref<Button> freeCoin_UIBtn;
  Ref<Label> freeCoinLeftTime_UILabel;
  Ref<UIBadgeButton> freeCoinTip;  ///< badge of the button for free coins
  Ref<Node> festivalBtn;           ///< shown only while a festival's page is available
  Ref<Node> PiggyBtn;              ///< shown only while there is a piggy bank
  Ref<Node> videoBtn;              ///< shown only where video ads can be played
  Ref<Button> connectBtn;          ///< shown only while offline
  Ref<Label> state_UILabel;        ///< text of `connectBtn`

  void Start() override;
  void Update(float dt) override;
  void Show();
  void ShowOffline();  ///< shows the bar at once, without sliding in; for a menu that opens offline
  void UpdateUI();
  void UpdateUI_Tip();  ///< updates the badges of the menu's buttons
  /// Shows a hand that points at the player's avatar, until the player has opened the profile or has a second
  /// avatar.
  void CheckTutorial();

  void OnShowPlayerInf();
  void OnFreeCoin();
  void OnConnect();

 private:
  void UpdateUI_FreeCoins();
  void RefreshVideoRewards();
  void RefreshAfterMidnight();

  int64_t checkedDay_ = 0;  // the server's date at the last check: days since 1970; 0: not checked yet
  float secondsSinceFreeCoinUpdate_ = 0;
  float secondsSinceRefresh_ = 0;  // since the last check whether the server has newer data
};
