#pragma once
#include <cstdint>

/// What a player has paid for matches since the server started, in coins. Every fee must end up in `played`
/// or `returned`.
struct PaidFees {
  int64_t taken = 0, played = 0, returned = 0;
  /// The player has arrived at the current table, and was not called to another one. A player who has
  /// requested a rematch counts as arrived.
  bool hasCome = false;
};
