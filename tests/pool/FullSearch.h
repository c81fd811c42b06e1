#pragma once

#include "pool/PoolTable.h"

/// A simple and slow version of PoolTable's simulation: after every event, it computes the times of all
/// possible contacts again. PoolTable must give the same result, to the last bit. The numbers of the physics
/// are written out here, so that a wrong constant in PoolTable is found, too.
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
  void HitAllPairs();  // for the break: all pairs that touch within 0.008 s of the next contact collide now
  void HitBalls(int first, int second);
  void HitBlocker();
  bool Friction();  // applies the friction of one step; returns whether a ball still moves

  pool::PoolTable& table_;
  enum Kind { kNone = -1, kBall, kCushion, kPocket };
  static constexpr int kMaxObjects = 30;  // more than there are balls, cushions or pockets

  // By kind, ball and other object: seconds until the ball touches the object.
  float time_[3][kMaxObjects][kMaxObjects] = {};
  // By ball and cushion: where they touch.
  float contactX_[kMaxObjects][kMaxObjects] = {}, contactY_[kMaxObjects][kMaxObjects] = {};

  // The next contact.
  Kind hitKind_ = kNone;
  int hitBall_ = 0, hitOther_ = 0;
  float hitX_ = 0, hitY_ = 0;  // only for cushions
};
