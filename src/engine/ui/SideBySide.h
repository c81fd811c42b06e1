#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"

/// Stands the active children side by side, each as wide as its widget: an icon with its number.
class SideBySide : public Component {
 public:
  FIELDS(Component, gap, align, most)
  float gap = 6;
  Align align = Align::Center;  ///< where the whole line lies around the node
  float most = 0;               ///< a longer line is drawn smaller; 0: as long as it likes

  void Apply();
  void Enable() override { Apply(); }
  void LateUpdate(float) override { Apply(); }
};
