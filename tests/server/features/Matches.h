#pragma once
#include "server/house/House.h"

/// Where a player sits.
struct Seat {
  CCCurPlayGameState match;                   ///< with state 0 while one is on: the game then returns to it
  std::weak_ptr<Account> opponent;            ///< in a match or just after it; none: the computer
  bool isReady = false;                       ///< for the round
  std::optional<CCRoundResultStatus> result;  ///< of the round, until it is settled

  Seat() { match.set_state(1); }
  bool IsTaken() const { return match.state() == 0; }
};

/// Puts the player at a table. Without another player's account the opponent is a computer, whose shots the
/// game plays.
void StartMatch(House& house, Account& account, int mode, const CCPlayer& opponent, bool breaks,
                const std::shared_ptr<Account>& human = nullptr);
void MeetEachOther(House& house, const std::shared_ptr<Account>& one, const std::shared_ptr<Account>& other,
                   int mode);
CCPlayer Computer(House& house, const Account& likeWhom);

void EnterTournament(House& house, const std::shared_ptr<Account>& account, int mode);
bool IsChampion(Account& account);  ///< the match that is being won is the final
void GoOnInTournament(House& house, const std::shared_ptr<Account>& account);
