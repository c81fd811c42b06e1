/*
 * Keeps one ad for each name in stock and replaces it when it is taken, expires or fails. `Load`
 * stores a new ad in `loading` and asks the SDK for it. The SDK's answer returns through
 * `FindLoading` to `OnLoaded`, which moves the ad to `ready`, or to `OnFailed`, which sets a
 * `retryTime` that `Update` waits for. `Load` does nothing until `CanLoad` is true, so `LoadAll`
 * runs again when the SDK becomes ready or ads are enabled.
 */
#include "ads/library/ImmersiveAdInventory.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"

namespace {
constexpr std::string_view kTag = "ImmersiveAdInventory";
// In the order of `AdEvent`, because `ReportEvent` uses the event's value as the index.
constexpr std::string_view kEventNames[] = {"load requested", "load succeeded", "load failed",
                                            "impression",     "clicked",        "paid"};
}  // namespace

// The names must stay in the order of the enum, whose value is the index.
std::string_view NameOf(ImmersiveAspectLoadMode mode) {
  constexpr std::string_view kNames[] = {"None", "ScreenPriority", "ListOrder", "DebugCycle"};
  return kNames[size_t(mode)];
}

std::string ImmersiveAdLoadEventInfo::AttemptText() const {
  return aspectAttemptIndex < 0 ? "batch" : fmt::format("{}/{}", aspectAttemptIndex + 1, aspectTotal);
}

// A code of -1, the initial value, gives "unknown", 3 gives "no_fill", and 7, which has no label,
// gives "code_7".
std::string ImmersiveAdLoadEventInfo::ErrorCodeLabel() const {
  constexpr const char* kLabels[] = {"internal", "invalid_request", "network", "no_fill"};
  if (errorCode < 0) return "unknown";
  return size_t(errorCode) < std::size(kLabels) ? kLabels[errorCode] : fmt::format("code_{}", errorCode);
}

// ---- the stock

ImmersiveAdInventory* ImmersiveAdInventory::Instance() { return scenes().first<ImmersiveAdInventory>(); }

void ImmersiveAdInventory::Create() {
  ads_ = node().get<QuilletAds>();
  hiddenParent_ = &Node::create("readyAds", &node());
  hiddenParent_->setActive(false);
  ads_->onReady.AddListener(*this, &ImmersiveAdInventory::LoadAll);
  ads_->onAdsEnabledChanged.AddListener(*this, &ImmersiveAdInventory::OnAdsEnabledChanged);
}

void ImmersiveAdInventory::Configure(std::vector<ImmersiveAdConfig> ads) {
  for (ImmersiveAdConfig& config : ads) {
    // The name is copied first, because the next line moves the config away. A name that is
    // already in stock gets the new config but keeps its ad, and names that aren't in `ads` stay
    // in stock.
    const std::string name = config.adName;
    stock_[name].config = std::move(config);
  }
  LoadAll();
}

ImmersiveAdInventory::Stock* ImmersiveAdInventory::Find(std::string_view adName) {
  const auto found = stock_.find(adName);
  return found == stock_.end() ? nullptr : &found->second;
}

// The check of `ads_` allows `Configure` to be called before `Create`.
bool ImmersiveAdInventory::CanLoad() const { return ads_ && ads_->IsReady() && ads_->AdsEnabled(); }

void ImmersiveAdInventory::OnAdsEnabledChanged(bool enabled) {
  if (enabled) return LoadAll();
  for (auto& [name, stock] : stock_) {
    // This destroys an ad that is still loading, so a late answer of the SDK finds no ad and is
    // ignored. Ads that were taken are not affected.
    stock.ready = stock.loading = nullptr;
    stock.retryTime = -1;
  }
}

// This also starts a stock that waits for a retry at once, since `Load` clears its `retryTime`.
void ImmersiveAdInventory::LoadAll() {
  for (auto& [name, stock] : stock_)
    if (!stock.ready) Load(stock);
}

void ImmersiveAdInventory::Update(float) {
  constexpr double kSdkTimeout = 60;  // seconds; a load that takes longer has failed
  if (!CanLoad()) return;
  for (auto& [name, stock] : stock_) {
    DropExpired(stock);
    // A timeout is handled like a failure reported by the SDK, including the event and the retry.
    // If the SDK answers later, the ad is gone and the answer has no effect.
    if (stock.loading && clockNow().real - stock.requestTime >= kSdkTimeout)
      OnFailed(stock, kAdNetworkError, "no answer");
    if (stock.retryTime >= 0 && clockNow().real >= stock.retryTime) Load(stock);
  }
}

// `IsReady` calls this too, so `Take` can't return an expired ad between two updates. With a limit
// of 3600, an ad that was ready at 100 is dropped from 3700 on.
void ImmersiveAdInventory::DropExpired(Stock& stock) {
  if (!stock.ready || readyUnusedExpireSeconds <= 0) return;
  if (clockNow().real - stock.ready->readyTime_ < readyUnusedExpireSeconds) return;
  stock.ready = nullptr;
  Load(stock);
}

bool ImmersiveAdInventory::IsReady(std::string_view adName) {
  Stock* stock = Find(adName);
  if (stock) DropExpired(*stock);
  return stock && stock->ready;
}
bool ImmersiveAdInventory::IsLoading(std::string_view adName) const {
  const auto found = stock_.find(adName);
  return found != stock_.end() && found->second.loading;
}
float ImmersiveAdInventory::ReadyAspectRatio(std::string_view adName) {
  return IsReady(adName) ? Find(adName)->ready->Display().aspectRatio() : 0;
}

std::shared_ptr<ImmersiveAd> ImmersiveAdInventory::Take(std::string_view adName) {
  if (!IsReady(adName)) return nullptr;
  Stock& stock = *Find(adName);
  // The place is emptied before `Load`, so that the next ad can fill it.
  auto ad = std::exchange(stock.ready, nullptr);
  // `DebugCycle` keeps the index that `OnLoaded` has advanced, so the next ad has the next ratio.
  if (stock.config.aspectLoadMode != ImmersiveAspectLoadMode::DebugCycle) stock.nextAspect = 0;
  Load(stock);
  return ad;
}

void ImmersiveAdInventory::Refresh(std::string_view adName) {
  Stock* stock = Find(adName);
  if (!stock) return logLine(LogLevel::Warning, kTag, "there is no ad with the name " + std::string(adName));
  // `Load` returns at once while `loading` is set, so it must be cleared first.
  stock->ready = stock->loading = nullptr;
  stock->failures = 0;
  stock->nextAspect = 0;
  Load(*stock);
}

bool ImmersiveAdInventory::ShouldReplaceShowingAd(bool wasClicked, double shownAt, bool isNextShow) const {
  using Mode = ImmersiveReplaceAfterClickMode;
  if (wasClicked && (replaceAfterClick == Mode::ImmediateWhileShowing ||
                     (replaceAfterClick == Mode::OnNextShow && isNextShow)))
    return true;
  // A negative `shownAt` turns the time limit off. With a limit of 300, an ad shown at 1000 is due
  // from 1300 on.
  return shownAt >= 0 && replaceAfterShowWithoutClickSeconds > 0 &&
         clockNow().real - shownAt >= replaceAfterShowWithoutClickSeconds;
}

// ---- loading

std::vector<ImmersiveAdAspectRatioPreset> ImmersiveAdInventory::Stock::AspectOrder() const {
  using Ratios = ImmersiveAdAspectRatios;
  return config.aspectLoadMode == ImmersiveAspectLoadMode::ScreenPriority
             ? Ratios::OrderByScreenProximity(config.aspectRatios, Ratios::CurrentScreenAspect())
             : Ratios::DedupPresets(config.aspectRatios);
}

void ImmersiveAdInventory::Load(Stock& stock) {
  if (stock.loading || !CanLoad()) return;
  // Cleared before the unit id is checked, so that a stock without an id isn't tried and logged
  // again on each update.
  stock.retryTime = -1;
  const ImmersiveAdConfig& config = stock.config;
  if (config.adUnitId.empty()) return logLine(LogLevel::Error, kTag, config.adName + " has no unit id");

  AdRequest request{.unitId = config.adUnitId,
                    .inScene = config.adType == ImmersiveAdType::SCENE_3D,
                    .ratios = {},
                    .optimizeAspectRatio = config.optimizeAspectRatio};
  auto order = stock.AspectOrder();
  const auto ad = std::make_shared<ImmersiveAd>();
  ad->load_ = {config.adName, config.adUnitId, config.aspectLoadMode};
  ad->load_.aspectTotal = int(order.size());
  if (stock.LoadsOneByOne()) {
    // `Configure` may have made the list shorter since the index was set.
    if (stock.nextAspect >= order.size()) stock.nextAspect = 0;
    ad->load_.aspectAttemptIndex = int(stock.nextAspect);
    // `aspectTotal` already has the size of the whole list, so the second of three ratios is
    // logged as "2/3".
    order = {order[stock.nextAspect]};
  }
  for (const auto preset : order) {
    request.ratios.push_back(ImmersiveAdAspectRatios::GetSize(preset));
    ad->load_.requestedAspects += (request.ratios.size() > 1 ? "," : "") + request.ratios.back().Label();
  }

  // Must be set before the SDK is called: `FindLoading` accepts an answer only while the ad
  // exists.
  stock.loading = ad;
  stock.requestTime = clockNow().real;
  // These callbacks must not own the ad: its reports end when it is destroyed.
  const std::weak_ptr loading = ad;
  // These events can come long after the ad was taken, so they depend on the ad and not on its
  // stock. An ad that was taken can outlive the inventory, hence the check of `self`.
  const auto reportEvent = [self = Ref<ImmersiveAdInventory>(this), loading](AdEvent event,
                                                                             const PaidValue* value) {
    const auto ad = loading.lock();
    if (self && ad) self->ReportEvent(event, *ad, value);
  };
  AdReports reports;
  reports.loaded = [this, loading](std::unique_ptr<DisplayAd> display) {
    if (Stock* stock = FindLoading(loading)) OnLoaded(*stock, std::move(display));
  };
  reports.failed = [this, loading](int errorCode, const std::string& message) {
    if (Stock* stock = FindLoading(loading)) OnFailed(*stock, errorCode, message);
  };
  reports.impression = [reportEvent] { reportEvent(AdEvent::Impression, nullptr); };
  reports.clicked = [reportEvent] { reportEvent(AdEvent::Clicked, nullptr); };
  reports.paid = [reportEvent](const PaidValue& value) { reportEvent(AdEvent::Paid, &value); };
  ReportEvent(AdEvent::LoadRequested, *ad);
  ads_->Sdk().load(request, std::move(reports));
}

/// Returns the stock of an ad that is loading, or null if the load is obsolete. `this` may be destroyed
/// already, but not if the ad still exists: while it is loading, only the inventory owns it.
ImmersiveAdInventory::Stock* ImmersiveAdInventory::FindLoading(const std::weak_ptr<ImmersiveAd>& ad) {
  const auto held = ad.lock();
  // An ad with a display has already had its answer, so a second one is ignored.
  return held && !held->display_ ? Find(held->AdName()) : nullptr;
}

void ImmersiveAdInventory::OnLoaded(Stock& stock, std::unique_ptr<DisplayAd> display) {
  const auto ad = std::exchange(stock.loading, nullptr);
  stock.failures = 0;
  const bool isCycling = stock.config.aspectLoadMode == ImmersiveAspectLoadMode::DebugCycle;
  // The divisor can't be 0: in this mode the order comes from `DedupPresets`, which returns 1:1
  // for an empty list. With three ratios the index runs 0, 1, 2, 0.
  stock.nextAspect = isCycling ? (stock.nextAspect + 1) % stock.AspectOrder().size() : 0;
  if (!display) return RetryLater(stock);  // the SDK had no ad, but reported no error
  display->node().setParent(hiddenParent_.get());
  ad->display_ = std::move(display);
  ad->readyTime_ = clockNow().real;
  stock.ready = ad;
  // Reported after `ready` is set, so that listeners already find the ad in stock.
  ReportEvent(AdEvent::LoadSucceeded, *ad);
}

// `stock.loading` must not be null. The local pointer keeps the ad alive for the report, and
// destroys it on return.
void ImmersiveAdInventory::OnFailed(Stock& stock, int errorCode, const std::string& message) {
  const auto ad = std::exchange(stock.loading, nullptr);
  ad->load_.errorCode = errorCode;
  ad->load_.errorMessage = message;
  ReportEvent(AdEvent::LoadFailed, *ad);
  RetryLater(stock);
}

void ImmersiveAdInventory::RetryLater(Stock& stock) {
  constexpr float kMinDelay = 0.1f;  // seconds
  // With three ratios, the first two failures lead to the next ratio after the short pause. The
  // third ends the round, and only then does the longer delay below apply.
  if (stock.LoadsOneByOne() && ++stock.nextAspect < stock.AspectOrder().size()) {
    stock.retryTime = clockNow().real + std::max(stock.config.aspectLoadFailNextSeconds, kMinDelay);
    return;
  }
  stock.nextAspect = 0;
  const float firstDelay = std::max(loadRetryInitialSeconds, kMinDelay),
              maxDelay = std::max(loadRetryMaxSeconds, firstDelay);
  // With the default settings the delays are 5, 10, 20, 40 and then 60 s. After very many failures
  // the result is infinite, and the minimum below still limits it.
  const float delay = std::ldexp(firstDelay, stock.failures++);  // doubles with each failure
  stock.retryTime = clockNow().real + std::min(delay, maxDelay);
}

void ImmersiveAdInventory::ReportEvent(AdEvent event, ImmersiveAd& ad, const PaidValue* value) {
  ImmersiveAdLoadEventInfo& load = ad.load_;
  if (event == AdEvent::Clicked) ad.isClicked_ = true;
  // Filled in once, at the first event after the display has arrived. Earlier events, and a failed
  // load, are logged with the requested ratios instead.
  if (ad.display_ && load.loadedAspectRatio <= 0) {
    load.loadedAspectRatio = ad.display_->aspectRatio();
    load.loadedAspect =
        ImmersiveAdAspectRatios::LabelFromAspectRatio(load.loadedAspectRatio, load.requestedAspects);
  }
  logLine(
      LogLevel::Info, kTag,
      fmt::format("{}: {} {}, {} {}", load.adName, kEventNames[size_t(event)],
                  load.loadedAspect.empty() ? load.requestedAspects : load.loadedAspect, load.AttemptText(),
                  event == AdEvent::LoadFailed ? load.ErrorCodeLabel() + " " + load.errorMessage : ""));
  onEvent.Invoke(event, load, value);
}
