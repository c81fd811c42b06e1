#pragma once
#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "proto/opponent.fwd.h"

class Match;
class PvpEvents;
struct ShootData;

/// Plays out at this table what the other player does at theirs. What arrives about once a second becomes a
/// hand that moves: cue, ball, power and spin glide from place to place.
class OpponentMirror : public Alive {
 public:
  OpponentMirror(Match& match, const PvpEvents& own);

  void Hear(const CCPVPResponse& movement);
  void StartTurn();       ///< forgets where all was going
  void Update(float dt);  ///< each step of an aim
  /// The shot has come: brings cue and ball to where it was struck. True once they are there.
  bool Finish(const ShootData& shot, float dt);

 private:
  void Take(int type, const CCGameData& data);
  bool IsFor(int type) const;
  void TurnTo(float angle, bool fine);
  void CarryTo(Vec2 place);

  Match& match;
  const PvpEvents& own;
  bool turns = false, isFine = false;
  float angle = 0;
  bool carries = false, drops = false;
  Vec2 place{0};
  bool finishes = false;  // what comes now is late
  float finishTime = 0;
};
