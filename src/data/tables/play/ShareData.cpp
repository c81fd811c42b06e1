#include "data/tables/play/ShareData.h"

#include <algorithm>
#include <iterator>

#include "data/match/PoolData.h"

std::string ShareData::GetDsp(const PoolData& match) const {
  if (m_Id < 0 || m_Id > 9) return "";
  const int number = m_Id == 6   ? match.vsStatisData.maxComboInOneRound
                     : m_Id == 7 ? match.vsStatisData.maxPottedInOneShoot
                                 : -1;
  std::string text = m_Dsp;
  if (const size_t at = text.find("[num]"); number >= 0 && at != text.npos)
    text.replace(at, 5, std::to_string(number));
  return text;
}

std::pair<int, int> ShareData::GetSharedIds(const PoolData& match) {
  std::pair<int, int> ids(-1, -1);
  const auto& statistics = match.vsStatisData;
  const auto* streak =
      std::find(std::begin(winStreakNums), std::end(winStreakNums), match.selfData.winStreak);
  if (streak != std::end(winStreakNums)) ids.first = int(streak - winStreakNums);
  // Of several successes, the second position keeps the last.
  const auto addIf = [&ids](bool isReached, int id) {
    if (isReached) (ids.first == -1 ? ids.first : ids.second) = id;
  };
  addIf(statistics.maxComboInOneRound >= crazyComboNum, 6);
  addIf(statistics.maxPottedInOneShoot >= magicShotNum, 7);
  addIf(statistics.pottedCountInOneTurn >= (match.Is8BallMode() ? 8 : 9), 8);
  addIf(statistics.isPot8BallInFirstShoot, 9);
  return ids;
}
