#pragma once

class Match;

/// The table of the tutorial. The target ball is on a straight line between the cue ball and a pocket. When
/// the player's aim has found this ball, the aim stays on it.
class LessonTable {
 public:
  explicit LessonTable(Match& match) : match(match) {}

  void OnTutorial_3DStart();  ///< first part, in the 3D view: the target ball is yellow
  void OnTutorial_2DStart();  ///< second part, in the 2D view: the target ball is red
  bool IsAimTutoiralTargetBall() const;
  /// Returns 0 if the target ball lies to the left of the aim line, 1 if it lies to the right.
  int GetCueAndTargetPanelRelation() const;

  // ---- for the match
  /// Keeps the aim on the target ball when the player has found it. Call each step.
  void CheckLockCue();
  void ReleaseAim() { isTutorialAimTargeted = false; }  ///< call when the shot is over

 private:
  Match& match;
  bool isTutorialAimTargeted = false;
};
