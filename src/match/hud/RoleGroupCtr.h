#pragma once
#include "engine/ui/Label.h"
#include "ui/avatar/AvatarCtr.h"

/// The bar of one player: avatar, name, level, and a ring that shows the time left.
class PlayRoleCtr : public Component {
 public:
  FIELDS(Component, time_UISprite, bar, barOff, level, name_UILabel, lv_Num_UILabel, face, shade)
  ACTIONS(Component, OnShowInf)
  Ref<Sprite> time_UISprite;
  Ref<Node> bar, barOff;  ///< backgrounds: the player has the turn, or not
  Ref<Node> level;
  Ref<Label> name_UILabel, lv_Num_UILabel;
  Ref<AvatarCtr> face;
  Ref<Node> shade;  ///< darkens the avatar while the player doesn't have the turn

  void UpdateUI(bool isSelf);
  void SetHighLight(bool isOn);
  void SetTime(float fraction);  ///< time left, as a fraction of a whole turn
  void OnShowInf();              ///< opens the player's profile, in online matches

 private:
  bool isSelf = false;
};

/// Shows the avatar of a player of this match.
void ShowFace(AvatarCtr& face, bool isSelf);

/// Both players' bars, and between them the prize and the score.
class RoleGroupCtr : public Component {
 public:
  FIELDS(Component, playRole1Ctr, playRole2Ctr, coin_UIWidget, score_UILabel, turn_UILabel, coinmask_UISprite)
  Ref<PlayRoleCtr> playRole1Ctr, playRole2Ctr;
  Ref<Node> coin_UIWidget;
  Ref<Label> score_UILabel;     ///< the prize
  Ref<Label> turn_UILabel;      ///< the score, or the tournament round
  Ref<Node> coinmask_UISprite;  ///< background of `turn_UILabel`

  void _Reset();
  void UpdateUI();             ///< call each step of a turn
  void SetAllGray(bool gray);  ///< true: neither player has the turn

 private:
  void UpdateScore();    ///< for an offline match
  void UpdateUI_Coin();  ///< for an online match: prize and score
  bool m_IsAllGray = false;
};
