#pragma once
#include <memory>
#include <set>

#include "ads/library/ImmersiveAdInventory.h"
#include "analytics/AnalyticsSdk.h"
#include "analytics/AppAnalyticsCollector.h"

/// Tells how adverts do, and nothing about persons: to the collector service and to the device's analytics
/// SDK. Either may be missing; then nothing goes there.
class ImmersiveAdAnalytics : public Component {
 public:
  std::unique_ptr<AppAnalyticsCollector> collector;
  bool IsTestData = false;

  void Create() override;
  void UseSdk(std::unique_ptr<AnalyticsSdk> sdk);
  /// How large a place turned out on this screen; once for each place and run.
  void LogAdShowSize(const std::string& adName, float scale, bool ok);

 private:
  void Track(AdEvent event, const ImmersiveAdLoadEventInfo& load, const PaidValue* value);

  std::unique_ptr<AnalyticsSdk> sdk_;
  bool sdkReady_ = false;
  std::set<std::string> loggedAdSize_;
};
