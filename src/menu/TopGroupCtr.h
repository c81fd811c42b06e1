#pragma once
#include <vector>

#include "engine/ui/Controls.h"
#include "menu/MenuBar.h"
#include "ui/UIBadgeButton.h"
#include "ui/avatar/AvatarCtr.h"

/// The top of the menu: who the player is, what they own, and the ways to earn more.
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
  std::vector<Ref<Button>> onlineBtns;     ///< rest while offline
  std::vector<Ref<Sprite>> onlineSprites;  ///< grey while offline
  Ref<Button> freeCoin_UIBtn;
  Ref<Label> freeCoinLeftTime_UILabel;
  Ref<UIBadgeButton> freeCoinTip;
  Ref<Node> festivalBtn, PiggyBtn;  ///< only while there is one
  Ref<Node> videoBtn;               ///< only where videos can be played
  Ref<Button> connectBtn;           ///< only offline
  Ref<Label> state_UILabel;

  void Start() override;
  void Update(float dt) override;
  void Show();
  void ShowOffline();
  void UpdateUI();
  void UpdateUI_Tip();
  /// Points at the avatar when the player has never changed theirs.
  void CheckTutorial();

  void OnShowPlayerInf();
  void OnFreeCoin();
  void OnConnect();

 private:
  void UpdateUI_FreeCoins();
  void UpdateVideos();
  void UpdateDay();

  int64_t day_ = 0;  // of the server's clock
  float freeCoinTimer_ = 0, videoTimer_ = 0;
};
