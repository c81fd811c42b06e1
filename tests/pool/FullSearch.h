#pragma once

#include "pool/PoolTable.h"

/// A simple and slow version of PoolTable's simulation: after every event, it computes the times of all
/// possible contacts again. PoolTable must give the same result, to the last bit.
class FullSearch {
 public:
  explicit FullSearch(pool::PoolTable& table) : table_(table) {}

  /// Simulates the current shot. Returns false if it takes more than `maxSteps` steps.
  bool Play(int maxSteps = 40000);
  /// Simulates one step of 0.0032 s. Returns false when the shot is over.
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
