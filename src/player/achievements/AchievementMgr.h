#pragma once
#include "core/base/Notice.h"
#include "data/records/AchData.h"
#include "data/tables/play/AchievementData.h"
#include "engine/scene/Component.h"
#include "proto/offers.fwd.h"

/// An achievement with its three tiers, and the player's progress in it. Don't store it: `progress` refers to
/// the record of the current account.
///
/// `progress.state` is 3 x the number of collected tiers, plus 1 while the next reward is ready. The server
/// may also send 2, 5 or 8 for a tier that has just been collected. They mean the same as 3, 6 and 9.
struct Achievement {
  static int Count() { return AchievementData::Datas().size(); }
  static Achievement At(int index);

  const AchievementData& data;
  DD_Ach& progress;

  int Lv() const { return std::min((progress.state + 1) / 3, 3); }  ///< tiers collected
  bool IsCompleted() const { return Lv() == 3; }
  bool IsUnLocked() const { return !IsCompleted() && progress.state % 3 == 1; }  ///< its reward is ready
  bool IsLocked() const { return !IsCompleted() && !IsUnLocked(); }

  // The current tier: its target, the player's progress towards the target, and its reward.
  int TargetNum() const { return data.TargetNum(Lv()); }
  int CurNum() const { return data.CurNum(Lv(), progress.num); }
  int RewardType() const { return data.RewardType(Lv()); }
  int RewardNum() const { return data.RewardNum(Lv()); }
  float GetPercent() const;  ///< the progress as a fraction, 0 to 1
  /// Returns the `progress.state` after the player has collected the reward that is ready.
  int GetRewardNextState() const { return progress.state + (IsUnLocked() ? 2 : 0); }

  /// If the current tier's target is reached, makes its reward ready and returns true. The next tier can't
  /// become ready before the player has collected that reward.
  bool CheckUnlock();
  void Reward();  ///< call when the reward has been collected
};

/// Counts the player's progress in the achievements. Features don't call this class: they invoke
/// `PoolData::onAchievementProgress`. Sends the progress to the server, and marks the menu's button while a
/// reward is ready.
class AchievementMgr : public Component {
 public:
  static bool HaveRewardAchItem() { return GetFirstRewardAchId() >= 0; }
  static int GetFirstRewardAchId();  ///< index of the first achievement whose reward is ready; -1: none
  /// The server has answered the request for a reward, and the progress is up to date. Arguments: the
  /// achievement's index in the table, and whether the reward was paid.
  static inline Notice<int, bool> onClaimed;

  void Create() override;
  /// Counts an event for an achievement. Runs on each `PoolData::onAchievementProgress`, which has the same
  /// arguments. `visitId`: the id of the achievement.
  /// `num`: how much to add to the progress, except for these ids of `AchievementData`:
  ///   WIN_STREAK             1 for a won match, 0 for a lost match
  ///   ONE_SHOT               the number of balls that the shot has potted
  ///   OWN_AVATARS, OWN_CUES  the number that the player has, without the avatar and the cue of a new player
  /// Returns whether a reward has become ready.
  bool CheckUnlock(int visitId, int num);
  void CheckOwnNum();  ///< updates the achievements that count the player's avatars and cues

 private:
  void ApplyServerProgress();
  void UploadPending();
  void HandleRewardResponse(const CCGetTaskRewardResponse& answer, const CCGetTaskRewardRequest* request);
  void UpdateUI_Tip();  ///< shows the badge in the menu if a reward is ready
};
