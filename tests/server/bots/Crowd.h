#pragma once
#include <optional>
#include <string>
#include <vector>

#include "proto/Messages.h"
#include "proto/poolproto.h"

/// The rest of the world: some hundred people whom nobody meets at a table. They stand in the rankings, and
/// whoever looks them up finds a whole record. Who they are follows from their id alone.
class Crowd {
 public:
  /// Nothing for an id that is not one of theirs.
  static std::optional<CCPlayer> Find(const std::string& id);
  /// Everybody of one league, and the neighbours of one country: drawn once, for they never change.
  static const std::vector<CCPlayer>& OfLeague(int league);
  static const std::vector<CCPlayer>& OfCountry(int country);
  /// What one of them has won in that week, when so much of it has passed (0 to 1).
  static int64_t Winnings(const CCPlayer& player, int64_t week, double passed);
};
