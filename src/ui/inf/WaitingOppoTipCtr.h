#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Widget.h"

/// A tip that slides up while the match waits for the opponent.
class WaitingOppoTipCtr : public Component {
 public:
  FIELDS(Component, tip, startY, endY)
  Ref<Widget> tip;
  float startY = -16, endY = 13;

  void Show(float showTime);  ///< slides up, stays for `showTime` seconds, and hides
  void Hide();                ///< slides the tip down
  void _Reset();              ///< hides the tip at once

 private:
  Tween slide_, timer;
  bool isShowing = false;
};
