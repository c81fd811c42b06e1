#pragma once
#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "proto/opponent.fwd.h"

class Match;
class PvpSender;
struct ShootData;

/// Shows at this table what the opponent does at theirs. Events arrive about once a second; between them cue,
/// ball, power and spin move smoothly to their new places.
class OpponentMirror : public Alive {
 public:
  OpponentMirror(Match& match, const PvpSender& own);

  void Receive(const CCPVPResponse& movement);
  void StartTurn();       ///< forgets the targets of all movements
  void Update(float dt);  ///< call in each step of an aim
  /// Call when the opponent's shot has arrived: moves cue and ball to where it was played. Returns true when
  /// they are there, or after 0.4 s.
  bool Finish(const ShootData& shot, float dt);

 private:
  void Take(int type, const CCGameData& data);
  bool IsFor(int type) const;
  void TurnTo(float angle, bool fine);
  void CarryTo(Vec2 place);

  Match& match;
  const PvpSender& own;
  bool turns = false, isFine = false;
  float angle = 0;
  bool carries = false, drops = false;
  Vec2 place{0};
  bool finishes = false;  // the shot has arrived: all other events are late
  float finishTime = 0;
};
