#pragma once
#include <array>
#include <set>

#include "engine/ui/Controls.h"
#include "player/achievements/AchievementMgr.h"
#include "ui/list/RowList.h"
#include "ui/panel/SlideScreen.h"

/// A row of the awards: its sign with three stars, what it wants, and either the way that is left or the
/// reward.
class AchItem : public Component {
 public:
  FIELDS(Component, row, sign, emoji, stars, title, text, way, coin, amount, count, bar, claim, claimIcon,
         claimAmount, done, burst)
  Ref<Sprite> row, sign;
  Ref<Label> emoji;
  std::array<Ref<Sprite>, 3> stars;
  Ref<Label> title, text;
  Ref<Node> way;
  Ref<Sprite> coin;
  Ref<Label> amount, count;
  Ref<Slider> bar;
  Ref<Button> claim;
  Ref<Sprite> claimIcon;
  Ref<Label> claimAmount;
  Ref<Label> done;
  Ref<Sprite> burst;  ///< rays behind a new star

  void UpdateUI(const Achievement& achievement);
  /// The reward has been collected: a star is stamped on, and the bar runs to where the next tier stands.
  /// `inRow`: how many have been collected in a row, this one included.
  void Celebrate(const Achievement& achievement, int inRow);

 private:
  Tween stamp_, run_;
};

/// All awards. Opens on the first reward that waits, and glides on to the next after each one collected.
class AchGroupCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, list, stars)
  Ref<RowList> list;
  Ref<Label> stars;

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  void ShowStars();
  void OnCollect(int index);
  void CollectOver(int index, bool paid);
  void Celebrate(int index);
  void Loc2FirstUnlockAch(bool instant);
  void OnReconnected();

  int asked_ = -1;         ///< the row whose claim the server has not answered
  std::set<int> next_;     ///< rows that were tapped meanwhile; their turn comes once it is paid
  bool inDialog_ = false;  ///< a dialog waits for it
  int celebrated_ = -1;
  int inRow_ = 0;
  double lastAt_ = 0;  ///< seconds
  Tween patience_, glide_;
};
