#pragma once
#include <cstdint>

#include "match/ComputerTurn.h"
#include "match/CueAim.h"

class Match;

/// One player's turn: from the first look at the table, against the clock, to what the shot was worth.
class Turn {
 public:
  explicit Turn(Match& match) : match(match) {}

  void Reset();         ///< a new rack
  void Start();         ///< somebody aims now
  void Step(float dt);  ///< each step of that

  /// Every shot begins here. One that is repeated, or comes from the opponent, is not new: it is not sent,
  /// and goes into the records only if it was interrupted the first time.
  void Strike(const CueAim::Shot& shot, bool isNew = true);
  void UpdateShot(float dt);  ///< each step of a shot
  void Count();               ///< the rule has judged a shot: this player's go into the records, once

  // ---- 9-ball
  void TakePushOut();  ///< the shooter has announced one

 private:
  float StartRoundTime();  ///< a whole turn, or what is left of one
  void HandleRoundTime(float dt);
  void ShowTips();
  void ShowHelp();
  void CheckShowPushOut();

  Match& match;
  ComputerTurn computer{match};
  int m_LastPlayId = -1;
  int64_t countedAt = 0;   // Unix ms: until then the time of this turn has been counted
  bool tipTimed = false;   // the countdown was shown in this turn
  bool uncounted = false;  // a shot was struck here, and has not been counted
  float rolls = 0;         // s since the stroke
};
