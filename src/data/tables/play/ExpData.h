#pragma once
#include <cstdint>

#include "data/Members.h"
#include "data/tables/Table.h"

struct LvData {
  int lv = 0;          ///< from 0
  float progress = 0;  ///< 0 to 1
};

/// The experience needed for each level. Levels start at 0 here and on the server, and at 1 on the screen.
struct ExpData : Rows<ExpData> {
  int m_Id = 0, m_Value = 0;

  MEMBERS(m_Id, m_Value)

  /// Returns how much of the total experience `exp` was gained in that level.
  static int64_t GetExpInLv(int lv, int64_t exp);
  /// The same as a fraction of what the level needs, 0 to 1.
  static float GetLvProgress(int lv, int64_t exp);
  static LvData GetLvByExp(int64_t exp);
};
