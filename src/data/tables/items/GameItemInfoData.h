/*
 * Finds the text for an item by its type and id together; `m_Id` plays no part in the search. Null
 * if no row has both.
 */
#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// The floating text that explains an item.
struct GameItemInfoData : RowsById<GameItemInfoData> {
  int m_Id = 0, m_ItemType = 0, m_ItemId = 0;
  std::string m_Info;

  MEMBERS(m_Id, m_ItemType, m_ItemId, m_Info)

  static const GameItemInfoData* GetInfo(int itemType, int itemId) {
    return Datas().Find(
        [=](const auto& row) { return row.m_ItemType == itemType && row.m_ItemId == itemId; });
  }
};
