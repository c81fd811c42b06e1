#pragma once
#include <vector>

#include "engine/ui/Controls.h"
#include "menu/MenuBar.h"
#include "ui/avatar/AvatarCtr.h"

/// The top of the menu: who the player is, what they own, and the ways to earn more.
class TopGroupCtr : public MenuBar {
 public:
  FIELDS(MenuBar, avatarCtr, name_UILabel, lv_UILabel, lv_Progress_UISlider, coin_UILabel, gem_UILabel,
         cuePieceLabel, onlineBtns, onlineSprites, freeCoin_UIBtn, freeCoinLeftTime_UILabel, connectBtn,
         state_UILabel, handle_UISprite)
  ACTIONS(MenuBar, OnShowPlayerInf, OnShowCoin, OnShowGem, OnShowCuePiece, OnFreeCoin, OnSlot, OnDailyBouns,
          OnCueBox, OnVideo, OnPiggy, OnFestival, OnConnect)

  Ref<AvatarCtr> avatarCtr;
  Ref<Label> name_UILabel, lv_UILabel;
  Ref<Slider> lv_Progress_UISlider;
  Ref<Label> coin_UILabel, gem_UILabel, cuePieceLabel;
  std::vector<Ref<Button>> onlineBtns;     ///< rest while offline
  std::vector<Ref<Sprite>> onlineSprites;  ///< grey while offline
  Ref<Button> freeCoin_UIBtn;
  Ref<Label> freeCoinLeftTime_UILabel;
  Ref<Button> connectBtn;  ///< only offline
  Ref<Label> state_UILabel;
  Ref<Node> handle_UISprite;  ///< points at the avatar until the player has looked

  void Update(float dt) override;
  void Show();
  void ShowOffline();
  void UpdateUI();
  void CheckTutorial();

  void OnShowPlayerInf();
  void OnShowCoin();
  void OnShowGem();
  void OnShowCuePiece();
  void OnFreeCoin();
  void OnSlot();
  void OnDailyBouns();
  void OnCueBox();
  void OnVideo();
  void OnPiggy();
  void OnFestival();
  void OnConnect();

 private:
  void UpdateUI_Coin(int64_t coins);
  void UpdateUI_FreeCoins();
  int64_t tmpCoin = 0, currCoin = 0;
  Tween coinTweener, pointing_;
  float second_ = 0;
};
