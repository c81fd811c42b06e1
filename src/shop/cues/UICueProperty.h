#pragma once
#include "engine/ui/Controls.h"

/// A value of a cue as a bar, with a green bar behind it for the value at the next level. Its layout is
/// `shop/Gain`.
class UICueProperty : public Component {
 public:
  FIELDS(Component, now, add, value, gain, glint)
  Ref<Slider> now, add;
  Ref<Label> value, gain;
  Ref<Widget> glint;  ///< light at the end of the bar while the bar grows

  void Init(int from, int to);  ///< the values now and at the next level, 0 to 10
  void Grow(float part);        ///< 0: the value now, 1: the value at the next level

 private:
  int from_ = 0, gain_ = 0;
};
