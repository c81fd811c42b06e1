#pragma once
#include "engine/base/Loop.h"

/// Runs work in steps, for objects that are not components.
class MonoHelper {
 public:
  /// Calls `routine` now, and again after each wait that it returns, until it returns `Wait::done()`.
  static Handle StartRoutine(const Alive& owner, std::function<Wait()> routine) {
    return loop().start(owner, std::move(routine));
  }
};
