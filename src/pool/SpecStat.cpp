/*
 * Derives the praise flags from a finished shot's pots and contacts; without a valid pot they stay
 * cleared.
 */
#include "pool/SpecStat.h"

#include <algorithm>
#include <span>

namespace pool {

void SpecStat::stat(RoundState& state) {
  state.nInOne = 0;
  state.combineShot = state.bankShot = false;
  if (state.fouled || state.validPotCnt < 1) return;

  // potCnt includes invalid pots: one valid and one invalid ball give 2.
  if (state.potCnt >= 2) state.nInOne = state.potCnt;
  const auto objectBalls = std::span(state.ballRoundStates).subspan(1);
  state.combineShot = std::ranges::any_of(objectBalls, [](auto& b) { return b.potted && !b.hitByCueball; });
  // `blocked`: the ball has touched a rail.
  state.bankShot =
      std::ranges::any_of(objectBalls, [](auto& b) { return b.potted && b.hitByCueball && b.blocked; });
}

}  // namespace pool
