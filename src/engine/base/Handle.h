#pragma once
#include <memory>

/// Stops a callback: a listener, a hook, a routine or a request. Destroying the handle doesn't stop the
/// callback; destroying the callback's owner does.
class Handle {
 public:
  Handle() = default;
  explicit Handle(std::weak_ptr<bool> on) : on_(std::move(on)) {}
  void stop() {
    if (auto on = on_.lock()) *on = false;
    on_.reset();
  }
  bool running() const {
    auto on = on_.lock();
    return on && *on;
  }

 private:
  std::weak_ptr<bool> on_;
};
