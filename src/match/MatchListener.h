#pragma once
#include "engine/base/Math.h"
#include "match/CueAim.h"

/// Hears what is done at this device with cue, ball and controls: by the player, or by the computer that this
/// device plays. An online match passes it on, so that the other side sees it. Offline nobody listens.
class MatchListener {
 public:
  virtual ~MatchListener() = default;

  // ---- the aim
  virtual void AimTurned(bool fine) {}  ///< each step of a drag; fine: with the wheel
  virtual void AimSet() {}              ///< at once, by a tap
  virtual void TableReleased() {}       ///< the finger has left the table
  virtual void WheelReleased() {}
  virtual void ViewSwitched() {}

  // ---- spin: the point as the disc shows it, -1 to 1, up is top spin
  virtual void SpinOpened() {}
  virtual void SpinSet(Vec2 point) {}
  virtual void SpinClosed(Vec2 point) {}

  // ---- power
  virtual void Pulled(float force) {}               ///< a part of full power, with each step
  virtual void PullReleased() {}                    ///< before the stroke, if there is one
  virtual void Struck(const CueAim::Shot& shot) {}  ///< PoolData::recordShootData has its balls

  // ---- the cue ball in hand
  virtual void BallTaken() {}
  virtual void BallMoved() {}
  virtual void BallDropped() {}
  virtual void BreakAreaShown() {}

  // ---- calls
  virtual void PocketCalled(int pocket) {}
  virtual void PushedOut() {}
  virtual void GaveUp() {}
  virtual void GroupsDecided(int camp) {}  ///< by a shot at this table, whoever played it
};
