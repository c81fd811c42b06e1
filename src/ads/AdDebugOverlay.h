#pragma once
#include "engine/ui/Label.h"

/// For who places adverts: what the SDK thinks of each one that shows. Green is good.
class ImmersiveInGameDisplayAdDebugOverlay : public Component {
 public:
  FIELDS(Component, back, label)
  Ref<Widget> back;  ///< as high as the text, unless that is so long that it scrolls
  Ref<Label> label;
  float pollInterval = 1;  ///< seconds of real time

  void Update(float dt) override;

 private:
  float left_ = 0;
};
