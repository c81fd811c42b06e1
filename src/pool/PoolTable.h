#pragma once

#include <span>
#include <vector>

#include "pool/PoolBall.h"
#include "pool/PoolBlocker.h"
#include "pool/PoolHole.h"
#include "pool/PoolObject.h"
#include "pool/PoolRule.h"
#include "pool/RoundState.h"

namespace pool {

/// A table, and the simulation of the shot that is played on it.
///
/// Call setRule() and reset(). Then, for each shot, call click(), and tick() in each frame until the round
/// state is no longer STATE_RUNNING. The rule's listener receives the results. The same balls and the same
/// stroke give the same result on every device and at every frame rate, to the last bit. While `visible` is
/// false, the simulation stands still.
class PoolTable : public PoolObject {
 public:
  static constexpr float fixedTimeSpan = 0.0032f;  // s; one step of the simulation
  static constexpr float MAX_TIME = 3600;          // s; a time that means never
  static constexpr int kMaxBalls = 16;

  PoolTable() = default;
  PoolTable(const PoolTable&) = delete;  // balls point at their pockets
  PoolTable& operator=(const PoolTable&) = delete;

  /// Sets the rule and clears the table. The rule must outlive its use by the table.
  void setRule(PoolRule* newRule);
  /// Removes balls, cushions and pockets, and resets the round state. References to the removed objects
  /// become invalid.
  void clear();
  /// Sets up a new match with the rule's cushions, pockets, rack and round state. Reuses the existing
  /// objects, so references to them stay valid. The next shot is a break.
  void reset();
  /// Takes over the balls' positions from the server or from the opponent's game. Ignores and logs balls that
  /// this table doesn't have, and positions that are not finite.
  void SetBalls(std::span<const BallPlace> places);

  /// Strikes the cue ball. Does nothing if the round state is not STATE_WAITING, or if a value is not finite.
  /// strength: the speed after a hit in the centre, 0 to 24000 mm/s.
  /// px, py: where the tip hits the ball, horizontally and vertically, -1 to 1. A positive py is below the
  /// centre and gives back spin, a negative py is above it and gives top spin.
  /// angle: degrees, 0 is along +x, 90 along +y.
  void click(float strength, float px, float py, float angle);
  /// Simulates the next `seconds` of the shot.
  void tick(float seconds);
  /// Simulates a whole shot at once. Returns false if click() ignores the stroke, if the table is invisible,
  /// or if the balls don't come to rest.
  bool clickAndGetResult(float strength, float px, float py, float angle);

  /// Returns how far the cue ball travels in the direction aimAngle (degrees) before it touches a cushion or
  /// a ball, in mm; 4340 if it touches nothing.
  float calcAimTarget(float aimAngle);
  /// Returns the ball that the last calcAimTarget found; -1: a cushion or nothing.
  int getLastAimBallIndex() const { return lastAimBallIndex; }
  /// Returns whether the ball that the last calcAimTarget found may be hit first; also true if it found no
  /// ball.
  bool IsValidAimBall() const;

  /// Moves balls that are behind a cushion or inside another ball to the nearest free position. Called at the
  /// end of every shot.
  void FreeStuckBalls();

  /// Returns the seconds until two balls touch at their current velocities; MAX_TIME: never.
  static float getNextHitTime(const PoolBall& ball, const PoolBall& other);

  RoundState& getRoundState() { return roundstate; }
  int getAvailableBallCount() const;

  PoolRule* rule = nullptr;
  std::vector<PoolBall> balls;  // by number; 0 is the cue ball
  std::vector<PoolBlocker> blockers;
  std::vector<PoolHole> holes;
  RoundState roundstate;
  // The current or next shot is the first of the match, and is simulated as a break. Set by reset(), and by
  // callers that restore an earlier state of the table.
  bool isFirstShoot = false;
  int lastAimBallIndex = -1;

 private:
  // A cushion's values for the search for contacts. Computed by reset(), because cushions don't move during a
  // match.
  struct Cushion {
    float ux, uy, length;            // unit vector along the cushion, and its length in mm
    float nx, ny;                    // perpendicular to it, with the length of a ball's radius
    float left, right, bottom, top;  // a ball whose centre is outside this box can't touch the cushion
  };
  struct Hit {
    enum Kind { None, WithBall, WithBlocker, WithHole };
    Kind kind = None;
    float time = MAX_TIME;  // s from now
    int ball = 0;
    int other = 0;       // the other ball, the cushion or the pocket
    float x = 0, y = 0;  // where the ball touches the cushion
  };

  struct Pair {
    int ball, other;  // the higher number first
    float time;       // s until they touch
  };

  bool Step();
  void CollectMovingBalls();
  void FindNearPairs();
  Hit FindNextHit();
  void FindHitWithBall(Pair& pair, Hit& next) const;
  void FindHitWithTable(const PoolBall& ball, Hit& next) const;
  void FindHitWithBlocker(int ball, Hit& next) const;
  void FindHitWithHole(int ball, Hit& next) const;
  void doRunning(float t);
  void ProcessInHole(PoolBall& ball, float t) const;
  void processHit(const Hit& hit);
  void doHitAllBall(float time);
  void doHit(int first, int second);
  void doHit(PoolBall& ball, float hitx, float hity);
  bool ProcessForce(float t);
  bool IsBehindCushion(const PoolBall& ball) const;
  bool OverlapsLowerBall(const PoolBall& ball) const;  // a ball with a lower number
  void MoveToFreePosition(PoolBall& ball) const;
  void PlaySound(int clip, float volume) const;
  void PlayCollisionSound(int clip, float speed) const;
  float AimDistance(const PoolBall& ball, const PoolBlocker& blocker, const Cushion& cushion, float cos,
                    float sin) const;

  std::vector<Cushion> cushions_;
  std::vector<PoolBall*> movingBalls_;  // the balls that may move or spin, in order of their numbers
  // The pairs that can touch within lookAheadSteps_ steps, sorted by `ball`, then by `other`.
  std::vector<Pair> nearPairs_;
  int lookAheadSteps_ = 0;      // steps for which nearPairs_ stays valid; 0: FindNextHit renews it
  float time_LastLeft = 0;      // s; passed, but not yet simulated
  bool muted_ = false;          // no sounds, because too many contacts happen at the same time
  bool updateRotation_ = true;  // the balls are drawn while they roll, so their rotation is needed
};

}  // namespace pool
