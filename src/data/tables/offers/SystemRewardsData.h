#pragma once
#include "data/Members.h"
#include "data/tables/Table.h"

/// A gift from the game to the player, found by its position in the table, not by `m_id`.
struct SystemRewardsData : Rows<SystemRewardsData> {
  int m_id = 0, m_Type = 0, m_Num = 0;

  MEMBERS(m_id, m_Type, m_Num)

  static const SystemRewardsData* GetSystemRewardsDataById(int row) { return Datas().At(row); }
};
