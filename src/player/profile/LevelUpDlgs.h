#pragma once
#include "dialogs/rewards/RewardStageDlg.h"
#include "shop/cues/CueItemCtr.h"

/// A new level, or several at once: the star turns over from the old number to the new one.
class LevelUpDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, star, level, title, bonus, vipPoints, vipCard, confetti)
  Ref<Node> star, confetti;
  Ref<Label> level, title, vipPoints;
  Ref<Sprite> vipCard;
  Ref<PackRewardItem> bonus;

  void ShowIn(float duration) override;
  void OnClose() override;

  /// What follows a match that brought a level, one after the other: the level, rooms that it opens, new
  /// cues, a higher VIP card; then `goOn`.
  static void ShowAll(const Alive& owner, std::function<void()> goOn);
  /// VIP points that come with a level: 10, more from level 20 on.
  static int VipPoints(int level) { return (level + 20) / 20 * 2 + 8; }

 private:
  Tween turn_;
};

/// The rooms that are right for the player from now on.
class UnlockModeDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, title, text, rooms)
  Ref<Label> title, text;
  std::vector<Ref<Node>> rooms;

  /// Does nothing when there are none.
  void ShowIn(float duration) override;
  /// Of the levels above `from`, up to `to`.
  static std::vector<int> GetUnlockModeIds(int from, int to);
};

/// The cues that new levels bring into the shop, to be bought at once.
class UnlockCueDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, title, cueItemCtr)
  Ref<Label> title;
  Ref<CueItemCtr> cueItemCtr;

  /// Does nothing when there are none, or only those that the player has.
  void ShowIn(float duration) override;
  void Refresh() override { cueItemCtr->Refresh(); }
  static std::vector<int> GetUnlockCue(int from, int to);
};
