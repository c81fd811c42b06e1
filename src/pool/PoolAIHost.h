#pragma once

namespace pool {

/// What the computer opponent asks of the match controller, and tells it.
class PoolAIHost {
 public:
  virtual ~PoolAIHost() = default;

  /// The pocket that has been called for the opponent's shot, -1 for none.
  virtual int GetAITargetPocketId() const = 0;
  /// The cue ball is to be placed first: ball in hand, or the break area is shown.
  virtual bool IsAIFreeBall() const = 0;
  /// The opponent still has to call a pocket.
  virtual bool isTargetPocketPicking() const = 0;
  /// The opponent pushes out: VSRule::onPushOut, and whoever else must know.
  virtual void AI_PushOut() = 0;
  /// The opponent hands the turn back: VSRule::giveUpStrick, and whoever else must know.
  virtual void AI_GiveUp() = 0;
};

}  // namespace pool
