#pragma once

#include "pool/RoundState.h"

namespace pool {

/// Finds the special shots that players are praised for: several balls at once, combinations, banks.
struct SpecStat {
  /// Judges a finished shot from its facts and notes nInOne, combineShot and bankShot. A foul earns nothing.
  static void stat(RoundState& state);

  /// More than one valid pot in a row.
  static bool Combo(const RoundState& state) { return state.combo > 1; }
};

}  // namespace pool
