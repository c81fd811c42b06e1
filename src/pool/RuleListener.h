#pragma once

namespace pool {

class PoolBall;

/// Receives the rule's decisions: during a shot, at its end, and when the match calls the rule, for example
/// because the time is over.
class RuleListener {
 public:
  virtual ~RuleListener() = default;

  /// Called when a ball has been potted, also for the cue ball. The ball is still at its pocket.
  virtual void OnPotBall(PoolBall& ball) {}
  /// Called at the end of the shot that has potted ball 1 of the tutorial: the lesson is over.
  virtual void OnRoundOver() {}
  /// Called when the groups are decided: who plays solids and who plays stripes.
  virtual void ConfirmCamp() {}
  /// Called when the turn passes. The listener must call RoundState::SwitchPlayer(), because the rule
  /// doesn't.
  virtual void SwitchPlayer() = 0;
  /// Called when the match is decided. playId: the winner.
  virtual void OnWin(int playId) {}
  /// Called with a message for the players, one of VSRule::TIP_.... playId: the player whom it concerns.
  virtual void Tip(int tipId, int playId) {}
  /// Called when the shot is over and the same player continues.
  virtual void OnContinueTurn() {}
};

}  // namespace pool
