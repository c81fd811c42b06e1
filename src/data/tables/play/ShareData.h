#pragma once
#include <string>
#include <utility>

#include "data/Members.h"
#include "data/tables/Table.h"

class PoolData;

/// A feat worth telling friends about. Ids 0 to 5 are win streaks, 6 the combo, 7 the magic shot, 8 many
/// balls in one turn, 9 the 8-ball on the break.
struct ShareData : RowsById<ShareData> {
  static constexpr int winStreakNums[] = {3, 5, 10, 20, 50, 100};
  static constexpr int crazyComboNum = 5, magicShotNum = 3;

  int m_Id = 0;
  std::string m_Title, m_Dsp, m_AddDsp1, m_AddDsp2;

  MEMBERS(m_Id, m_Title, m_Dsp, m_AddDsp1, m_AddDsp2)

  /// The text with the match's number in place of "[num]".
  std::string GetDsp(const PoolData& match) const;
  int GetIconId() const { return m_Id < 6 ? 0 : m_Id - 5; }
  /// Up to two feats that the finished match allows to share; -1 for none.
  static std::pair<int, int> GetSharedIds(const PoolData& match);
};
