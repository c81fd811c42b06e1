#pragma once
#include <memory>

/// Stops a callback: a listener, a hook, a routine or a request. Destroying the handle doesn't stop the
/// callback; destroying the callback's owner does.
class Handle {
 public:
  Handle() = default;
  explicit Handle(std::weak_ptr<bool> isRunning) : isRunning_(std::move(isRunning)) {}
  void stop() {
    if (auto isRunning = isRunning_.lock()) *isRunning = false;
    isRunning_.reset();
  }
  bool running() const {
    auto isRunning = isRunning_.lock();
    return isRunning && *isRunning;
  }

 private:
  std::weak_ptr<bool> isRunning_;
};
