#pragma once
#include <array>

#include "data/NetData.h"
#include "engine/ui/Controls.h"
#include "ui/Countdown.h"
#include "ui/Tabs.h"
#include "ui/avatar/AvatarCtr.h"
#include "ui/list/RowList.h"
#include "ui/panel/SlideScreen.h"

/// A row of the weekly ranking, from the fourth place on.
class RankItem : public Component {
 public:
  FIELDS(Component, row, place, avatar, lv, title, flag, winnings)
  Ref<Sprite> row, flag;
  Ref<AvatarCtr> avatar;
  Ref<Label> place, lv, winnings;
  Ref<Label> title;  ///< the player's name

  void UpdateUI(const WeekScoreItem& item, int rank);  ///< `rank`: 0 is the first place
};

/// A place on the podium: first, second or third. Without a player, it shows only the prize.
class RankLeader : public Component {
 public:
  FIELDS(Component, avatar, medal, title, won, wonAmount, prizeIcon, prize)
  Ref<AvatarCtr> avatar;
  Ref<Label> medal, prize;
  Ref<Label> title;  ///< the player's name
  Ref<Node> won;     ///< the player's winnings in this week; contains `wonAmount`
  Ref<Label> wonAmount;
  Ref<Sprite> prizeIcon;

  /// `item`: the player; null if there is none. `typeId`: the ranking, as in `RankGroupCtr::TypeId`. `rank`:
  /// 0 is the first place, 2 the third.
  void UpdateUI(const WeekScoreItem* item, int typeId, int rank);
};

/// The player's place in the ranking, at the top of the page.
class RankTopGroupCtr : public Component {
 public:
  FIELDS(Component, emblem, world, league, place, winnings, next, nextText, timeLeft, lastWeek, badge, info)
  Ref<Sprite> emblem;
  Ref<Node> world;  ///< shown instead of the emblem in the world ranking
  Ref<Label> league, place, winnings;
  Ref<Node> next;  ///< what the player needs for the next place; contains `nextText`
  Ref<Label> nextText;
  Ref<Countdown> timeLeft;  ///< until the week ends
  Ref<Button> lastWeek;     ///< opens last week's result
  Ref<Node> badge;          ///< on `lastWeek` while the player can collect a prize
  Ref<Button> info;         ///< opens the rules

  void UpdateUI(int typeId, bool valid);  ///< `valid`: the server has sent the rankings
};

/// The weekly rankings of the player's league, the player's country and the world.
class RankGroupCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, tabs, own, leaders, list, loading, content)
  Ref<Tabs> tabs;
  Ref<RankTopGroupCtr> own;  ///< the player's place
  std::array<Ref<RankLeader>, 3> leaders;
  Ref<RowList> list;
  Ref<Node> loading, content;

  void Create() override;
  void Refresh() override;
  /// The ranking that is shown: Var::TYPE_WORLD, TYPE_REGION or TYPE_LEAGUE_LV.
  int TypeId() const;

 protected:
  void Init() override;

 private:
  void RequestRankings();
  void LoadDataOver();
  void ShowItems();
  void OnLastWeekResult();
  bool m_Valid = false;   ///< the server has answered the last request
  Tween newWeekRequest_;  ///< requests the rankings again when the week has ended
};

/// Opens the profile of a player in the ranking.
void ShowProfileOf(const WeekScoreItem& item);
/// Returns the title of a ranking: "Gold League", "France", "World".
std::string RankingName(int typeId);
/// Returns the name of a league's emblem sprite.
std::string LeagueEmblem(int league);
