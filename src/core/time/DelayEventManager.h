#pragma once
#include <functional>
#include <mutex>
#include <vector>

#include "engine/base/Ref.h"

/// Calls functions on the main thread after a delay in real time. Other threads may use it to deliver their
/// results. The object that contains this manager must call `Update` in each step.
class DelayEventManager {
 public:
  /// May be called from any thread. `delayTime`: seconds. With 0, the next `Update` calls `callback`, or the
  /// current `Update` if it is still running. `owner` must exist during this call. If it is destroyed later,
  /// `callback` isn't called.
  void AddDelayEvent(const Alive& owner, std::function<void()> callback, float delayTime);
  void Update();
  /// Removes all waiting calls.
  void Init();

 private:
  struct DelayEvent {
    std::function<void()> OnDelay;
    std::shared_ptr<bool> isOwnerAlive;
    float delayTime = 0;  // seconds
    float time = 0;       // seconds that `Update` has counted
  };
  std::mutex lock_;
  std::vector<DelayEvent> delayEvents;  // oldest first
};
