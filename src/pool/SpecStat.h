#pragma once

#include "pool/RoundState.h"

namespace pool {

/// Finds the special shots for which players are praised: several balls at once, combinations, banks.
struct SpecStat {
  /// Sets nInOne, combineShot and bankShot from the facts of a finished shot. A foul has no special shot.
  static void stat(RoundState& state);

  /// Returns whether the player has potted more than one valid ball in a row.
  static bool Combo(const RoundState& state) { return state.combo > 1; }
};

}  // namespace pool
