#pragma once
#include "dialogs/rewards/RewardStageDlg.h"
#include "shop/cues/CueItemCtr.h"

/// Shows that the player has reached a new level, or several levels at once. The star turns over from the old
/// number to the new number.
class LevelUpDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, star, level, title, bonus, vipPoints, vipCard, confetti)
  Ref<Node> star, confetti;
  Ref<Label> level, title, vipPoints;
  Ref<Sprite> vipCard;
  Ref<PackRewardItem> bonus;

  void ShowIn(float duration) override;
  void OnClose() override;

  /// Shows everything that follows a level-up after a match, one dialog after the other: the new level, new
  /// rooms, new cues, a higher VIP card. Then calls `onDone`.
  static void ShowAll(const Alive& owner, std::function<void()> onDone);
  /// Returns the VIP points for reaching a level: 10 below level 20, then 2 more for every 20 levels.
  static int VipPoints(int level) { return (level + 20) / 20 * 2 + 8; }

 private:
  Tween starTurn_;
};

/// Shows the rooms that are suggested from the new level on.
class UnlockModeDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, title, text, rooms)
  Ref<Label> title, text;
  std::vector<Ref<Node>> rooms;

  /// Does nothing if there are no new rooms.
  void ShowIn(float duration) override;
  /// Returns the ids of the rooms for the levels above `from`, up to `to`.
  static std::vector<int> GetUnlockModeIds(int from, int to);
};

/// Shows the cues that the shop sells from the new level on. The player can buy them here.
class UnlockCueDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, title, cueItemCtr)
  Ref<Label> title;
  Ref<CueItemCtr> cueItemCtr;

  /// Does nothing if there are no new cues, or if the player has them all.
  void ShowIn(float duration) override;
  void Refresh() override { cueItemCtr->Refresh(); }
  /// Returns the ids of the cues for the levels above `from`, up to `to`, that the player doesn't have.
  static std::vector<int> GetUnlockCue(int from, int to);
};
