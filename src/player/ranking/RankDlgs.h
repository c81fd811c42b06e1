#pragma once
#include "core/values/Var.h"
#include "engine/ui/Controls.h"
#include "ui/Tabs.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// Last week's result in one of the rankings, and the prize of the first three.
class RankResultDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, place, text, none, prize, icon, amount, button, word, emblem, lit)
  Ref<Label> place, text, none, amount, word;
  Ref<Node> prize;
  Ref<Sprite> icon, emblem;
  Ref<Button> button;
  std::vector<Ref<Node>> lit;  ///< trophy, rays, lamp: only for a prize

  using DlgPanel::ShowIn;
  void ShowIn(float duration, int typeId);
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnDone();
  int m_TypeId = Var::TYPE_LEAGUE_LV;
  bool canGetPrize = false;
};

/// How a ranking works. For the league also what each of the seven brings.
class RankRuleDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, tabs, tabRow, list, rule)
  Ref<Label> title, rule;
  Ref<Tabs> tabs;  ///< the leagues, the rules
  std::array<Ref<Node>, 2> tabRow;
  Ref<RowList> list;

  using DlgPanel::ShowIn;
  void ShowIn(float duration, int typeId);

 protected:
  void Init() override;

 private:
  int m_Type = Var::TYPE_LEAGUE_LV;
};
