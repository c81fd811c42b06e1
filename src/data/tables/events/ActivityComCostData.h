/*
 * Turns the cost text of each festival action into an item once, at load; a row whose text is
 * malformed keeps its place in the table, but its cost is empty.
 */
#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// What an action of a festival costs.
struct ActivityComCostData : RowsById<ActivityComCostData> {
  int m_Id = 0;
  std::string m_Name;
  int m_ActivityId = 0;
  std::string m_TargetName;  ///< the action
  std::string m_Cost;

  MEMBERS(m_Id, m_Name, m_ActivityId, m_TargetName, m_Cost)

  std::optional<::CostItem> CostItem;

  static void Prepare(std::vector<ActivityComCostData>& rows) {
    for (auto& row : rows) row.CostItem = ::CostItem::ConvertItem(row.m_Cost);
  }
};
