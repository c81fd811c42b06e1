#include "server/house/Room.h"

/// Prints the fee and the prize of each match to the standard error output, with the player's id: "match 7
/// pays 100 in room 1", then "match 7 won 200 in room 1", or "lost 0", or "back 100". The players' games must
/// report the same amounts.
void Ledger(TestServer& server) {
  const auto tell = [](Account& account, const char* what, int64_t coins) {
    const auto room = account.isBot ? nullptr : Room::Of(account);
    if (room)
      std::fprintf(stderr, "match %s %s %lld in room %d\n", account.Id().c_str(), what, (long long)coins,
                   room->Mode());
  };
  server.on<MatchBegun>([tell](MatchBegun& match) { tell(match.account, "pays", match.fee); });
  server.on<MatchOver>(
      [tell](MatchOver& over) { tell(over.account, over.won ? "won" : "lost", over.prize); });
  server.on<MatchBroken>([tell](MatchBroken& match) { tell(match.account, "back", match.fee); });
}
