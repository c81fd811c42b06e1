#pragma once
#include "core/base/Notice.h"
#include "data/records/AchData.h"
#include "data/tables/play/AchievementData.h"
#include "engine/scene/Component.h"
#include "proto/offers.fwd.h"

/// One achievement and how far the player is with it. For the moment: another account changes what stands in
/// it.
struct Achievement {
  static int Count() { return AchievementData::Datas().size(); }
  static Achievement At(int index);

  const AchievementData& data;
  DD_Ach& progress;

  int Lv() const { return std::min((progress.state + 1) / 3, 3); }  ///< tiers collected
  bool IsCompleted() const { return Lv() == 3; }
  bool IsUnLocked() const { return !IsCompleted() && progress.state % 3 == 1; }  ///< its reward waits
  bool IsLocked() const { return !IsCompleted() && !IsUnLocked(); }
  int TargetNum() const { return data.TargetNum(Lv()); }
  int CurNum() const { return data.CurNum(Lv(), progress.num); }
  int RewardType() const { return data.RewardType(Lv()); }
  int RewardNum() const { return data.RewardNum(Lv()); }
  float GetPercent() const;
  int GetRewardNextState() const { return progress.state + (IsUnLocked() ? 2 : 0); }

  /// A tier whose target is reached gets its reward ready. The next one waits until that has been collected.
  bool CheckUnlock();
  void Reward();  ///< collected
};

/// Counts what the player achieves, wherever it happens: nobody calls it, all raise
/// `PoolData::onAchievementProgress`. Tells the server, and puts the sign on the menu's button.
class AchievementMgr : public Component {
 public:
  static bool HaveRewardAchItem() { return GetFirstRewardAchId() >= 0; }
  static int GetFirstRewardAchId();  ///< its place in the table; -1: no reward waits
  /// An answer to a claim has been taken over: which (place in the table), and whether it was paid.
  static inline Notice<int, bool> onClaimed;

  void Create() override;
  bool CheckUnlock(int visitId, int num);
  void CheckOwnNum();  ///< avatars and cues

 private:
  void TakeOver();
  void UploadPending();
  void HandleReward(const CCGetTaskRewardResponse& answer, const CCGetTaskRewardRequest* asked);
  void UpdateUI_Tip();
};
