#pragma once
#include "engine/ui/Widget.h"

/// A bubble whose tail points sideways, at a control near the edge of the screen.
class SideBubble : public Component {
 public:
  FIELDS(Component, tail)
  Ref<Node> tail;

  void PointLeft(bool left);
  /// Stands between the control and the middle of the screen, and points at the control.
  void StandBeside(const Widget& control);
  void LateUpdate(float) override { PointLeft(left_); }  ///< the text may have changed its width

 private:
  bool left_ = false;
};
