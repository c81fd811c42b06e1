#pragma once
#include <functional>
#include <mutex>
#include <vector>

#include "engine/base/Ref.h"

/// Runs calls once on the main thread after a delay in real time. Other threads hand their results over here.
/// The game manager owns it and pumps it.
class DelayEventManager {
 public:
  /// From any thread. With a delay of 0 it runs at the next pass, even when that pass is running now. `owner`
  /// must live while this is called; later its end drops the call.
  void AddDelayEvent(const Alive& owner, std::function<void()> callback, float delayTime);
  void Update();
  /// Drops all that wait.
  void Init();

 private:
  struct DelayEvent {
    std::function<void()> OnDelay;
    std::shared_ptr<bool> owner;
    float delayTime = 0;
    float time = 0;
  };
  std::mutex lock_;
  std::vector<DelayEvent> delayEvents;  // oldest first; keeps its memory
};
