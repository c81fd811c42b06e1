#pragma once
#include "engine/base/Loop.h"

/// Runs stepwise work for objects that are no components.
class MonoHelper {
 public:
  /// Calls `routine` now and again after each wait it asks for, until it is done.
  static Handle StartRoutine(const Alive& owner, std::function<Wait()> routine) {
    return loop().start(owner, std::move(routine));
  }
};
