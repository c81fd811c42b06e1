#pragma once
#include <map>
#include <string>
#include <string_view>

#include "core/base/Notice.h"
#include "core/module/Arg.h"

/// A named event of a module, with one argument of any kind:
///   module->Event("onUpdateData").AddListener(*this, [this](const Arg& arg) { Show(arg.As<int>()); });
/// Copies share their listeners.
class ModuleEvent {
 public:
  Handle AddListener(const Alive& owner, std::function<void(const Arg&)> listener) {
    return listeners_->AddListener(owner, std::move(listener));
  }
  template <class T>
  Handle AddListener(T& owner, void (T::*operation)(const Arg&)) {
    return listeners_->AddListener(owner, operation);
  }
  template <class T>
  void RemoveListener(T& owner, void (T::*operation)(const Arg&)) {
    listeners_->RemoveListener(owner, operation);
  }
  void RemoveAllListeners() { listeners_->RemoveAllListeners(); }
  void Invoke(const Arg& arg = {}) const { listeners_->Invoke(arg); }

 private:
  std::shared_ptr<Notice<const Arg&>> listeners_ = std::make_shared<Notice<const Arg&>>();
};

/// The events of one module, by name.
class EventTable {
 public:
  /// Returns the event, which is created if necessary. After `Clear` the event stays usable, but no longer
  /// belongs to this table.
  ModuleEvent GetEvent(std::string_view type) {
    const auto at = events_.find(type);
    return at != events_.end() ? at->second : events_[std::string(type)];
  }
  /// Drops all listeners of all events, then the events.
  void Clear() {
    for (auto& [name, event] : events_) event.RemoveAllListeners();
    events_.clear();
  }

 private:
  std::map<std::string, ModuleEvent, std::less<>> events_;
};
