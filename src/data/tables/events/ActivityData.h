#pragma once
#include <cstdint>
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A festival: its name and its main prize. The server decides when the festival takes place.
struct ActivityData : Rows<ActivityData> {
  int m_Id = 0;
  std::string m_name;
  int64_t m_StartTime = 0, m_Duration = 0;  ///< unused
  std::string m_Target, m_TargetDes, m_Rewards;

  MEMBERS(m_Id, m_name, m_StartTime, m_Duration, m_Target, m_TargetDes, m_Rewards)

  int RewardType = 0, RewardId = 0, RewardNum = 0;  ///< the main prize, from `m_Rewards`

  static const ActivityData* GetData(int id) {
    return Datas().Find([id](const ActivityData& row) { return row.m_Id == id; });
  }
  /// Called when the table is loaded: reads the main prizes from `m_Rewards`.
  static void Prepare(std::vector<ActivityData>& rows);
};
