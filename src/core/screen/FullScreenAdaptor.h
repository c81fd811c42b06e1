#pragma once
#include "engine/scene/Node.h"

/// Stretches a background over the whole screen.
class FullScreenAdaptor : public Component {
 public:
  FIELDS(Component, keepAspectRatio, width)

  void Start() override;
  void Resize();

  bool keepAspectRatio = false;  ///< also scales the height, so that the edges may be cut off
  float width = 800;             ///< of the image, in design units
};
