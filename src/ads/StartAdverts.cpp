/*
 * Sets up the ad system if a start option asks for it, and adds script commands to inspect and
 * drive it. `StartAdverts` builds one node with the ads, the inventory, the analytics and the
 * controller, and hands over the SDK after they are set up. The commands work on that inventory
 * and on the places found in the scenes. A script can thus choose the result of the next load,
 * press a visible ad, and then check which events were received.
 */
#include "ads/StartAdverts.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>

#include "ads/AdDebugOverlay.h"
#include "ads/AdPlaces.h"
#include "ads/FakeLoadingAdCtr.h"
#include "ads/HouseAds.h"
#include "ads/IIGAdCtr.h"
#include "ads/ImmersiveAdAnalytics.h"
#include "ads/ImmersiveInterstitialPanel.h"
#include "analytics/LocalAnalytics.h"
#include "data/GameData.h"
#include "engine/input/Touch.h"
#include "engine/play/Script.h"
#include "engine/scene/Scenes.h"
#include "platform/Platform.h"

namespace {
using Result = Script::Result;

// Stores the reason for the script and returns `Failed`, so that a command can give up in one
// statement.
Result Fail(Script::Call& call, std::string reason) {
  call.error = std::move(reason);
  return Result::Failed;
}

/// Prints for each ad place whether the next ad is ready or loading, and whether an ad is shown.
Result PrintAds() {
  // Relies on the inventory that `StartAdverts` adds before it registers the commands.
  ImmersiveAdInventory& inventory = *ImmersiveAdInventory::Instance();
  for (const ImmersiveAdConfig& ad : AdPlaces()) {
    std::string state = inventory.IsReady(ad.adName)     ? "ready"
                        : inventory.IsLoading(ad.adName) ? "loading"
                                                         : "none";
    // Several places can share a name, and each visible one adds its own mark: two of them give
    // "ready, shown, shown".
    for (const ImmersiveAdAnchor* place : scenes().all<ImmersiveAdAnchor>())
      if (place->adName == ad.adName && place->IsShowing()) state += ", shown";
    std::printf("%s: %s\n", ad.adName.c_str(), state.c_str());
  }
  return Result::Done;
}

Result SetNextLoad(Script::Call& call) {
  // "plain" loads an image that isn't marked as an ad.
  constexpr std::pair<std::string_view, HouseAds::LoadResult> kAnswers[] = {
      {"none", HouseAds::LoadResult::None},
      {"late", HouseAds::LoadResult::Late},
      {"never", HouseAds::LoadResult::Never},
      {"error", HouseAds::LoadResult::Error},
      {"plain", HouseAds::LoadResult::Unlabelled}};
  for (const auto& [name, answer] : kAnswers)
    if (!call.arguments.empty() && call.arguments[0] == name) {
      // The second argument is the error code: "adverts next error 3" passes 3. A missing code
      // gives 0, and so does text that isn't a number, because of `atoi`.
      HouseAds::Instance()->SetNextLoad(answer,
                                        call.arguments.size() > 1 ? std::atoi(call.arguments[1].c_str()) : 0);
      return Result::Done;
    }
  return Fail(call, "adverts next none|late|never|plain|error CODE");
}

/// Presses an ad for 0.1 seconds.
Result ClickAd(Script::Call& call) {
  // Static, because the press and the release happen in different calls of this command. The
  // finger must go up at the pixel where it went down, even if the ad has moved or disappeared in
  // the meantime.
  static Vec2 point{0};
  if (call.isFirstStep) {
    const auto places = scenes().all<ImmersiveAdAnchor>();
    const auto shown = std::find_if(places.begin(), places.end(), [&](auto* place) {
      return place->adName == call.argumentText && place->IsShowing();
    });
    // Fails before the finger goes down, so no press is left without its release.
    if (shown == places.end()) return Fail(call, "no ad is visible at " + call.argumentText);
    point = HouseAds::PixelOf(*(*shown)->Display());
    touch().fingerDown(point);
    return Result::Running;
  }
  if (call.elapsed < 0.1) return Result::Running;
  touch().fingerUp(point);
  return Result::Done;
}

/// Prints the events that the device's analytics SDK has received, including those of `Flurry`. With an
/// argument, fails unless that event is among them.
Result PrintEvents(Script::Call& call) {
  const LocalAnalytics* analytics = LocalAnalytics::Instance();
  if (!analytics) return Fail(call, "no analytics: start with --ads=house");
  if (!call.argumentText.empty()) {
    // The argument must equal a recorded event exactly; a part of its text is not enough. In this
    // case nothing is printed, and the result alone tells the script the answer.
    const bool wasReceived = std::find(analytics->events.begin(), analytics->events.end(),
                                       call.argumentText) != analytics->events.end();
    return wasReceived ? Result::Done : Fail(call, "the event wasn't sent: " + call.argumentText);
  }
  for (const std::string& event : analytics->events) std::printf("%s\n", event.c_str());
  return Result::Done;
}

void AddCommands() {
  Script::add("events", PrintEvents);
  Script::add("adverts", [](Script::Call&) { return PrintAds(); });
  Script::add("adverts next", SetNextLoad);
  Script::add("adverts click", ClickAd);
  Script::add("adverts loading", [](Script::Call&) {
    scenes().first<IIGAdCtr>()->ShowFakeLoadingAd();
    return Result::Done;
  });
}
}  // namespace

void addAdTypes() {
  TYPES(types(), ImmersiveInterstitialPanel, FakeLoadingAdCtr, ImmersiveInGameDisplayAdDebugOverlay)
}

void StartAdverts(const std::vector<std::string>& options) {
  const bool debug = std::find(options.begin(), options.end(), "--ads=debug") != options.end();
  // Either option is enough. If both are given, the debug display is on.
  if (!debug && std::find(options.begin(), options.end(), "--ads=house") == options.end()) return;
  Node& node = Node::create("Adverts");
  // Without this, a change of scene would also remove the inventory and the analytics' record of
  // the places whose size was already reported.
  node.survivesSceneChange = true;
  auto& ads = node.add<QuilletAds>();
  auto& inventory = node.add<ImmersiveAdInventory>();
  ads.SetAdsEnabled(!GameData::Instance().IsAdFree());
  inventory.Configure(AdPlaces());
  // Comes after the inventory, because `Create` of the analytics looks for it on this node.
  auto& analytics = node.add<ImmersiveAdAnalytics>();
  analytics.IsTestData = Platform::AdTestMode;
  if (Platform::UploadToCustom())
    analytics.collector = std::make_unique<AppAnalyticsCollector>(Platform::GetAdEventsAddr());
  // The `events` command reads what this object has recorded.
  if (Platform::UploadToFirebase()) analytics.UseSdk(std::make_unique<LocalAnalytics>());
  node.add<IIGAdCtr>().debug = debug;
  // The SDK is handed over only now, so that its first events find the places configured, the ads
  // switched on or off, and the analytics in place.
  ads.OnCreate(std::make_unique<HouseAds>());
  AddCommands();
}
