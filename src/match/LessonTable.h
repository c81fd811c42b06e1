#pragma once

class Match;

/// The table of the lesson: its ball lies before a pocket, and an aim that has found it stays there.
class LessonTable {
 public:
  explicit LessonTable(Match& match) : match(match) {}

  void OnTutorial_3DStart();  ///< pots the yellow ball
  void OnTutorial_2DStart();  ///< starts again, with a red one
  bool IsAimTutoiralTargetBall() const;
  /// Where to turn: 0 when the ball lies to the left of the aim, else 1.
  int GetCueAndTargetPanelRelation() const;

  // ---- the match's part
  void CheckLockCue();                               ///< each step
  void Release() { isTutorialAimTargeted = false; }  ///< the shot is over

 private:
  Match& match;
  bool isTutorialAimTargeted = false;
};
