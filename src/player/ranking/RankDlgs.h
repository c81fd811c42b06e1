#pragma once
#include "core/values/Var.h"
#include "engine/ui/Controls.h"
#include "ui/Tabs.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// The player's result of last week in a ranking. The first three places win a prize.
class RankResultDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, place, text, none, prize, icon, amount, button, word, emblem, lit)
  Ref<Label> place, text, amount;
  Ref<Label> none;  ///< shown instead of `prize` if the player has won no prize
  Ref<Label> word;  ///< caption of the button
  Ref<Node> prize;
  Ref<Sprite> icon, emblem;
  Ref<Button> button;
  std::vector<Ref<Node>> lit;  ///< trophy, rays and lamp: shown only with a prize

  using DlgPanel::ShowIn;
  void ShowIn(float duration, int typeId);  ///< Var::TYPE_WORLD, TYPE_REGION or TYPE_LEAGUE_LV
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnDone();
  int m_TypeId = Var::TYPE_LEAGUE_LV;
  bool canGetPrize = false;  ///< the player has won a prize and hasn't collected it yet
};

/// Explains how a ranking works. For the league ranking, also lists the seven leagues and their prizes.
class RankRuleDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, tabs, tabRow, list, rule)
  Ref<Label> title, rule;
  Ref<Tabs> tabs;                   ///< leagues and rules
  std::array<Ref<Node>, 2> tabRow;  ///< the buttons of `tabs`, hidden for other rankings than the league's
  Ref<RowList> list;

  using DlgPanel::ShowIn;
  void ShowIn(float duration, int typeId);  ///< Var::TYPE_WORLD, TYPE_REGION or TYPE_LEAGUE_LV

 protected:
  void Init() override;

 private:
  int m_Type = Var::TYPE_LEAGUE_LV;
};
