#pragma once
#include <cstdint>

#include "server/core/Account.h"

// The events of the test server. `server.on<WheelSpun>([&](WheelSpun& spun) { … })` listens to an event,
// `server.Raise(WheelSpun{…})` raises it. Listeners may fill in the event's `answer`, which is sent after the
// event.

/// The server has started, with all features.
struct ServerStarted {
  bool hasActiveBots;  ///< the bots log in and play by themselves; otherwise they wait for commands
};

/// An account was created, for a player or a bot.
struct NewAccount {
  Account& account;
};

/// A player or a bot has sent a message. It is handled directly after this event.
struct RequestReceived {
  Account& account;
  int code = 0;
  int64_t sentAt = 0;  ///< ms, the time in the message; see `Client::lastMessageTime`
};

/// A player or a bot has logged in. The player's record is copied to the answer after this event.
struct LoggedIn {
  Account& account;
  const CCLoginRequest& request;
  CCLoginResponse& answer;
};

/// The game has received its list of friends. Now it can also receive the chat messages that were sent while
/// the player was offline.
struct FriendListSent {
  Account& account;
};

/// A game has lost its connection, or a bot has logged out.
struct Disconnected {
  Account& account;
};

/// A player searches for an opponent, and no other player is searching in this mode. To become the opponent,
/// a bot sends a CCMatchRequest with the same mode. Also raised when a player wants to enter a tournament.
struct SearchStarted {
  Account& account;
  int mode = 0;
  std::string opponentName;  ///< the bot that a command has chosen; empty: any bot
};

/// A player no longer waits for an opponent, or for a friend who was challenged (CCMatchQuitRequest).
struct SearchStopped {
  Account& account;
};

/// A player may have left a tournament: the player has cancelled a search, searches for a match outside
/// tournaments, or has left a match or a table. The player stays in the tournament while a match in it is
/// running.
struct PlayerQuit {
  Account& account;
};

/// A shot was played, and its result is final.
struct Shot {
  Account& account;  ///< of the player who shot
  int mode = 0;
  int pottedBalls = 0;
  int combo = 0;  ///< legal pots in a row, including this shot
  bool isBankShot = false, isCombination = false;
};

/// A match has begun. Raised for each player, after the fee was paid.
struct MatchBegun {
  Account& account;
  int64_t fee = 0;
};

/// What one player did in a match.
struct MatchCounts {
  int shots = 0, pottedBalls = 0;
  int combo = 0;  ///< the most legal pots in a row
  int banks = 0, combinations = 0;
  int cue = 0;  ///< id of the last cue used
};

/// A match has ended. Raised once for each player. The player's record already contains the new coins,
/// experience and level. It is copied to the answer after this event.
struct MatchOver {
  Account& account;
  Account* opponent;  ///< null: the game's own computer opponent, or a deleted account
  int mode = 0;
  bool won = false;
  int64_t fee = 0, prize = 0;
  int levels = 0;                    ///< levels gained by this match
  int score = 0, opponentScore = 0;  ///< matches won since these two players met at this table
  MatchCounts counts, opponentCounts;
  CCWinResponse& answer;
};

/// The server has cancelled a match and returned the fee.
struct MatchCancelled {
  Account& account;
  int64_t fee = 0;
};

/// A player has bought something, with money or with any currency of the game.
struct ItemBought {
  Account& account;
  int type = 0, id = 0, num = 0;
};

struct WheelSpun {
  Account& account;
  int wheel = 0;  ///< SPIN_TYPE_...
};

struct VideoWatched {
  Account& account;
};

struct GiftSent {
  Account &from, &to;
};

/// Midnight (UTC) has passed. Raised once for each day, also for the days on which the server was closed.
struct NewDay {
  int64_t day;  ///< since 1970
};

/// A week has begun. Raised on Mondays, directly after `NewDay`.
struct NewWeek {
  int64_t week;  ///< since 1970
};

/// Raised to find out whether two players are friends. The listener sets `areFriends`.
struct AreFriends {
  Account &account, &friendAccount;
  bool areFriends = false;
};
