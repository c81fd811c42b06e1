/*
 * Turns each event into one line of text and appends it to a single list, whether it comes through
 * `logEvent` or from `Flurry`.
 */
#include "analytics/LocalAnalytics.h"

#include <fmt/format.h>

#include "analytics/Flurry.h"

namespace {
Ref<LocalAnalytics>& CurrentInstance() {
  // The `Ref` is never deleted, so it stays usable while other static objects are destroyed at
  // exit.
  static Ref<LocalAnalytics>& instance = *new Ref<LocalAnalytics>;
  return instance;
}
}  // namespace

LocalAnalytics* LocalAnalytics::Instance() { return CurrentInstance().get(); }

LocalAnalytics::LocalAnalytics() {
  CurrentInstance() = this;
  Flurry::onEvent.AddListener(
      *this, [this](int code, int value) { events.push_back(fmt::format("{} {}", code, value)); });
}

void LocalAnalytics::logEvent(const std::string& name, const EventMembers& members) {
  std::string line = name;
  for (const auto& member : members)
    line += std::visit([&](const auto& value) { return fmt::format(" {}={}", member.first, value); },
                       member.second);
  events.push_back(line);
}
