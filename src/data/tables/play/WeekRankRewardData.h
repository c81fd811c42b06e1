#pragma once
#include "data/Members.h"
#include "data/tables/Table.h"

/// The reward of one of the first three places in a weekly ranking.
struct WeekRankRewardData : Rows<WeekRankRewardData> {
  int m_Id = 0, m_Type = 0, m_Rank = 0;
  int m_RewardType = 0, m_Reward = 0;

  MEMBERS(m_Id, m_Type, m_Rank, m_RewardType, m_Reward)

  /// Returns the row of the first place; the next two rows are the second and the third place. `kind`: the
  /// ranking, 1 world, 2 region, 4 league.
  static int GetId(int leagueTier, int kind) {
    return kind == 1 ? 24 : kind == 2 ? 21 : kind == 4 ? 3 * leagueTier : 0;
  }
  static const WeekRankRewardData* GetDataById(int row) { return Datas().At(row); }
};
