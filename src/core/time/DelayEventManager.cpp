#include "core/time/DelayEventManager.h"

#include "engine/base/Log.h"
#include "engine/base/Loop.h"

void DelayEventManager::AddDelayEvent(const Alive& owner, std::function<void()> callback, float delayTime) {
  std::lock_guard lock(lock_);
  delayEvents.push_back({std::move(callback), owner.aliveFlag(), delayTime});
}

void DelayEventManager::Update() {
  std::unique_lock lock(lock_);
  for (size_t i = 0; i < delayEvents.size();) {
    DelayEvent& event = delayEvents[i];
    if (event.time < event.delayTime) {
      event.time += clockNow().realDt;
      ++i;
      continue;
    }
    {
      const DelayEvent due = std::move(event);
      delayEvents.erase(delayEvents.begin() + ptrdiff_t(i));
      // The callback may add events, and so may the destructors of the objects that it owns.
      lock.unlock();
      if (due.OnDelay && *due.isOwnerAlive) tryCall("delayed event", due.OnDelay);
    }
    lock.lock();
  }
}

void DelayEventManager::Init() {
  std::vector<DelayEvent> removed;  // destroyed after the lock has ended, because destructors may add events
  std::lock_guard lock(lock_);
  removed.swap(delayEvents);
}
