#pragma once
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Handle.h"
#include "engine/base/Log.h"
#include "engine/base/Ref.h"

/// Calls its listeners in the order in which they were connected. During a call, a listener that is removed
/// isn't called any more, and a new listener has to wait for the next call. Listeners may remove each other,
/// destroy their owner, or destroy the object that holds the signal.
template <class... A>
class Signal {
 public:
  using Listener = std::function<void(A...)>;

  Signal() = default;
  /// Listeners are not copied.
  Signal(const Signal&) {}
  Signal& operator=(const Signal&) { return *this; }
  Signal(Signal&& other) noexcept { std::swap(state_, other.state_); }
  Signal& operator=(Signal&& other) noexcept { return std::swap(state_, other.state_), *this; }

  Handle connect(const Alive& owner, Listener listener) {
    auto& slots = state_->slots;
    // Each call removes the listeners that have ended. A signal that is never called would grow without
    // limit, so they are also removed here, before the list needs more memory.
    if (state_->callDepth == 0 && slots.size() == slots.capacity())
      std::erase_if(slots, [](auto& slot) { return !slot->isActive(); });
    auto& slot = *slots.emplace_back(
        std::make_shared<Slot>(Slot{std::make_shared<bool>(true), owner.aliveFlag(), std::move(listener)}));
    return Handle(slot.isConnected);
  }

  void operator()(A... args) const {
    const auto state = state_;
    const size_t count = state->slots.size();
    ++state->callDepth;
    for (size_t i = 0; i < count && i < state->slots.size(); ++i) {
      const auto slot = state->slots[i];
      if (slot->isActive()) tryCall("signal", [&] { slot->listener(args...); });
    }
    if (--state->callDepth == 0) std::erase_if(state->slots, [](auto& slot) { return !slot->isActive(); });
  }

  /// Removes every listener.
  void clear() {
    for (auto& slot : state_->slots) *slot->isConnected = false;
  }
  bool empty() const {
    for (auto& slot : state_->slots)
      if (slot->isActive()) return false;
    return true;
  }

 private:
  struct Slot {
    std::shared_ptr<bool> isConnected;
    std::shared_ptr<bool> isOwnerAlive;
    Listener listener;
    bool isActive() const { return *isConnected && *isOwnerAlive; }
  };
  struct State {
    std::vector<std::shared_ptr<Slot>> slots;
    int callDepth = 0;  // calls in progress, one inside the other; slots are only removed at 0
  };
  std::shared_ptr<State> state_ = std::make_shared<State>();
};
