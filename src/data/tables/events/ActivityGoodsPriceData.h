#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// A price in a festival: the player gives `m_CostItem` and gets `m_Item`. Each letter has two rows: the
/// player buys the letter for coins, or gets coins for the letter.
struct ActivityGoodsPriceData : RowsById<ActivityGoodsPriceData> {
  int m_Id = 0;
  std::string m_Item, m_CostItem;
  int m_ActivityId = 0;
  std::string m_PerformanceLevel;

  MEMBERS(m_Id, m_Item, m_CostItem, m_ActivityId, m_PerformanceLevel)

  // `m_Item` and `m_CostItem`, converted by `Prepare`.
  std::optional<RewardItem> GoodsItem;
  std::optional<::CostItem> CostItem;

  static const ActivityGoodsPriceData* GetDataByRewardItem(int type, int id, int activityId);
  static const ActivityGoodsPriceData* GetDataByCostItem(int type, int id, int activityId);
  static void Prepare(std::vector<ActivityGoodsPriceData>& rows);
};
