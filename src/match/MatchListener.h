#pragma once
#include "engine/base/Math.h"
#include "match/CueAim.h"

/// Notified when the player or the computer opponent uses the cue, the ball in hand or the controls at this
/// device. An online match sends this to the opponent's game. Offline, these functions do nothing.
class MatchListener {
 public:
  virtual ~MatchListener() = default;

  // ---- the aim
  virtual void AimTurned(bool fine) {}  ///< with each step of a drag; `fine`: with the fine-aim wheel
  virtual void AimSet() {}              ///< by a tap
  virtual void TableReleased() {}       ///< the finger has left the table
  virtual void WheelReleased() {}
  virtual void ViewSwitched() {}

  // ---- spin: the point as the disc shows it, -1 to 1, up is top spin
  virtual void SpinOpened() {}
  virtual void SpinSet(Vec2 point) {}
  virtual void SpinClosed(Vec2 point) {}

  // ---- power
  virtual void Pulled(float force) {}  ///< with each step; fraction of full power
  virtual void PullReleased() {}       ///< before `Struck`, if the player shoots
  /// PoolData::recordShootData contains the balls' positions before the shot.
  virtual void Struck(const CueAim::Shot& shot) {}

  // ---- the cue ball in hand
  virtual void BallTaken() {}
  virtual void BallMoved() {}
  virtual void BallDropped() {}
  virtual void BreakAreaShown() {}  ///< the area for the break flashes, also in the opponent's turn

  // ---- calls
  virtual void PocketCalled(int pocket) {}
  virtual void PushedOut() {}  ///< 9-ball: the player has announced a push-out
  virtual void GaveUp() {}     ///< 9-ball: after a push-out, the player lets the opponent shoot again
  /// A shot of either player has decided who plays solids and who stripes. `camp`: a PoolRule::CAMP_STATE_...
  virtual void GroupsDecided(int camp) {}
};
