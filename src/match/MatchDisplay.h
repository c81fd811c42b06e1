#pragma once
#include <span>

#include "engine/base/Math.h"
#include "engine/tween/Tween.h"

class Match;

/// Shows the match: the balls and the cue at their positions on the table, and light under the balls that the
/// shooter may play. Also moves the 3D view, which keeps running balls in sight.
class MatchDisplay {
 public:
  explicit MatchDisplay(Match& match) : match(match) {}

  void ResetBalls();                ///< call after PoolTable::reset
  void LightBalls(unsigned balls);  ///< a set of balls: bit 1 for ball 1, and so on
  void StartAim();                  ///< call when a turn begins: changes the pitch of the 3D view
  void StartRunning();              ///< call when the balls begin to run
  void FollowBalls(float dt);       ///< call each step while the balls run
  void StopPitchChange();           ///< stops a change of the pitch that StartAim has begun
  float GoalPitch() const;          ///< pitch of the 3D view, or the pitch that it is changing to
  void MoveView(float dt);          ///< call each step, and then ShowBalls
  void ShowBalls();

 private:
  void ChangePitch(float pitch, float seconds);  ///< of the 3D view, smoothly
  /// Returns the positions that the 3D view has to show while balls run: where the running balls, the cue
  /// ball and its target ball will be in 0.3 s. They are stored in `buffer`.
  std::span<const Vec3> WatchedPositions(std::span<Vec3> buffer) const;

  Match& match;
  Tween pitchTween;
  float goalPitch = 0;
  // The pitch at the player's last shot. Before the first shot: the pitch when the opponent's first turn
  // began. 0: not known yet.
  float lastAimPitch = 0;
  Vec3 followPoint{0};  // the camera's target while balls run
  unsigned litBalls = 0;
  double litSince = 0;  // s of game time
};
