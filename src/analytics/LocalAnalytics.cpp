#include "analytics/LocalAnalytics.h"

#include <fmt/format.h>

#include "analytics/Flurry.h"

namespace {
Ref<LocalAnalytics>& InUse() {
  static Ref<LocalAnalytics>& local = *new Ref<LocalAnalytics>;
  return local;
}
}  // namespace

LocalAnalytics* LocalAnalytics::Instance() { return InUse().get(); }

LocalAnalytics::LocalAnalytics() {
  InUse() = this;
  Flurry::onEvent.AddListener(
      *this, [this](int code, int value) { events.push_back(fmt::format("{} {}", code, value)); });
}

void LocalAnalytics::logEvent(const std::string& name, const EventMembers& members) {
  std::string line = name;
  for (const auto& [member, value] : members)
    line += std::visit([&](const auto& plain) { return fmt::format(" {}={}", member, plain); }, value);
  events.push_back(line);
}
