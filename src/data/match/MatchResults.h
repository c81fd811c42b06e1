#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "proto/activities.fwd.h"
#include "proto/match.fwd.h"

struct LvData;

/// The result of a match: who has won, why it ended, and the player's rewards.
struct WinData {
  bool isValid = false;  ///< the result has arrived, and the game has not used it yet
  int rewardCoin = 0, rewardExp = 0;
  int backCoin = 0;  ///< coins returned after a lost match
  int expAdd = 0;    ///< additional experience, not part of rewardExp
  bool isWin = false, isTourChampion = false, isLevelUp = false;
  int levelUpBonusItemId = 0, levelUpBonusItemType = 0, levelUpBonusItemNum = 0;
  std::shared_ptr<const CCDailyWinReward> dailyWinReward;
  int gameOverReason = 0;
  /// The game has decided the winner without the server. The server's result may still arrive.
  bool isProvisional = false;

  void Init() { isValid = false; }
  void Update(const CCWinResponse& response);
  /// Copies everything except `isValid`.
  void UpdateByOther(const WinData& other);
  /// The player's level before the match, which may have raised it by several levels.
  LvData LevelBefore() const;
};

/// Finds out which match a result from the server belongs to, because a result doesn't name its match. The
/// game knows two things:
///   the order    results arrive in the order of their matches, but a result may be late or lost;
///   the record   the player's experience and match counts grow with each match. When a match begins, they
///                include all matches before it.
/// So a result belongs to the last match at whose start the record had lower numbers than now. If there is no
/// such match, the result belongs to the first match without a result.
///
///   Where the player is      Where the result is stored            If a login says that the match is over
///   on the way to the table  outPlayWinData, shown at the table    the table sends the player to the menu
///   in the bracket           outPlayWinData, shown in the bracket  the tournament is over, too
///   at the table             winData                               the game decides who has won
///   on the result page       winData, shown late                   the result may still arrive
///   in a later match         not stored
class MatchResults {
 public:
  WinData winData;         ///< of the match at the table
  WinData outPlayWinData;  ///< of the next match, if it has ended before the player reached its table

  /// Call when a match has begun. `isNextRound`: it is the next round of a tournament. Such a match may begin
  /// before the player's record includes the previous match.
  void OnNewMatch(bool isNextRound);
  /// Call when the player is at the table of the newest match, for the first time or again.
  void OnTableEntered();
  /// Stores the result of a match that has ended.
  void AssignResult(WinData result);
  /// Returns whether each match so far has its result. Then no match is running or about to begin.
  bool HasAllResults() const { return pendingMatches_.empty(); }

  /// Call when a login request has been sent.
  void OnLoginSent();
  /// Call when the login's answer has arrived. After a new connection, a missing result never arrives, except
  /// the result of a match that is still running.
  void OnLoginAnswer(bool isMatchRunning, bool isNewConnection);
  /// Returns whether a match has begun or ended since the login request. Then the login's answer doesn't
  /// include it.
  bool IsLoginOutdated() const { return hasMatchEndedSinceLogin_ || lastMatch_ != lastMatchAtLogin_; }

 private:
  struct PendingMatch {
    int match;
    // RecordedProgress() when the match began; INT64_MAX if the record may lack earlier matches.
    int64_t progressAtStart;
  };
  std::vector<PendingMatch> pendingMatches_;  // matches without a result yet, in order
  // The game numbers the matches from 1; 0: none.
  int matchAtTable_ = 0;
  int lastMatch_ = 0;         // the newest match that has begun
  int lastMatchAtLogin_ = 0;  // lastMatch_ when the login request was sent
  bool hasMatchEndedSinceLogin_ = false;
  // RecordedProgress() when the newest match began, or at the last result or new connection, whichever was
  // later.
  int64_t knownProgress_ = 0;
};
