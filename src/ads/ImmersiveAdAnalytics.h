#pragma once
#include <memory>
#include <set>

#include "ads/library/ImmersiveAdInventory.h"
#include "analytics/AnalyticsSdk.h"
#include "analytics/AppAnalyticsCollector.h"

/// Reports loads, impressions, clicks and revenue of ads to the collector service and to the device's
/// analytics SDK, if they are available. The events don't identify the player.
class ImmersiveAdAnalytics : public Component {
 public:
  std::unique_ptr<AppAnalyticsCollector> collector;
  bool IsTestData = false;  ///< true: the next events are marked as test data

  void Create() override;
  void UseSdk(std::unique_ptr<AnalyticsSdk> sdk);
  /// Reports the size of a place on this screen to the collector service, only once for each `adName` while
  /// the game runs. `scale`: relative to `DisplayAd::kWidth`. `ok`: the place is large enough for an ad.
  void LogAdShowSize(const std::string& adName, float scale, bool ok);

 private:
  void Track(AdEvent event, const ImmersiveAdLoadEventInfo& load, const PaidValue* value);

  std::unique_ptr<AnalyticsSdk> sdk_;
  bool isSdkReady_ = false;
  std::set<std::string> loggedPlaces_;
};
