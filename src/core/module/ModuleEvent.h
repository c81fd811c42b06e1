#pragma once
#include <map>
#include <string>
#include <string_view>

#include "core/base/Notice.h"
#include "core/module/Arg.h"

/// A named event of a module, with one argument of any kind:
///   module->Event("onUpdateData").AddListener(*this, [this](const Arg& arg) { Show(arg.As<int>()); });
using ModuleEvent = Notice<const Arg&>;

class EventTable {
 public:
  /// Made when missing. The event stays usable after `Clear`, but is then no longer the table's.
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
