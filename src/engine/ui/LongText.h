#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"

/// A text that may be longer than its place: then it begins at the top and scrolls under the finger. A
/// shorter one stands in the middle, on a letter at the top too.
class LongText : public Component {
 public:
  FIELDS(Component, label, scroll, fromTop)
  Ref<Label> label;  ///< wraps; around its middle
  Ref<ScrollView> scroll;
  bool fromTop = false;

  void Enable() override { room_ = -1; }
  void LateUpdate(float) override;

 private:
  float room_ = -1, height_ = 0;
};
