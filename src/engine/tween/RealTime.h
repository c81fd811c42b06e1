#pragma once
#include "engine/scene/Component.h"

/// Makes the tweens of its node, and of everything below it, follow real time: they continue while the game
/// is paused.
class RealTime : public Component {
 public:
  /// Returns whether tweens of `owner`, a node or a component, follow real time.
  static bool AppliesTo(const Alive& owner);
};
