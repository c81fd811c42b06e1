#pragma once
#include <array>

#include "engine/ui/Controls.h"
#include "shop/cues/CueBuyBtn.h"

struct DD_Cue;

/// Shows force, aim, spin and time of a cue on four nodes of the layout `shop/Stat`. `level`: 0 is the first;
/// -1: the level of the player's cue, or 0 if the player doesn't own this cue.
void ShowCueStats(const std::array<Ref<Node>, 4>& stats, const CueData& cue, int level = -1);

/// The front of a cue's card: its image, its values and its price.
class CueItem : public Component {
 public:
  FIELDS(Component, row, badge, title, level, picture, stats, energy, autoCharge, coin, coinBack, gap, star,
         exp, pieces, pieceIcon, pieceNum, covers, upgradeBtn, buyBtn)
  Ref<Sprite> row, badge, picture;  ///< the card's background, the cue's class (C to S), the cue
  Ref<Label> title, level;
  std::array<Ref<Node>, 4> stats;  ///< force, aim, spin, time
  Ref<Slider> energy;
  Ref<Node> autoCharge;         ///< icon: the cue recharges automatically
  Ref<Widget> coin, gap, star;  ///< the icons of the two bonuses, and the gap between the bonuses
  Ref<Label> coinBack, exp;
  Ref<Node> pieces;
  Ref<Sprite> pieceIcon;  ///< a piece of this cue, not a piece coin
  Ref<Label> pieceNum;
  std::array<Ref<Sprite>, 4> covers;  ///< hide the parts of the cue whose pieces are missing
  Ref<Button> upgradeBtn;
  Ref<CueBuyBtn> buyBtn;

  void Create() override;
  void UpdateUI(const CueData& cue);

 private:
  void UpdateUI_Fragment(const CueData& cue);
  void UpdateUI_Upgrade(const CueData& cue, const DD_Cue* ownedCue);
  int cueId_ = 0;
};

/// The back of a cue's card: its exact values, and its recharging.
class CueItemBack : public Component {
 public:
  FIELDS(Component, title, numbers, energy, energyLeft, chargeBtn, charge, autoCharge, autoCaption, about,
         aboutEnergy, buyBtn)
  Ref<Label> title;
  std::array<Ref<Label>, 6> numbers;  ///< coins back, experience, force, aim, spin, time
  Ref<Slider> energy;
  Ref<Label> energyLeft, charge;
  Ref<Button> chargeBtn, about, aboutEnergy;
  Ref<Toggle> autoCharge;
  Ref<Node> autoCaption;
  Ref<CueBuyBtn> buyBtn;

  void Create() override;
  void UpdateUI(const CueData& cue);

 private:
  void OnRecharge();
  void ShowInfo(int type) const;  ///< `type`: see CueInfoDlgCtr
  int cueId_ = 0;
};
