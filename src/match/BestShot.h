#pragma once
#include "pool/PoolTable.h"

/// Looks for the shot that leads furthest: each that might do is played on a table of its own. The computer
/// opponent doesn't do that; it is for a script that has to win.
class BestShot {
 public:
  struct Stroke {
    float angle = 0, strength = 0;  ///< degrees, mm/s
  };

  /// `strongest` is what the cue can do, in mm/s.
  BestShot(const pool::PoolTable& table, int mode, float strongest);

  /// `plain` is what to do when nothing is better.
  Stroke Find(Stroke plain) const;

 private:
  float WorthOf(Stroke stroke) const;
  float BestPot(std::span<const pool::PoolBall> balls, int camp) const;
  bool MayHit(std::span<const pool::PoolBall> balls, int camp, int ball) const;

  const pool::PoolTable& table_;
  int mode_;
  float strongest_;
};
