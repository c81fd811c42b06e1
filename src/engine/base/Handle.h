#pragma once
#include <memory>

/// Ends something that calls back: a listener, a hook, a routine, a request. Letting it go ends nothing; the
/// owner's end does.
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
