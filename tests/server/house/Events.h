#pragma once
#include <cstdint>

#include "server/house/Account.h"

// What happens in the house. `house.on<WheelSpun>([&](WheelSpun& spun) { … })` hears of it; whoever makes it
// happen says `house.Raise(WheelSpun{…})`. Fields that are references may be written: the answer leaves after
// the event.

/// All features are there.
struct Opened {
  bool hasPeople;  ///< the house's people are about, not only their accounts
};

/// Somebody is new here, a player or one of the house's people.
struct NewAccount {
  Account& account;
};

/// Asks for something, and will be answered next.
struct RequestReceived {
  Account& account;
  int code = 0;
  int64_t at = 0;  ///< ms by the game's own clock; 0: there is no game
};

/// The player's record is written into the answer afterwards.
struct LoggedIn {
  Account& account;
  const CCLoginRequest& request;
  CCLoginResponse& answer;
};

/// The game knows its friends by now: it may hear what they have said meanwhile.
struct FriendListSent {
  Account& account;
};

/// The line has ended, or one of the house's people has left.
struct Disconnected {
  Account& account;
};

/// Somebody begins to wait for an opponent. Who sits down with them asks for a match in the same mode (2).
struct SearchStarted {
  Account& account;
  int mode = 0;
  std::string wish;  ///< a name, when one was ordered
};

/// Does no longer wait: for anybody, or for the friend whose challenge stands.
struct StopsSearch {
  Account& account;
};

/// Somebody goes, from the door (11) or from the table (4, 54).
struct PlayerQuit {
  Account& account;
};

/// A shot that counts.
struct Shot {
  Account& account;  ///< who struck
  int mode = 0;
  int balls = 0;  ///< potted
  int combo = 0;  ///< legal pots in a row, with this one
  bool bank = false, combination = false;
};

/// Raised for each player; the fee has been paid.
struct MatchBegun {
  Account& account;
  int64_t fee = 0;
};

/// What one player did in a match.
struct MatchCounts {
  int shots = 0, balls = 0;
  int combo = 0;  ///< the longest
  int banks = 0, combinations = 0;
  int cue = 0;  ///< in use at the end
};

/// Raised once for each player. Coins, experience and level are in the record and in the answer already; the
/// record itself is written into the answer afterwards.
struct MatchOver {
  Account& account;
  Account* opponent;  ///< none: the computer
  int mode = 0;
  bool won = false;
  int64_t fee = 0, prize = 0;
  int levels = 0;                    ///< that it has brought
  int score = 0, opponentScore = 0;  ///< matches won since these two sat down
  MatchCounts counts, opponentCounts;
  CCWinResponse& answer;
};

/// The house has broken a match off and given the fee back.
struct MatchBroken {
  Account& account;
  int64_t fee = 0;
};

/// Something was bought, for coins or for money.
struct Bought {
  Account& account;
  int type = 0, id = 0, num = 0;
};

struct WheelSpun {
  Account& account;
  int wheel = 0;  ///< SPIN_TYPE_...
};

struct VideoSeen {
  Account& account;
};

struct GiftSent {
  Account &from, &to;
};

/// Midnight (UTC) has passed; once for each day, also for those while the house was closed.
struct NewDay {
  int64_t day;  ///< since 1970
};

/// Monday has come; right after its `NewDay`.
struct NewWeek {
  int64_t week;
};

/// A question: are these two friends?
struct AreFriends {
  Account &one, &other;
  bool are = false;
};
