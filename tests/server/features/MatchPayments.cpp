#include "server/core/Room.h"

/// Writes to the standard error output what each player pays for a match, and what the player gets after it.
/// Bots are left out. Examples: "match 7 pays 100 in room 1", then "match 7 won 200 in room 1", or "lost 0",
/// or "back 100" if the match was cancelled. Here 7 is the player's id, and 1 is the id of the mode.
/// tests/play/online/duels/compare reads these lines.
void MatchPayments(TestServer& server) {
  const auto print = [](Account& account, const char* action, int64_t coins) {
    const auto room = account.isBot ? nullptr : Room::Of(account);
    if (room)
      std::fprintf(stderr, "match %s %s %lld in room %d\n", account.Id().c_str(), action, (long long)coins,
                   room->Mode());
  };
  server.on<MatchBegun>([print](MatchBegun& match) { print(match.account, "pays", match.fee); });
  server.on<MatchOver>(
      [print](MatchOver& over) { print(over.account, over.won ? "won" : "lost", over.prize); });
  server.on<MatchCancelled>([print](MatchCancelled& match) { print(match.account, "back", match.fee); });
}
