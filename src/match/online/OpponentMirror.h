#pragma once
#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "proto/opponent.fwd.h"

class Match;
class PvpSender;
struct ShootData;

/// Shows at this table what the opponent does at theirs. During a movement, an event arrives once or twice a
/// second. Until the next event, the cue, the ball, the power and the spin move smoothly to their new values.
class OpponentMirror : public Alive {
 public:
  OpponentMirror(Match& match, const PvpSender& sender);

  void Receive(const CCPVPResponse& event);
  void Reset();           ///< ends all movements where they are; call when a turn begins or ends
  void Update(float dt);  ///< call in each step
  /// Moves cue and ball to where the opponent had them for this shot. Returns true when they have arrived, or
  /// after 0.4 s. Call in each step until it returns true, then play the shot.
  bool MoveToShot(const ShootData& shot, float dt);

 private:
  void Apply(int type, const CCGameData& data);
  bool Accepts(int type) const;
  void TurnCueTo(float angle, bool onWheel);
  void MoveBallTo(Vec2 position);
  void ShowMissedBall(const CCGameData& data);

  Match& match;
  const PvpSender& sender;
  bool isCueTurning = false;
  bool isOnWheel = false;  // the opponent turns the cue with the fine-aim wheel
  float targetAngle = 0;
  bool isBallMoving = false;
  bool mustDropBall = false;  // when the ball has arrived
  Vec2 ballTarget{0};
  bool hasShotArrived = false;  // the opponent has shot: all events that still arrive are late
  float timeSinceShot = 0;      // s since the shot arrived
};
