#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

/// What a member of an event can be.
using EventValue = std::variant<std::string, int64_t, double>;
/// An event's members, in order.
using EventMembers = std::vector<std::pair<std::string, EventValue>>;

/// What a device's analytics SDK offers.
class AnalyticsSdk {
 public:
  virtual ~AnalyticsSdk() = default;
  virtual void check(std::function<void(bool usable)> done) = 0;
  virtual void logEvent(const std::string& name, const EventMembers& members) = 0;
};
