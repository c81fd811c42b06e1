#pragma once

namespace pool {

/// The match, as the computer opponent uses it.
class PoolAIHost {
 public:
  virtual ~PoolAIHost() = default;

  /// Returns the pocket called for the opponent's shot; -1: none.
  virtual int GetAITargetPocketId() const = 0;
  /// Returns whether the opponent places the cue ball before the shot: with ball in hand, and for the break.
  virtual bool IsAIFreeBall() const = 0;
  /// Returns whether the opponent still has to call a pocket.
  virtual bool isTargetPocketPicking() const = 0;
  /// Declares the opponent's push-out: calls VSRule::onPushOut and updates the rest of the match.
  virtual void AI_PushOut() = 0;
  /// After the player's push-out, lets the player shoot again instead of the opponent: calls
  /// VSRule::giveUpStrick and updates the rest of the match.
  virtual void AI_GiveUp() = 0;
};

}  // namespace pool
