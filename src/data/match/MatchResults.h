#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "proto/activities.fwd.h"
#include "proto/match.fwd.h"

struct LvData;

/// How a match ended and what it brought.
struct WinData {
  bool isValid = false;
  int rewardCoin = 0, rewardExp = 0, backCoin = 0, expAdd = 0;
  bool isWin = false, isTourChampion = false, isLevelUp = false;
  int levelUpBonusItemId = 0, levelUpBonusItemType = 0, levelUpBonusItemNum = 0;
  std::shared_ptr<const CCDailyWinReward> dailyWinReward;
  int gameOverReason = 0;
  bool isAwaited = false;  ///< the table had to say itself who has won: the result may still come

  void Init() { isValid = false; }
  void Update(const CCWinResponse& response);
  /// Everything but whether it is valid.
  void UpdateByOther(const WinData& other);
  /// The player's level before it: several may have come at once.
  LvData LevelBefore() const;
};

/// Whose result is it? It names no match. Two things are known:
///   the order    results come in that of their matches, but one may be late, or never come;
///   the record   it grows with each match, and whoever begins one has been paid for those before.
/// So it is that of the last match which began with less than the player has now, or else of the first that
/// waits for one.
///
///   The player is          and that match's result is    A login says that it is over:
///   on the way to it       outPlayWinData, told there    its table leads home
///   in the bracket         outPlayWinData, told there    so is the tournament
///   at its table           winData                       the table itself says who has won
///   at its result page     winData, told late            that may still come
///   with a later one       dropped
class MatchResults {
 public:
  WinData winData;         ///< of the match at the table
  WinData outPlayWinData;  ///< of the one after it, when that has ended before the player sat down

  /// One has begun. A tournament's next round may do so before the last one is paid: it is when more has come
  /// than was told.
  void NextMatch(bool isNextRound);
  /// At the last one's table, for the first time or again.
  void SitDown();
  void TakeResult(WinData result);
  /// As far as results tell, none runs or is about to begin.
  bool IsOver() const { return awaited_.empty(); }

  void AskLogin();
  /// The login's answer. With the line what was on its way is lost, but not the result of a match that runs.
  void ComeBack(bool matchRuns, bool isNewLine);
  /// A match has begun or ended since the login was asked: its answer knows nothing of that.
  bool IsLoginOld() const { return hasEnded_ || last_ != asked_; }

 private:
  struct Awaited {
    int match;
    int64_t had;  // by the player when it began; INT64_MAX where those before may be unpaid
  };
  std::vector<Awaited> awaited_;  // matches without a result yet
  int table_ = 0, last_ = 0;      // the match at the table, and the last one that has begun
  int64_t known_ = 0;             // what the player had at the last beginning, result or new line
  int asked_ = 0;                 // the last match when a login was asked
  bool hasEnded_ = false;         // one has, since then
};
