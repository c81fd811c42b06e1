#pragma once
#include <string>
#include <utility>

#include "data/Members.h"
#include "data/tables/Table.h"

class PoolData;

/// A special success in a match, which the player can share with friends. The ids 0 to 5 are win streaks, by
/// their position in `winStreakNums`.
struct ShareData : RowsById<ShareData> {
  static constexpr int winStreakNums[] = {3, 5, 10, 20, 50, 100};
  static constexpr int crazyComboNum = 5, magicShotNum = 3;  ///< pots in a row; balls potted in one shot

  // The other ids.
  static constexpr int kCrazyCombo = 6, kMagicShot = 7;
  static constexpr int kAllBallsInOneTurn = 8, kEightOnBreak = 9;

  int m_Id = 0;
  std::string m_Title, m_Dsp, m_AddDsp1, m_AddDsp2;

  MEMBERS(m_Id, m_Title, m_Dsp, m_AddDsp1, m_AddDsp2)

  /// Returns the text, with the number from the match instead of "[num]".
  std::string GetDsp(const PoolData& match) const;
  /// Returns 0 for all win streaks; each other success has its own icon, from 1.
  int GetIconId() const { return m_Id < kCrazyCombo ? 0 : m_Id - kCrazyCombo + 1; }
  /// Returns the ids of up to two successes in the finished match; -1: none.
  static std::pair<int, int> GetSharedIds(const PoolData& match);
};
