/*
 * Turns the inventory's ad events into named analytics events and sends them to two optional
 * receivers: the device's SDK, once its check has reported it usable, and the collector, if one is
 * set. `Create` subscribes `Track` to the inventory on the same node. Both receivers get the same
 * data, but test data is marked by a member for the SDK and by a flag on the collector.
 * `LogAdShowSize` bypasses `Track` and reaches only the collector.
 */
#include "ads/ImmersiveAdAnalytics.h"

#include "engine/draw/Renderer.h"

namespace {
// The names of the events, in the order of `AdEvent`
constexpr const char* kNames[] = {"immersive_ad_load_request", "immersive_ad_load_success",
                                  "immersive_ad_load_fail",    "immersive_ad_impression",
                                  "immersive_ad_click",        "immersive_ad_paid"};

/// Returns all data about an ad that may leave the device. The SDK's error message is not included, because
/// it could contain anything.
EventMembers Members(AdEvent event, const ImmersiveAdLoadEventInfo& load) {
  // Impressions, clicks and payments. The events before `Impression` are about loading.
  if (event >= AdEvent::Impression)
    return {{"ad_unit_id", load.adUnitId},
            {"ad_name", load.adName},
            {"aspect", load.loadedAspect.empty() ? "unknown" : load.loadedAspect}};
  // Only the first requested ratio is reported as `aspect`: "6:5,1:1" gives "6:5". Without a
  // comma, `find` returns `npos` and `substr` keeps the whole text.
  return {{"ad_unit_id", load.adUnitId},
          {"ad_name", load.adName},
          {"aspect", load.requestedAspects.substr(0, load.requestedAspects.find(','))},
          {"aspect_mode", std::string(NameOf(load.aspectLoadMode))},
          {"attempt", load.AttemptText()},
          {"error_code", int64_t(load.errorCode)},
          {"error_type", load.ErrorCodeLabel()},
          {"loaded_aspect", load.loadedAspect}};
}
}  // namespace

void ImmersiveAdAnalytics::Create() {
  node().get<ImmersiveAdInventory>()->onEvent.AddListener(*this, &ImmersiveAdAnalytics::Track);
}

void ImmersiveAdAnalytics::UseSdk(std::unique_ptr<AnalyticsSdk> sdk) {
  sdk_ = std::move(sdk);
  // The answer may come after this component is gone, so the callback tests a `Ref` instead of
  // using `this`. Events tracked before a positive answer are not kept for the SDK.
  sdk_->check([self = Ref<ImmersiveAdAnalytics>(this)](bool isUsable) {
    if (self) self->isSdkReady_ = isUsable;
  });
}

void ImmersiveAdAnalytics::Track(AdEvent event, const ImmersiveAdLoadEventInfo& load,
                                 const PaidValue* value) {
  // The event's number is the index, so a new value in `AdEvent` needs its name at the same
  // position in `kNames`.
  const char* name = kNames[size_t(event)];
  EventMembers members = Members(event, load), paid;
  if (value) paid = {{"currency", value->currency}, {"value_micros", value->micros}};
  if (sdk_ && isSdkReady_) {
    // The SDK gets a copy, so that `is_test` doesn't end up in the members for the collector.
    EventMembers all = members;
    all.emplace_back("is_test", int64_t(IsTestData));
    all.insert(all.end(), paid.begin(), paid.end());
    sdk_->logEvent(name, all);
  }
  if (!collector) return;
  members.insert(members.end(), paid.begin(), paid.end());
  collector->IsTestData = IsTestData;
  collector->CollectEvent(name, members);
}

void ImmersiveAdAnalytics::LogAdShowSize(const std::string& adName, float scale, bool ok) {
  // The insertion is also the test: `second` is false for a name that was reported before. The
  // collector is checked first, so that a call without one doesn't use up the name's only report.
  if (!collector || !loggedPlaces_.insert(adName).second) return;
  const Vec2 screen = surfaceSize();
  collector->IsTestData = IsTestData;
  collector->CollectEvent("immersive_ad_show_size", {{"ad_name", adName},
                                                     {"screen_width", int64_t(screen.x)},
                                                     {"screen_height", int64_t(screen.y)},
                                                     {"scale", double(scale)},
                                                     {"ok", int64_t(ok)}});
}
