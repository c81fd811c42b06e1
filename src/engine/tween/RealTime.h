#pragma once
#include "engine/scene/Component.h"

/// What stands below its node moves on while the game stands still: tweens that are made there follow real
/// time.
class RealTime : public Component {
 public:
  /// Whether `owner` is such a node, or a component on one.
  static bool Rules(const Alive& owner);
};
