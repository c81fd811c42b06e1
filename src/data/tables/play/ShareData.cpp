/*
 * Picks the successes of a finished match that can be shared, and fills the match's number into
 * their text.
 */
#include "data/tables/play/ShareData.h"

#include <algorithm>
#include <iterator>

#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/match/PoolData.h"

std::string ShareData::GetDsp(const PoolData& match) const {
  if (m_Id < 0 || m_Id > kEightOnBreak) return "";
  // Only these two texts take a number from the match; -1 leaves the others as they are.
  const int number = m_Id == kCrazyCombo  ? match.vsStatisData.maxComboInOneRound
                     : m_Id == kMagicShot ? match.vsStatisData.maxPottedInOneShoot
                                          : -1;
  return number >= 0 ? StrUtil::Replace(m_Dsp, Dsp::REPLASE_NUM, std::to_string(number)) : m_Dsp;
}

std::pair<int, int> ShareData::GetSharedIds(const PoolData& match) {
  std::pair<int, int> ids(-1, -1);
  const auto& statistics = match.vsStatisData;
  // The streak must equal a listed number: 5 gives id 1, but 6 gives none. It is checked first, so
  // it keeps the first place.
  const auto* streak =
      std::find(std::begin(winStreakNums), std::end(winStreakNums), match.selfData.winStreak);
  if (streak != std::end(winStreakNums)) ids.first = int(streak - winStreakNums);
  // If there are more than two successes, `ids.second` is the last of them.
  const auto addIf = [&ids](bool isReached, int id) {
    if (!isReached) return;
    // With a streak of 3, a combo of 5 and 3 balls in one shot, the ids become (0, 6) and then (0,
    // 7).
    int& target = ids.first == -1 ? ids.first : ids.second;
    target = id;
  };
  addIf(statistics.maxComboInOneRound >= crazyComboNum, kCrazyCombo);
  addIf(statistics.maxPottedInOneShoot >= magicShotNum, kMagicShot);
  const int ballsToWin = match.Is8BallMode() ? 8 : 9;
  addIf(statistics.pottedCountInOneTurn >= ballsToWin, kAllBallsInOneTurn);
  addIf(statistics.isPot8BallInFirstShoot, kEightOnBreak);
  return ids;
}
