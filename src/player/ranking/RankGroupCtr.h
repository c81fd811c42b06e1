#pragma once
#include <array>

#include "data/NetData.h"
#include "engine/ui/Controls.h"
#include "ui/Countdown.h"
#include "ui/Tabs.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/list/RowList.h"
#include "ui/panel/SlideScreen.h"

/// A line of the weekly ranking, from the fourth place on.
class RankItem : public Component {
 public:
  FIELDS(Component, row, place, avatar, lv, title, flag, winnings)
  Ref<Sprite> row, flag;
  Ref<AvatarCtr> avatar;
  Ref<Label> place, lv, title, winnings;

  void UpdateUI(const WeekScoreItem& item, int rank);
};

/// One of the first three on their podium. An empty step shows what it would bring.
class RankLeader : public Component {
 public:
  FIELDS(Component, avatar, medal, title, won, wonAmount, prizeIcon, prize)
  Ref<AvatarCtr> avatar;
  Ref<Label> medal, title, wonAmount, prize;
  Ref<Node> won;
  Ref<Sprite> prizeIcon;

  void UpdateUI(const WeekScoreItem* item, int typeId, int rank);
};

/// The own place: the first thing that one reads.
class RankTopGroupCtr : public Component {
 public:
  FIELDS(Component, emblem, world, league, place, winnings, next, nextText, timeLeft, lastWeek, badge, info)
  Ref<Sprite> emblem;
  Ref<Node> world;  ///< in the emblem's place
  Ref<Label> league, place, winnings, nextText;
  Ref<Node> next, badge;
  Ref<Countdown> timeLeft;
  Ref<Button> lastWeek, info;

  void UpdateUI(int typeId, bool valid);
};

/// The rankings of the week: of the own league, the own country and the world.
class RankGroupCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, tabs, own, leaders, list, loading, content)
  Ref<Tabs> tabs;
  Ref<RankTopGroupCtr> own;
  std::array<Ref<RankLeader>, 3> leaders;
  Ref<RowList> list;
  Ref<Node> loading, content;

  void Create() override;
  void Refresh() override;
  /// Var::TYPE_WORLD, TYPE_REGION, TYPE_LEAGUE_LV
  int TypeId() const;

 protected:
  void Init() override;

 private:
  void Ask();
  void LoadDataOver();
  void ShowItems();
  void OnLastWeekResult();
  bool m_Valid = false;  ///< the last question was answered
  Tween newWeek_;        ///< will ask for it
};

/// What the row's or the leader's face leads to.
void ShowProfileOf(const WeekScoreItem& item);
/// "Gold League", "France", "World".
std::string RankingName(int typeId);
