#pragma once
#include <string>
#include <utility>

#include "data/Members.h"
#include "data/tables/Table.h"

class PoolData;

/// A special success in a match, which the player can share with friends. Ids: 0 to 5 win streaks, 6 the
/// combo, 7 the magic shot, 8 many balls in one turn, 9 the 8 potted on the break.
struct ShareData : RowsById<ShareData> {
  static constexpr int winStreakNums[] = {3, 5, 10, 20, 50, 100};
  static constexpr int crazyComboNum = 5, magicShotNum = 3;

  int m_Id = 0;
  std::string m_Title, m_Dsp, m_AddDsp1, m_AddDsp2;

  MEMBERS(m_Id, m_Title, m_Dsp, m_AddDsp1, m_AddDsp2)

  /// Returns the text, with the number from the match instead of "[num]".
  std::string GetDsp(const PoolData& match) const;
  int GetIconId() const { return m_Id < 6 ? 0 : m_Id - 5; }
  /// Returns the ids of up to two successes in the finished match; -1: none.
  static std::pair<int, int> GetSharedIds(const PoolData& match);
};
