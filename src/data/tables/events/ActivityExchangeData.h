#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// A prize that the player gets in exchange for a festival's goods. The player gets a stage prize for having
/// all ordinary prizes of its group.
struct ActivityExchangeData : RowsById<ActivityExchangeData> {
  int m_Id = 0;
  std::string m_ExchangeItems, m_CostItem;
  int m_CostType = 0, m_RepeatType = 0;
  int m_TopLimit = 0;  ///< how often the player can get the prize; -1: no limit
  int m_RecommendLevel = 0, m_PerformanceLevel = 0;
  int m_StageType = 0;   ///< the group
  int m_StageLevel = 0;  ///< -1: an ordinary prize
  int m_ActivityId = 0;
  std::string m_Title, m_Des;

  MEMBERS(m_Id, m_ExchangeItems, m_CostItem, m_CostType, m_RepeatType, m_TopLimit, m_RecommendLevel,
          m_PerformanceLevel, m_StageType, m_StageLevel, m_ActivityId, m_Title, m_Des)

  // The items of `m_ExchangeItems` and `m_CostItem`; empty for a malformed item.
  std::vector<std::optional<ExchangeItem>> ExchangeItems;
  std::vector<std::optional<CostItem>> CostItems;
  std::vector<const ActivityExchangeData*> PreExchangeDatas;  ///< stage prize: its group's ordinary prizes

  bool IsStage() const { return m_StageLevel >= 0; }
  static void Prepare(std::vector<ActivityExchangeData>& rows);
};
