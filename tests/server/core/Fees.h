#pragma once
#include <cstdint>

/// What a player has paid for matches since the server started: coins. Every fee that was `taken` must later
/// be added to `played` or `returned`; the command "fees" checks this.
struct PaidFees {
  int64_t taken = 0, played = 0, returned = 0;
  /// The player has arrived at the current table, and hasn't left it for another match. A player who has
  /// requested a rematch counts as arrived.
  bool hasArrived = false;
};
