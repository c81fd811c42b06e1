#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// A task of a festival. The player gets its rewards for each `m_TargetNum` actions, at most `m_TopLimit`
/// times (-1: no limit). After `m_RefreshTime` seconds, the count starts again.
struct ActivityContentData : RowsById<ActivityContentData> {
  int m_Id = 0;
  std::string m_VisitName;  ///< the counted action: "ACT_VN_..."
  std::string m_Name, m_Des;
  int m_Type = 0, m_SubType = 0, m_TargetNum = 0;
  std::string m_RewardItems;
  int m_RefreshTime = 0, m_TopLimit = 0, m_AutoReward = 0, m_ActivityId = 0;

  MEMBERS(m_Id, m_VisitName, m_Name, m_Des, m_Type, m_SubType, m_TargetNum, m_RewardItems, m_RefreshTime,
          m_TopLimit, m_AutoReward, m_ActivityId)

  std::vector<std::optional<RewardItem>> RewardItems;  ///< from `m_RewardItems`; empty: a malformed item

  /// Returns the festival's task to watch a video ad, or null.
  static const ActivityContentData* VideoData();
  static void Prepare(std::vector<ActivityContentData>& rows);
};
