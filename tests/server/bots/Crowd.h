#pragma once
#include <optional>
#include <string>
#include <vector>

#include "proto/Messages.h"
#include "proto/poolproto.h"

/// Invented players, who only appear in the rankings and when a game requests their record. They never play.
/// Everything about them is computed from their id.
class Crowd {
 public:
  /// Returns the player with this id, or nothing if the id doesn't belong to the crowd.
  static std::optional<CCPlayer> Find(const std::string& id);
  /// All players of one league, and of one country. They are computed once, because they never change.
  static const std::vector<CCPlayer>& OfLeague(int league);
  static const std::vector<CCPlayer>& OfCountry(int country);
  /// Returns the coins that the player has won since the start of a week. `week`: as in `ServerClock::Week`.
  /// `fractionOfWeek`: how much of the week has passed, 0 to 1.
  static int64_t Winnings(const CCPlayer& player, int64_t week, double fractionOfWeek);
};
