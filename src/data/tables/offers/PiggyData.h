#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

/// A level of the piggy bank.
struct PiggyData : RowsById<PiggyData> {
  int m_Id = 0, m_Level = 0;
  std::string m_Item;       ///< contents of the full bank
  float m_EntryFeeP = 0;    ///< fraction of each entry fee that goes into the bank
  int m_EntryFeeMax = 0;    ///< the most that one match adds
  std::string m_BillPrice;  ///< product code, or "free"

  MEMBERS(m_Id, m_Level, m_Item, m_EntryFeeP, m_EntryFeeMax, m_BillPrice)

  std::optional<RewardItem> RewardLimitItem;
  int Capacity() const { return RewardLimitItem ? RewardLimitItem->Num : 0; }
  bool IsFree() const { return m_BillPrice == "free"; }

  static const PiggyData* GetDataByLevel(int level) {
    return Datas().Find([level](const PiggyData& row) { return row.m_Level == level; });
  }
  static void Prepare(std::vector<PiggyData>& rows) {
    for (auto& row : rows) row.RewardLimitItem = RewardItem::ConvertItem(row.m_Item);
  }
};
