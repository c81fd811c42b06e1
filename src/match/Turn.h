#pragma once
#include <cstdint>

#include "match/ComputerTurn.h"
#include "match/CueAim.h"

class Match;

/// One player's turn: the aim, the shot clock and the shot. Counts the player's shots for the achievements
/// and the match statistics.
class Turn {
 public:
  explicit Turn(Match& match) : match(match) {}

  void Reset();         ///< call when a match begins
  void Start();         ///< call when a player begins to aim
  void Step(float dt);  ///< call each step while a player aims

  /// Starts a shot. A new shot is sent to the opponent's game, and `CountShot` will count it. `isNew` is
  /// false for a shot that the opponent's game has sent, and for an interrupted shot that is repeated. The
  /// interrupted shot hasn't been counted yet: it is counted when its repetition has ended.
  void Strike(const CueAim::Shot& shot, bool isNew = true);
  void UpdateShot(float dt);  ///< call each step while the balls run
  /// Counts the shot that has just ended, if the player took it. Call when the rule has judged a shot and the
  /// match continues: the last shot of a match isn't counted.
  void CountShot();

  // ---- 9-ball
  void TakePushOut();  ///< call when the shooter announces a push-out

 private:
  float StartRoundTime();  ///< returns the time for this turn, s: less than usual after an interruption
  void HandleRoundTime(float dt);
  void ShowTips();  ///< whose turn it is, and who breaks
  void ShowHelp();  ///< a help tip about one of the controls
  void CheckShowPushOut();

  Match& match;
  ComputerTurn computer{match};
  int m_LastPlayId = -1;          // player of the turn that began last; -1: none in this match
  int64_t clockReadAt = 0;        // Unix ms: when HandleRoundTime last counted the time
  bool tipTimed = false;          // the HUD counts the last seconds down
  bool hasUncountedShot = false;  // `CountShot` hasn't counted the last shot from this device
  float rollingTime = 0;          // s since the shot
};
