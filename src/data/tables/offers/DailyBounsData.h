#pragma once
#include "data/Members.h"
#include "data/tables/Table.h"

/// The daily bonus of one of seven days, found by its position.
struct DailyBounsData : Rows<DailyBounsData> {
  int m_Id = 0, m_Type = 0, m_ItemId = 0, m_Num = 0;

  MEMBERS(m_Id, m_Type, m_ItemId, m_Num)

  static const DailyBounsData* GetDataById(int day) { return Datas().At(day); }
};
