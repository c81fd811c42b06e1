#pragma once
#include <array>
#include <set>

#include "engine/ui/Controls.h"
#include "player/achievements/AchievementMgr.h"
#include "ui/list/RowList.h"
#include "ui/panel/SlideScreen.h"

/// A row of the awards page: an icon, three stars, the task, and either the progress or the button that
/// collects the reward.
class AchItem : public Component {
 public:
  FIELDS(Component, row, sign, emoji, stars, title, text, way, coin, amount, count, bar, claim, claimIcon,
         claimAmount, done, burst)
  Ref<Sprite> row;
  Ref<Sprite> sign;  ///< the icon, if it is a sprite
  Ref<Label> emoji;  ///< the icon, if it is an emoji
  std::array<Ref<Sprite>, 3> stars;
  Ref<Label> title, text;
  Ref<Node> way;      ///< shown until the tier's target is reached; contains the next four parts
  Ref<Sprite> coin;   ///< currency of the reward
  Ref<Label> amount;  ///< of the reward
  Ref<Label> count;   ///< "3/10"
  Ref<Slider> bar;
  Ref<Button> claim;  ///< collects the reward; contains the next two parts
  Ref<Sprite> claimIcon;
  Ref<Label> claimAmount;
  Ref<Label> done;    ///< shown when all three tiers are collected
  Ref<Sprite> burst;  ///< rays behind a new star

  void UpdateUI(const Achievement& achievement);
  /// Shows that the reward has been collected: a star is stamped on, and the bar moves to the progress of the
  /// next tier. `rewardStreak`: how many rewards the player has collected in quick succession, including this
  /// one.
  void ShowNewStar(const Achievement& achievement, int rewardStreak);

 private:
  Tween starAnimation_, barAnimation_;
};

/// The awards page. It opens at the first reward that is ready, and scrolls to the next after each collected
/// reward.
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
  void ShowNewStar(int index);
  void Loc2FirstUnlockAch(bool instant);  ///< scrolls to the first reward that is ready
  void OnReconnected();

  int requestedRow_ = -1;      ///< the row whose reward was requested, until the server answers; -1: none
  std::set<int> waitingRows_;  ///< rows that the player tapped meanwhile; requested once the server has paid
  bool isDialogOpen_ = false;  ///< the waiting dialog was opened for `requestedRow_`
  int celebratedRow_ = -1;     ///< the row whose new star is being shown; -1: none
  int rewardStreak_ = 0;       ///< rewards collected in quick succession
  double lastRewardTime_ = 0;  ///< time of the last collected reward, in seconds
  Tween dialogDelay_, scrollDelay_;
};
