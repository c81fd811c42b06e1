#pragma once
#include "pool/PoolTable.h"

/// Finds the best shot by simulating many shots. Only for scripts that have to win: the computer opponent
/// doesn't simulate its shots.
class BestShot {
 public:
  struct Stroke {
    float angle = 0, strength = 0;  ///< degrees, mm/s
  };

  /// `contest`: the rules, Verify::CONTEST_... `maxStrength`: the cue's greatest strength, mm/s.
  BestShot(const pool::PoolTable& table, int contest, float maxStrength);

  /// Returns the best shot, or `fallback` if no other shot is better.
  Stroke Find(Stroke fallback) const;

 private:
  /// Returns how good a shot is, from -100 (loses the match) to 100 (wins).
  float Evaluate(Stroke stroke) const;
  /// Returns how straight the next pot can be, from 0 to 1. `camp`: PoolRule::CAMP_STATE_...
  float StraightestPot(std::span<const pool::PoolBall> balls, int camp) const;
  /// Returns whether the rules allow the player to hit this ball first.
  bool MayHit(std::span<const pool::PoolBall> balls, int camp, int ball) const;

  const pool::PoolTable& table_;
  int contest_;
  float maxStrength_;
};
