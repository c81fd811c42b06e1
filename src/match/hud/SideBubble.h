#pragma once
#include "engine/ui/Widget.h"

/// A bubble whose tail points at a control near the edge of the screen.
class SideBubble : public Component {
 public:
  FIELDS(Component, tail, above)
  Ref<Node> tail;
  bool above = false;  ///< stands over its control, for something else lies beside it

  void PointLeft(bool left);
  /// From now on stands between the control and the middle of the screen, and points at the control.
  void StandBeside(const Widget& control);
  void LateUpdate(float) override;  ///< the text may have changed its width, or the screen its own

 private:
  void Stand();
  Ref<const Widget> control_;
  bool left_ = false;
};
