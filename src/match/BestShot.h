#pragma once
#include "pool/PoolTable.h"

/// Finds the best shot by simulating many shots. Only for scripts that have to win: the computer opponent
/// doesn't simulate its shots.
class BestShot {
 public:
  struct Stroke {
    float angle = 0, strength = 0;  ///< degrees, mm/s
  };

  /// `strongest`: the cue's greatest strength, mm/s.
  BestShot(const pool::PoolTable& table, int mode, float strongest);

  /// Returns the best shot, or `plain` if no other shot is better.
  Stroke Find(Stroke plain) const;

 private:
  float WorthOf(Stroke stroke) const;
  float BestPot(std::span<const pool::PoolBall> balls, int camp) const;
  bool MayHit(std::span<const pool::PoolBall> balls, int camp, int ball) const;

  const pool::PoolTable& table_;
  int mode_;
  float strongest_;
};
