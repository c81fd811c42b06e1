#pragma once
#include <string>
#include <vector>

#include "analytics/AnalyticsSdk.h"
#include "engine/base/Ref.h"

/// Stores events in a list instead of sending them, for development and tests. The list also contains the
/// events of `Flurry`.
class LocalAnalytics : public AnalyticsSdk, public Alive {
 public:
  LocalAnalytics();
  /// Returns the instance in use, or null.
  static LocalAnalytics* Instance();
  void check(std::function<void(bool usable)> done) override { done(true); }
  void logEvent(const std::string& name, const EventMembers& members) override;

  /// Such as "immersive_ad_click ad_name=menu_card". Events of `Flurry` are "CODE VALUE".
  std::vector<std::string> events;
};
