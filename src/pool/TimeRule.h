#pragma once

#include "pool/PoolRule.h"

namespace pool {

/// A game of one player against the clock: each pot adds points and time. While `counttime` is true, the
/// caller must count restTime down and roundTime up. The caller must also call newMatch before each further
/// rack.
class TimeRule : public PoolRule {
 public:
  bool isPractice = false;  // no clock, and ball in hand after the cue ball was potted
  int difficulty = 0;       // 0 to 2

  void resetRoundState(RoundState& state) override;
  bool checkFreeballArea(const RoundState& state, PoolBall& cueBall) const override;
  void onClick(RoundState& state, std::span<PoolBall> balls) override;
  bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) override;
  void onRoundOver(RoundState& state, std::span<PoolBall> balls) override;
  void onTimeOver(RoundState& state, std::span<PoolBall> balls) override;
  void newMatch(RoundState& state) override { state.matchCount++; }

  /// Returns how fast the rack was cleared: 0: within three minutes, 1: within five minutes, 2: slower. Also
  /// resets roundTime for the next rack.
  int getHonorType(RoundState& state) const;
  /// Adds the points for a cleared rack. honortype: the result of getHonorType.
  void addHonorScore(RoundState& state, int honortype) const;
};

}  // namespace pool
