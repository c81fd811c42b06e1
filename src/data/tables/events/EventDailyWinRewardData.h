#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// A reward for winning matches on one day. The rows with the same `m_StageType` form a tier: some steps, and
/// the stage row, which is the last reward of the tier.
struct EventDailyWinRewardData : RowsById<EventDailyWinRewardData> {
  int m_Id = 0;
  std::string m_Name;
  int m_TargetNum = 0;  ///< wins
  std::string m_RewardItems;
  int m_ActivityId = 0;
  int m_StageLevel = 0;  ///< 0: a step; above 0: the stage row
  int m_StageType = 0;   ///< the tier

  MEMBERS(m_Id, m_Name, m_TargetNum, m_RewardItems, m_ActivityId, m_StageLevel, m_StageType)

  std::optional<::RewardItem> RewardItem;
  std::vector<const EventDailyWinRewardData*> PreWinRewardDatas;  ///< stage row: the steps of its tier

  bool IsStage() const { return m_StageLevel > 0; }
  int MaxProgress() const { return m_TargetNum; }
  /// Returns the stage rows of all tiers, in order.
  static std::vector<const EventDailyWinRewardData*> StageDatas();
  static void Prepare(std::vector<EventDailyWinRewardData>& rows);
};
