#pragma once
#include "engine/scene/Node.h"

/// Stretches a background of 800 × 480 over the whole screen.
class FullScreenAdaptor : public Component {
 public:
  FIELDS(Component, keepAspectRatio)

  void Start() override;
  void Resize();

  bool keepAspectRatio = false;  ///< grows in height too, and is cut
};
