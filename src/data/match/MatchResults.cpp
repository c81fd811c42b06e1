#include "data/match/MatchResults.h"

#include <algorithm>
#include <utility>

#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/ExpData.h"

namespace {
/// A number that grows with each match: experience and match counts. The server may count only one of them.
int64_t Brought() {
  const PlayerData& self = GameData::Instance().playerData;
  return self.exp + self.statis_8ball.PlayCount() + self.statis_9ball.PlayCount();
}
}  // namespace

void WinData::UpdateByOther(const WinData& other) {
  const bool wasValid = isValid;
  *this = other;
  isValid = wasValid;
}

LvData WinData::LevelBefore() const {
  return ExpData::GetLvByExp(std::max<int64_t>(GameData::Instance().playerData.exp - rewardExp - expAdd, 0));
}

void MatchResults::NextMatch(bool isNextRound) {
  const bool isPaid = !isNextRound || Brought() > known_;
  known_ = Brought();
  awaited_.push_back({++last_, isPaid ? known_ : INT64_MAX});
}

void MatchResults::EnterTable() {
  WinData ended = std::exchange(outPlayWinData, {});
  if (std::exchange(table_, last_) != last_) winData = IsOver() ? std::move(ended) : WinData();
}

void MatchResults::TakeResult(WinData result) {
  if (IsOver() && result.isTourChampion) NextMatch(true);  // the other finalist left before the final
  known_ = Brought();
  hasEnded_ = true;
  if (IsOver()) {  // a late or repeated result
    if (winData.isProvisional) winData = std::move(result);
    return;
  }
  int match = awaited_.front().match;
  for (const Awaited& one : awaited_)
    if (one.had < known_) match = one.match;
  std::erase_if(awaited_, [=](auto& one) { return one.match <= match; });
  if (match >= table_) (match == table_ ? winData : outPlayWinData) = std::move(result);
}

void MatchResults::OnLoginSent() {
  asked_ = last_;
  hasEnded_ = false;
}

void MatchResults::OnLoginAnswer(bool matchRuns, bool isNewLine) {
  if (isNewLine) {
    const int running = matchRuns ? last_ : 0;
    std::erase_if(awaited_, [=, this](auto& one) { return one.match <= asked_ && one.match != running; });
    known_ = Brought();
  }
  if (matchRuns && IsOver() && !IsLoginOld()) NextMatch(false);  // the game did not know this match yet
}
