#pragma once

namespace pool {

class PoolBall;

/// Hears what the rule decides. All calls come from inside the table's tick, the last of them once the balls
/// rest.
class RuleListener {
 public:
  virtual ~RuleListener() = default;

  /// A ball has fallen, the cue ball included. It is still at its pocket.
  virtual void OnPotBall(PoolBall& ball) {}
  /// The tutorial's ball is down: the lesson is over.
  virtual void OnRoundOver() {}
  /// It is settled who plays solids and who plays stripes.
  virtual void ConfirmCamp() {}
  /// The turn passes. The rule leaves the change to the listener: call RoundState::SwitchPlayer().
  virtual void SwitchPlayer() = 0;
  virtual void OnWin(int playId) {}
  /// Something to tell the player: VSRule::TIP_...
  virtual void Tip(int tipId, int playId) {}
  /// The shot is over and the same player goes on.
  virtual void OnContinueTurn() {}
};

}  // namespace pool
