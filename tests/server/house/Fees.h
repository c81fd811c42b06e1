#pragma once
#include <cstdint>

/// What a player has paid for matches since the house has opened, in coins. Each fee leads to a match that is
/// played to its end, or comes back.
struct PaidFees {
  int64_t taken = 0, played = 0, returned = 0;
  /// To the present table, and was not called to another one. Who has asked for a rematch need not see it.
  bool hasCome = false;
};
