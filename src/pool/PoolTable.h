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

/// One table and the shot that runs on it.
///
/// Set a rule, reset(), then for each shot click() and tick() with the frame time until the round state
/// leaves STATE_RUNNING; the rule's listener hears what happened. The same balls and the same stroke give the
/// same result to the last bit on every device and at every frame rate. While `visible` is false the table
/// stands still.
class PoolTable : public PoolObject {
 public:
  static constexpr float fixedTimeSpan = 0.0032f;  // s; the simulation's step
  static constexpr float MAX_TIME = 3600;          // s; stands for never
  static constexpr int kMaxBalls = 16;

  PoolTable() = default;
  PoolTable(const PoolTable&) = delete;  // balls point at their pockets
  PoolTable& operator=(const PoolTable&) = delete;

  /// Takes a rule, which must outlive its use here, and clears the table.
  void setRule(PoolRule* newRule);
  /// Drops balls, cushions, pockets and round state. References to them end here.
  void clear();
  /// Sets up a new match: the rule's cushions, pockets, rack and round state. Existing objects stay and are
  /// reused. The next shot is a break.
  void reset();
  /// Takes over the places of balls from the server or the other player. Entries that are no ball of this
  /// table, or no number, are left out and logged.
  void SetBalls(std::span<const BallPlace> places);

  /// Strikes the cue ball. Ignored unless the round state is STATE_WAITING, and when one of the numbers is
  /// not finite. strength: the speed of a centre hit, 0 to 24000 mm/s. px, py: where the tip hits, sideways
  /// and upright, -1 to 1; a positive py gives back spin, a negative one top spin. angle: degrees, 0 along
  /// +x, 90 along +y.
  void click(float strength, float px, float py, float angle);
  /// Lets `seconds` pass.
  void tick(float seconds);
  /// Plays a whole shot at once. False when the stroke was refused, the table is invisible, or the balls
  /// don't come to rest.
  bool clickAndGetResult(float strength, float px, float py, float angle);

  /// How far the cue ball travels along the angle (degrees) before it touches a cushion or a ball, mm; 4340
  /// when there is nothing in reach.
  float calcAimTarget(float aimAngle);
  /// The ball that the last calcAimTarget met; -1 for a cushion or nothing.
  int getLastAimBallIndex() const { return lastAimBallIndex; }
  /// The last aim doesn't lead to a ball that may not be hit first.
  bool IsValidAimBall() const;

  /// Moves balls that rest behind a cushion or inside another ball to the nearest free place. Every shot ends
  /// with it.
  void FreeStuckBalls();

  /// Seconds until two balls touch if nothing changes their ways; MAX_TIME for never.
  static float getNextHitTime(const PoolBall& ball, const PoolBall& other);

  RoundState& getRoundState() { return roundstate; }
  int getAvailableBallCount() const;

  PoolRule* rule = nullptr;
  std::vector<PoolBall> balls;  // by number; 0 is the cue ball
  std::vector<PoolBlocker> blockers;
  std::vector<PoolHole> holes;
  RoundState roundstate;
  bool isFirstShoot = false;  // this shot, or the next, is the first after a reset: a break
  int lastAimBallIndex = -1;

 private:
  // A cushion as the predictions need it. Worked out once, as cushions don't move between resets.
  struct Cushion {
    float ux, uy, length;            // direction
    float nx, ny;                    // across it, as long as a ball's radius
    float left, right, bottom, top;  // a ball's centre outside this box is out of touch
  };
  struct Hit {
    enum Kind { None, WithBall, WithBlocker, WithHole };
    Kind kind = None;
    float time = MAX_TIME;
    int ball = 0, other = 0;
    float x = 0, y = 0;  // where it touches the cushion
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
  bool IsInLowerBall(const PoolBall& ball) const;
  void MoveToFreePlace(PoolBall& ball) const;
  void PlaySound(int clip, float volume) const;
  void PlayBlow(int clip, float speed) const;
  float AimDistance(const PoolBall& ball, const PoolBlocker& blocker, const Cushion& cushion, float cos,
                    float sin) const;

  std::vector<Cushion> cushions_;
  std::vector<PoolBall*> movingBalls_;  // the balls that move or spin, by number
  std::vector<Pair> nearPairs_;         // the pairs that can touch within the next steps, by number
  int lookAhead_ = 0;                   // steps for which nearPairs_ still holds
  float time_LastLeft = 0;              // s that have passed but are not yet simulated
  bool hushed_ = false;                 // the same contact has been heard often enough
  bool drawn_ = true;                   // somebody looks at the balls as they roll
};

}  // namespace pool
