#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// Counts down the last 5 seconds of a turn. Each number appears large and shrinks onto the shooter's avatar,
/// so that it doesn't cover the table.
class LeftTimeTipCtr : public Component {
 public:
  FIELDS(Component, time_UILabel, selfPos, oppoPos)
  Ref<Label> time_UILabel;
  Vec3 selfPos{-124, 148, 0}, oppoPos{124, 148, 0};  ///< positions of the avatars
  void Show(int seconds, bool isSelf);
  void Hide();

 private:
  void ShowNextNumber();
  bool showing = false;
  int leftNum = 0;  // the next number
  Tween shrink_, next_;
};
