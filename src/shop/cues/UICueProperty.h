#pragma once
#include "engine/ui/Controls.h"

/// A value of a cue on a bar, with what the next level adds in green behind it. Stands on `shop/Gain`.
class UICueProperty : public Component {
 public:
  FIELDS(Component, now, add, value, gain, glint)
  Ref<Slider> now, add;
  Ref<Label> value, gain;
  Ref<Widget> glint;  ///< on the front end while the bar grows

  void Init(int from, int to);  ///< 0 to 10
  void Grow(float part);        ///< towards the next value: 0 to 1

 private:
  int from_ = 0, gain_ = 0;
};
