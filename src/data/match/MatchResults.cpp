#include "data/match/MatchResults.h"

#include <algorithm>
#include <utility>

#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/ExpData.h"

namespace {
/// Returns a number from the player's record that grows with each match. It is the sum of the experience and
/// the match counts, because the server may count only one of them.
int64_t RecordedProgress() {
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

void MatchResults::OnNewMatch(bool isNextRound) {
  const bool isPreviousMatchRecorded = !isNextRound || RecordedProgress() > knownProgress_;
  knownProgress_ = RecordedProgress();
  pendingMatches_.push_back({++lastMatch_, isPreviousMatchRecorded ? knownProgress_ : INT64_MAX});
}

void MatchResults::OnTableEntered() {
  WinData earlyResult = std::exchange(outPlayWinData, {});
  const bool isOtherMatch = std::exchange(matchAtTable_, lastMatch_) != lastMatch_;
  // If the match at this table has no result yet, `earlyResult` belongs to an earlier match.
  if (isOtherMatch) winData = HasAllResults() ? std::move(earlyResult) : WinData();
}

void MatchResults::AssignResult(WinData result) {
  // The other finalist has left before the final began. So the game doesn't know the final yet, and adds it
  // for this result.
  if (HasAllResults() && result.isTourChampion) OnNewMatch(/*isNextRound=*/true);
  knownProgress_ = RecordedProgress();
  hasMatchEndedSinceLogin_ = true;
  if (HasAllResults()) {  // a result that is late or repeated
    if (winData.isProvisional) winData = std::move(result);
    return;
  }
  int match = pendingMatches_.front().match;
  for (const PendingMatch& pending : pendingMatches_)
    if (pending.progressAtStart < knownProgress_) match = pending.match;
  std::erase_if(pendingMatches_, [=](auto& pending) { return pending.match <= match; });
  if (match == matchAtTable_) winData = std::move(result);
  if (match > matchAtTable_) outPlayWinData = std::move(result);
}

void MatchResults::OnLoginSent() {
  lastMatchAtLogin_ = lastMatch_;
  hasMatchEndedSinceLogin_ = false;
}

void MatchResults::OnLoginAnswer(bool isMatchRunning, bool isNewConnection) {
  if (isNewConnection) {
    const int running = isMatchRunning ? lastMatch_ : 0;
    std::erase_if(pendingMatches_, [=, this](auto& pending) {
      return pending.match <= lastMatchAtLogin_ && pending.match != running;
    });
    knownProgress_ = RecordedProgress();
  }
  if (isMatchRunning && HasAllResults() && !IsLoginOutdated())
    OnNewMatch(/*isNextRound=*/false);  // the game doesn't know this match yet
}
