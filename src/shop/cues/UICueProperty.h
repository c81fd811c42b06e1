#pragma once
#include "engine/ui/Controls.h"

/// A value of a cue as a bar, with a green bar behind it for the value at the next level. Its layout is
/// `shop/Gain`.
class UICueProperty : public Component {
 public:
  FIELDS(Component, now, add, value, gain, glint)
  Ref<Slider> now, add;    ///< the bar, and the green bar behind it
  Ref<Label> value, gain;  ///< "5" and "+1"
  Ref<Widget> glint;       ///< light at the end of the bar while the bar grows

  void Init(int current, int next);  ///< the values at the present and the next level, 0 to 10
  void Grow(float progress);         ///< 0: shows the present value, 1: the value at the next level

 private:
  int current_ = 0, gain_ = 0;
};
