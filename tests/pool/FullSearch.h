#pragma once

#include "pool/PoolTable.h"

/// The table's simulation the long way: every contact of every pair is predicted anew after every event,
/// nothing is left out and nothing is remembered. The table itself must agree with this to the last bit.
class FullSearch {
 public:
  explicit FullSearch(pool::PoolTable& table) : table_(table) {}

  /// Plays the shot that has just been struck. False when it takes more than `maxSteps` steps.
  bool Play(int maxSteps = 40000);
  /// One step of 0.0032 s. False once the shot is over.
  bool Step();

 private:
  float NextHit();
  void Advance(float t);
  void ApplyHit();
  void HitAll();
  void HitBalls(int first, int second);
  void HitBlocker();
  bool Friction();

  pool::PoolTable& table_;
  float time_[6][30][30] = {};
  int hittype_ = -1, hita_ = 0, hitb_ = 0;
  float hitx_ = 0, hity_ = 0;
};
