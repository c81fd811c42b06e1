#pragma once

#include <functional>

#include "pool/PoolObject.h"

namespace pool {

class PoolHole;

/// The position of a ball, as the server and the opponent's game send it.
struct BallPlace {
  int id = 0;
  float x = 0, y = 0;      // mm
  bool available = false;  // still on the table

  /// Returns false for a negative id and for a position that is not finite. Tables and rules ignore such
  /// balls.
  bool IsValid() const;
};

/// A ball: its position, its motion, and its fall into a pocket.
class PoolBall : public PoolObject {
 public:
  float vx = 0, vy = 0;  // velocity of the centre, mm/s
  float vz = 0;          // speed of the fall into a pocket, mm/s; negative: down
  /// Velocity of the ball's lowest point relative to the centre, mm/s. It is (-vx, -vy) while the ball rolls
  /// without slipping.
  float rvx = 0, rvy = 0;
  float w = 0;                       // side spin about the upright axis, rad/s
  const PoolHole* inHole = nullptr;  // the pocket that has caught the ball
  bool isAvailable = true;           // on the table and in play
  bool isStartFallInHole = false;    // caught by a pocket; the fall hasn't ended yet
  bool isEndFallInHole = false;      // the fall has ended
  bool isFalling = false;            // the ball drops, because its centre is inside the pocket's circle
  float gravity = -1470;             // acceleration of that drop, mm/s^2
  Quat quat;  // the drawn ball's rotation, in table axes; the simulation doesn't use it
  std::function<void()> dg_EndInHole;  // called when the fall has ended

  /// Copies id, position, isAvailable and visible. The motion stays.
  void Update(const PoolBall& other);
  /// Takes over a received position. A ball in play is visible, every other ball is not.
  void Update(const BallPlace& place);

  /// Stops the ball where it is, puts it on the cloth, and takes it out of its pocket.
  /// resetQuat: also resets the drawn ball's rotation.
  void Reset(bool resetQuat);

  /// Returns whether the ball is faster than 5 mm/s along x or y. The camera follows such balls.
  bool IsMoving() const;

  /// Continues the fall into a pocket for `t` seconds. Returns true in the step in which the fall ends.
  bool CheckFallOver(float t);

  /// Takes a potted ball off the table.
  void OnPottedOver();
};

}  // namespace pool
