#pragma once
#include "engine/ui/Label.h"

/// For developers: shows the SDK's checks of each ad on the screen. Passed checks are green.
class ImmersiveInGameDisplayAdDebugOverlay : public Component {
 public:
  FIELDS(Component, back, label)
  Ref<Widget> back;  ///< the background: as high as the text, up to a limit
  Ref<Label> label;
  float pollInterval = 1;  ///< seconds of real time

  void Update(float dt) override;

 private:
  float timeToPoll_ = 0;
};
