#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// The last seconds of a turn: 5, 4, 3, 2, 1. Each falls, large, into the shooter's picture and stays there
/// small, so that the table is free to aim on.
class LeftTimeTipCtr : public Component {
 public:
  FIELDS(Component, time_UILabel, selfPos, oppoPos)
  Ref<Label> time_UILabel;
  Vec3 selfPos{-124, 148, 0}, oppoPos{124, 148, 0};
  void Show(int leftNum, bool isSelf);
  void Hide();

 private:
  void Next();
  bool showing = false;
  int leftNum = 0;
  Tween shrink_, next_;
};
