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

  void Rack();                 ///< call when the balls have been racked
  void Light(unsigned balls);  ///< lights balls: bit 1 for ball 1, and so on
  void StartAim();             ///< restores the pitch of the player's last aim, or sets the computer's
  void StartRunning();
  void FollowBalls(float dt);  ///< call each step while the balls run
  void HoldView();             ///< stops a change of the pitch that StartAim has begun
  float Pitch() const;         ///< pitch of the 3D view, or the pitch that it is changing to
  void MoveView(float dt);     ///< call each step, and then ShowBalls
  void ShowBalls();

 private:
  void LookFrom(float pitch, float seconds);
  /// Returns the positions that the 3D view has to show while balls run: where the running balls, the cue
  /// ball and its target ball will be in 0.3 s.
  std::span<const Vec3> WatchedPlaces(std::span<Vec3> places) const;

  Match& match;
  Tween pitchTween;
  float pitchGoal = 0;
  float aimPitch = 0;   // pitch at the player's last shot, or before the opponent's first turn; 0: not known
  Vec3 followPoint{0};  // the camera's target while balls run
  unsigned lit = 0;     // balls, as for Light
  double litSince = 0;
};
