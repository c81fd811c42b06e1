#pragma once
#include "engine/scene/Node.h"

/// Keeps its node's proportions below a parent that is scaled unevenly, by reducing the larger of its
/// two scales.
class ReAdapterScreen : public Component {
 public:
  FIELDS(Component, isSnapWidth, isSnapHeight)

  void Start() override;
  void Resize();

  bool isSnapWidth = false;  ///< may shrink the width
  bool isSnapHeight = true;  ///< may shrink the height

 private:
  Vec3 originScale{0};
  bool initedoriginScale = false;
};
