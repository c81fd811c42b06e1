#pragma once
#include <array>
#include <cstring>

#include "engine/base/Signal.h"

/// An event. It calls its listeners in the order in which they were added; a listener that was added twice is
/// called twice. A listener ends when its owner is destroyed. Listeners may add and remove listeners while
/// they are called. A copy starts without listeners.
///   ads_->onReady.AddListener(*this, &ImmersiveAdInventory::LoadAll);
///   timer.OnTime.AddListener(*this, [this] { Refresh(); });
template <class... A>
class Notice {
 public:
  Notice() = default;
  Notice(const Notice&) {}
  Notice& operator=(const Notice&) { return *this; }

  Handle AddListener(const Alive& owner, std::function<void(A...)> listener) {
    return signal_.connect(owner, std::move(listener));
  }
  template <class T>
  Handle AddListener(T& owner, void (T::*operation)(A...)) {
    std::erase_if(operationListeners_, [](auto& listener) { return !listener.handle.running(); });
    const Handle handle =
        signal_.connect(owner, [&owner, operation](A... args) { (owner.*operation)(args...); });
    operationListeners_.push_back({Identity(owner, operation), handle});
    return handle;
  }
  /// Removes this listener. If it was added several times, removes only the one that was added last.
  template <class T>
  void RemoveListener(T& owner, void (T::*operation)(A...)) {
    const auto wanted = Identity(owner, operation);
    for (size_t i = operationListeners_.size(); i-- > 0;) {
      OperationListener& listener = operationListeners_[i];
      if (listener.identity != wanted || !listener.handle.running()) continue;
      listener.handle.stop();
      operationListeners_.erase(operationListeners_.begin() + ptrdiff_t(i));
      return;
    }
  }
  void RemoveAllListeners() { signal_.clear(); }
  void Invoke(A... args) const { signal_(args...); }
  bool Empty() const { return signal_.empty(); }

 private:
  using Bytes = std::array<char, sizeof(void*) * 3>;
  /// A listener that `RemoveListener` can find: an operation of its owner.
  struct OperationListener {
    Bytes identity;
    Handle handle;
  };
  /// Returns the owner and its operation as bytes, because pointers to operations of different classes can't
  /// be compared.
  template <class T>
  static Bytes Identity(T& owner, void (T::*operation)(A...)) {
    static_assert(sizeof(operation) <= 2 * sizeof(void*));
    Bytes bytes{};
    const Alive* object = &owner;
    std::memcpy(bytes.data(), &object, sizeof object);
    std::memcpy(bytes.data() + sizeof object, &operation, sizeof operation);
    return bytes;
  }

  Signal<A...> signal_;
  std::vector<OperationListener> operationListeners_;
};
