#pragma once
#include "engine/scene/Node.h"

/// Stretches a background over the whole screen.
class FullScreenAdaptor : public Component {
 public:
  FIELDS(Component, keepAspectRatio, width)

  void Start() override;
  void Resize();

  bool keepAspectRatio = false;  ///< grows in height too, and is cut
  float width = 800;             ///< of the picture; a wider one needs to grow less
};
