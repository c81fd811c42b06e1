#pragma once
#include "engine/ui/Label.h"

/// Shows the frame rate on a label.
class ShowFPS : public Component {
 public:
  FIELDS(Component, label, updateInterval)

  void Start() override;
  void Update(float dt) override;

  Maybe<Label> label;
  float updateInterval = 1;  ///< seconds of real time

 private:
  // Real time in seconds, and number of the frame, at the start of this interval.
  double lastInterval = 0;
  int64_t lastFrame = 0;
};
