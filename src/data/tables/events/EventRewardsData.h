#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// A goal of an event and its reward.
struct EventRewardsData : RowsById<EventRewardsData> {
  int m_Id = 0;
  std::string m_VisitName, m_Name, m_Des;
  int m_Type = 0, m_SubType = 0, m_TargetNum = 0;
  int m_divisor = 1;  ///< the progress is divided by this for display
  std::string m_RewardItems;
  int m_ActivityId = 0;         ///< 10000: redeemed in the event centre
  int m_ComActivityTypeId = 0;  ///< id of the event (EventData)

  MEMBERS(m_Id, m_VisitName, m_Name, m_Des, m_Type, m_SubType, m_TargetNum, m_divisor, m_RewardItems,
          m_ActivityId, m_ComActivityTypeId)

  std::vector<std::optional<RewardItem>> RewardItems;

  static void Prepare(std::vector<EventRewardsData>& rows);
};
