#pragma once
#include <limits>

#include "engine/ui/Widget.h"

/// Keeps the particles below its node right above a widget, whatever depth that takes.
class EffectRenderQ : public Component {
 public:
  FIELDS(Component, target)
  Maybe<Widget> target;  ///< none: the widget above

  void Start() override;
  void Update(float) override { AdjustRQ(); }

 private:
  void AdjustRQ();
  int oldRQ = std::numeric_limits<int>::min();
};

/// Gives everything that draws below its node one place in the order: particles among the widgets, solid
/// things among each other.
class SetRenderQ : public Component {
 public:
  FIELDS(Component, RenderQ)
  int RenderQ = 4000;

  void Start() override;
};
