#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

/// The value of an event's member.
using EventValue = std::variant<std::string, int64_t, double>;
/// An event's members in order: names and values.
using EventMembers = std::vector<std::pair<std::string, EventValue>>;

/// The interface to a device's analytics SDK.
class AnalyticsSdk {
 public:
  virtual ~AnalyticsSdk() = default;
  /// Calls `done` when it is known whether the SDK can be used.
  virtual void check(std::function<void(bool usable)> done) = 0;
  virtual void logEvent(const std::string& name, const EventMembers& members) = 0;
};
