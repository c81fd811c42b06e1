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
  void HitAllPairs();
  void HitBalls(int first, int second);
  void HitBlocker();
  bool Friction();

  pool::PoolTable& table_;
  // For each ball and each other object. 0: s until it touches a ball, 1: a cushion, 2: a pocket. 4 and 5: x
  // and y of the contact with the cushion.
  float time_[6][30][30] = {};
  int hitType_ = -1;  // 0: ball on ball, 1: ball on cushion, 2: ball in pocket, -1: none
  int hitBall_ = 0, hitOther_ = 0;
  float hitX_ = 0, hitY_ = 0;
};
