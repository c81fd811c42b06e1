#pragma once
#include <functional>

#include "engine/base/Ref.h"

/// A handle for a callback after a delay in game time. The timer ends with its owner, not with this handle.
///   hide_ = Timer::Start(*this, 2.5f, [this] { Hide(); });
class Timer {
 public:
  int Id = 0;  ///< 0: no timer; each id is used only once

  static Timer Start(const Alive& owner, float timeSeconds, std::function<void()> callback,
                     bool loop = false);
  /// Stops the timer if it is still active, and sets this handle's Id to 0; copies keep their Id.
  void Stop();
  /// Returns whether the timer is waiting to fire. During its callback, a timer that doesn't loop is no
  /// longer active.
  bool IsActive() const;
};
