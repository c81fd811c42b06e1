#pragma once
#include <span>

#include "engine/base/Math.h"
#include "engine/tween/Tween.h"

class Match;

/// What is seen of a match: cue and balls where the table has them, light under those that may be played, and
/// the 3D view, which rises while the balls run and keeps them in its picture.
class MatchDisplay {
 public:
  explicit MatchDisplay(Match& match) : match(match) {}

  void Rack();                 ///< other balls lie there now
  void Light(unsigned balls);  ///< a bit for each ball that the shooter may play
  void StartAim();             ///< looks as this device's player last looked along the cue
  void StartRunning();
  void FollowBalls(float dt);  ///< each step that they run
  void HoldView();             ///< it rises or sinks no further by itself
  float Pitch() const;         ///< of the 3D view, once it is where it rises or sinks to
  void MoveView(float dt);     ///< each step, then
  void ShowBalls();

 private:
  void LookFrom(float pitch, float seconds);
  /// Where the running balls, the cue ball and the one that it was aimed at will be in a moment.
  std::span<const Vec3> WatchedPlaces(std::span<Vec3> places) const;

  Match& match;
  Tween pitchTween;
  float pitchGoal = 0;
  float aimPitch = 0;   // when this device's player last shot, or before anybody else did; 0: not yet
  Vec3 followPoint{0};  // of the camera, while balls run
  unsigned lit = 0;
  double litSince = 0;
};
