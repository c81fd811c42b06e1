#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"

/// A text that scrolls if it is too long for its view. A shorter text is in the middle, or at the top with
/// `fromTop`, as in a letter.
class LongText : public Component {
 public:
  FIELDS(Component, label, scroll, fromTop)
  Ref<Label> label;  ///< must wrap, with its pivot in the center
  Ref<ScrollView> scroll;
  bool fromTop = false;

  void Enable() override { viewHeight_ = -1; }
  void LateUpdate(float) override;

 private:
  float viewHeight_ = -1, textHeight_ = 0;  // at the last layout; -1: must be laid out again
};
