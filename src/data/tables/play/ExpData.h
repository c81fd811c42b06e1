#pragma once
#include <cstdint>

#include "data/Members.h"
#include "data/tables/Table.h"

struct LvData {
  int lv = 0;          ///< from 0
  float progress = 0;  ///< 0 to 1
};

/// The experience that each level takes. Levels count from 0 here and on the server, from 1 on screen.
struct ExpData : Rows<ExpData> {
  int m_Id = 0, m_Value = 0;

  MEMBERS(m_Id, m_Value)

  /// What of the player's total experience has been gained in that level.
  static int64_t GetExpInLv(int lv, int64_t exp);
  /// The same as a part of what the level takes, 0 to 1.
  static float GetLvProgress(int lv, int64_t exp);
  static LvData GetLvByExp(int64_t exp);
};
