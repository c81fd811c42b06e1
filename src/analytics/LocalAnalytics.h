#pragma once
#include <string>
#include <vector>

#include "analytics/AnalyticsSdk.h"
#include "engine/base/Ref.h"

/// Keeps its events in a list instead of sending them: for development and tests. It also hears what the game
/// counts for itself.
class LocalAnalytics : public AnalyticsSdk, public Alive {
 public:
  LocalAnalytics();
  /// The one in use; null without.
  static LocalAnalytics* Instance();
  void check(std::function<void(bool usable)> done) override { done(true); }
  void logEvent(const std::string& name, const EventMembers& members) override;

  std::vector<std::string> events;  ///< "immersive_ad_click ad_name=menu_card ..."
};
