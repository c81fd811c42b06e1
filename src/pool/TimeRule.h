#pragma once

#include "pool/PoolRule.h"

namespace pool {

/// One player against the clock: each pot scores and buys time. Whoever runs such a game counts restTime down
/// and roundTime up while counttime is set, and calls newMatch for each rack.
class TimeRule : public PoolRule {
 public:
  bool isPractice = false;  // the clock stands, and a potted cue ball comes back in hand
  int difficulty = 0;       // 0 to 2

  void resetRoundState(RoundState& state) override;
  bool checkFreeballArea(const RoundState& state, PoolBall& cueBall) const override;
  void onClick(RoundState& state, std::span<PoolBall> balls) override;
  bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) override;
  void onRoundOver(RoundState& state, std::span<PoolBall> balls) override;
  void onTimeOver(RoundState& state, std::span<PoolBall> balls) override;
  void newMatch(RoundState& state) override { state.matchCount++; }

  /// How fast the rack was cleared: 0 up to three minutes, 1 up to five, else 2. Starts the next rack's time.
  int getHonorType(RoundState& state) const;
  void addHonorScore(RoundState& state, int honortype) const;
};

}  // namespace pool
