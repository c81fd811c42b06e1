#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "proto/activities.fwd.h"
#include "proto/match.fwd.h"

struct LvData;

/// The result of a match: how it ended, and what the player got.
struct WinData {
  bool isValid = false;
  int rewardCoin = 0, rewardExp = 0, backCoin = 0, expAdd = 0;
  bool isWin = false, isTourChampion = false, isLevelUp = false;
  int levelUpBonusItemId = 0, levelUpBonusItemType = 0, levelUpBonusItemNum = 0;
  std::shared_ptr<const CCDailyWinReward> dailyWinReward;
  int gameOverReason = 0;
  bool isProvisional =
      false;  ///< the game has decided the winner itself; the server's result may still arrive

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
/// So a result belongs to the last match that began with less than the player has now. If there is none, it
/// belongs to the first match without a result.
///
///   Where the player is      Where the result goes        If a login says that the match is over
///   on the way to the table  outPlayWinData, shown there  the table sends the player back to the menu
///   in the bracket           outPlayWinData, shown there  the tournament is over, too
///   at the table             winData                      the game decides who has won
///   on the result page       winData, shown late          the result may still arrive
///   in a later match         nowhere
class MatchResults {
 public:
  WinData winData;         ///< of the match at the table
  WinData outPlayWinData;  ///< of the next match, if it has ended before the player reached its table

  /// A match has begun. `isNextRound`: in a tournament, the next match may begin before the player's record
  /// includes the last match.
  void NextMatch(bool isNextRound);
  /// The player is at the table of the last match, for the first time or again.
  void EnterTable();
  void TakeResult(WinData result);
  /// Whether every match so far has its result: none is running or about to begin.
  bool IsOver() const { return awaited_.empty(); }

  void OnLoginSent();
  /// Call when the login's answer has arrived. On a new connection, results that were on their way are lost,
  /// except the result of a match that is still running.
  void OnLoginAnswer(bool matchRuns, bool isNewLine);
  /// Whether a match has begun or ended since the login request, so that the login's answer doesn't include
  /// it.
  bool IsLoginOld() const { return hasEnded_ || last_ != asked_; }

 private:
  struct Awaited {
    int match;
    int64_t had;  // Brought() when the match began; INT64_MAX if it may lack the matches before
  };
  std::vector<Awaited> awaited_;  // matches without a result yet
  int table_ = 0, last_ = 0;      // the match at the table, and the last one that has begun
  int64_t known_ = 0;             // Brought() at the last start of a match, result or new connection
  int asked_ = 0;                 // the last match at the time of the login request
  bool hasEnded_ = false;         // a match has ended since then
};
