#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// A task that the player can complete once a day.
struct EventDailyTaskData : RowsById<EventDailyTaskData> {
  int m_Id = 0;
  std::string m_VisitName, m_Name, m_Des;
  int m_Type = 0, m_SubType = 0, m_TargetNum = 0;
  std::string m_RewardItems;
  int m_ActivityId = 0, m_ComActivityTypeId = 0;

  std::string m_Sign;  ///< a sprite with its atlas, or an emoji

  MEMBERS(m_Id, m_VisitName, m_Name, m_Des, m_Type, m_SubType, m_TargetNum, m_RewardItems, m_ActivityId,
          m_ComActivityTypeId, m_Sign)

  std::optional<::RewardItem> RewardItem;  ///< read from `m_RewardItems`

  static void Prepare(std::vector<EventDailyTaskData>& rows) {
    for (auto& row : rows) row.RewardItem = ::RewardItem::ConvertItem(row.m_RewardItems);
  }
};
