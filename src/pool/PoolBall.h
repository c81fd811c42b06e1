#pragma once

#include <functional>

#include "pool/PoolObject.h"

namespace pool {

class PoolHole;

/// One ball as the server and the other player's device report it.
struct BallPlace {
  int id = 0;
  float x = 0, y = 0;      // mm
  bool available = false;  // still on the table

  /// False for what no table can hold. Such entries are ignored wherever a list comes in.
  bool IsValid() const;
};

/// A ball: where it is, how it moves, and how far it has fallen into a pocket.
class PoolBall : public PoolObject {
 public:
  float vx = 0, vy = 0;  // velocity of the centre, mm/s
  float vz = 0;          // while falling into a pocket, negative is down
  /// Velocity of the point that touches the cloth, seen from the centre, mm/s. The ball rolls without
  /// slipping when it is the opposite of the velocity.
  float rvx = 0, rvy = 0;
  float w = 0;                       // side spin about the upright axis, rad/s
  const PoolHole* inHole = nullptr;  // the pocket that has caught the ball
  bool isAvailable = true;           // on the table and in play
  bool isStartFallInHole = false;    // caught, on its way down
  bool isEndFallInHole = false;
  bool isFalling = false;  // the centre is inside the pocket's circle and the ball drops
  float gravity = -1470;   // of that drop, mm/s^2
  Quat quat;               // how the ball is drawn, in table axes; nothing in the simulation reads it
  std::function<void()> dg_EndInHole;  // the fall has ended: time to hide the ball's view

  /// Takes over number, place and whether the ball is in play. Motion stays.
  void Update(const PoolBall& other);
  /// Takes over a received place. A ball in play is always visible, whatever was sent.
  void Update(const BallPlace& place);

  /// Brings the ball to rest on the cloth where it is, out of any pocket.
  void Reset(bool resetQuat);

  /// Faster than a crawl, in any direction. The camera follows such balls.
  bool IsMoving() const;

  /// One step of `t` seconds of the fall into a pocket. True on the step in which it ends.
  bool CheckFallOver(float t);

  /// Takes a potted ball off the table.
  void OnPottedOver();
};

}  // namespace pool
