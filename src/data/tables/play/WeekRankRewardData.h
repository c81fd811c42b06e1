#pragma once
#include "core/values/Var.h"
#include "data/Members.h"
#include "data/tables/Table.h"

/// The reward of one of the first three places in a weekly ranking.
struct WeekRankRewardData : Rows<WeekRankRewardData> {
  int m_Id = 0, m_Type = 0, m_Rank = 0;
  int m_RewardType = 0, m_Reward = 0;

  MEMBERS(m_Id, m_Type, m_Rank, m_RewardType, m_Reward)

  /// Returns the row of the first place; the next two rows are the second and the third place. The rows of
  /// the seven leagues come first, then those of the region and the world. `kind`: Var::TYPE_WORLD,
  /// TYPE_REGION or TYPE_LEAGUE_LV. `league`: 0 to 6, only used with TYPE_LEAGUE_LV.
  static int GetId(int league, int kind) {
    constexpr int kPlaces = 3, kRegionRow = 7 * kPlaces, kWorldRow = kRegionRow + kPlaces;
    return kind == Var::TYPE_WORLD       ? kWorldRow
           : kind == Var::TYPE_REGION    ? kRegionRow
           : kind == Var::TYPE_LEAGUE_LV ? kPlaces * league
                                         : 0;
  }
  static const WeekRankRewardData* GetDataById(int row) { return Datas().At(row); }
};
