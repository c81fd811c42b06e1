#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A pool table that the player can own and play on.
struct TableData : Rows<TableData> {
  int m_id = 0;
  std::string m_name;
  int m_IconId = 0;
  int m_priceType = 0, m_price = 0;
  int m_insteadType = 0, m_insteadMin = 0, m_insteadMax = 0;  ///< given instead of a table already owned
  std::string m_KeyId;                                        ///< `m_id` as text

  MEMBERS(m_id, m_name, m_IconId, m_priceType, m_price, m_insteadType, m_insteadMin, m_insteadMax, m_KeyId)

  static const TableData* GetTableDataById(int id) {
    return Datas().Find([id](const TableData& row) { return row.m_id == id; });
  }
  static void Prepare(std::vector<TableData>& rows) {
    for (auto& row : rows) row.m_KeyId = std::to_string(row.m_id);
  }
};
