#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Widget.h"

/// Places the active children side by side, such as an icon and its number.
class SideBySide : public Component {
 public:
  FIELDS(Component, gap, align, most)
  float gap = 6;
  Align align = Align::Center;  ///< Left: the row begins at the node; Right: it ends there
  float most = 0;               ///< largest width: a wider row is scaled down; 0: no limit

  void Apply();
  void Enable() override { Apply(); }
  void LateUpdate(float) override { Apply(); }
};
