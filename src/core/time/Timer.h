#pragma once
#include <functional>

#include "engine/base/Ref.h"

/// Calls back after a delay in game time. This is only the handle: letting it go stops nothing, the owner's
/// end does.
///   hide_ = Timer::Start(*this, 2.5f, [this] { Hide(); });
class Timer {
 public:
  int Id = 0;  ///< 0: the invalid handle; no number is used twice

  static Timer Start(const Alive& owner, float timeSeconds, std::function<void()> callback,
                     bool loop = false);
  /// Empties this handle; copies keep their number. Harmless when it has fired or was never started.
  void Stop();
  /// Waiting to fire. A one-shot is no longer active during its callback.
  bool IsActive() const;
};
