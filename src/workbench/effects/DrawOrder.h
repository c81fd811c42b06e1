#pragma once
#include <limits>

#include "engine/ui/Widget.h"

/// Draws the particles of its node and its descendants directly in front of a widget, also when the widget's
/// depth changes.
class EffectRenderQ : public Component {
 public:
  FIELDS(Component, target)
  Maybe<Widget> target;  ///< none: the parent's widget

  void Start() override;
  void Update(float) override { AdjustRQ(); }

 private:
  void AdjustRQ();
  int oldRQ = std::numeric_limits<int>::min();
};

/// Sets the draw order of its node and all descendants: of particles relative to the widgets, and of solid
/// objects relative to each other.
class SetRenderQ : public Component {
 public:
  FIELDS(Component, RenderQ)
  int RenderQ = 4000;

  void Start() override;
};
