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

Result Fail(Script::Call& call, std::string why) {
  call.error = std::move(why);
  return Result::Failed;
}

/// Prints the state of each advert: loaded, loading, shown.
Result List() {
  ImmersiveAdInventory& stock = *ImmersiveAdInventory::Instance();
  for (const ImmersiveAdConfig& ad : AdPlaces()) {
    std::string state = stock.IsReady(ad.adName) ? "ready" : stock.IsLoading(ad.adName) ? "loading" : "none";
    for (const ImmersiveAdAnchor* place : scenes().all<ImmersiveAdAnchor>())
      if (place->adName == ad.adName && place->IsShowing()) state += ", shown";
    std::printf("%s: %s\n", ad.adName.c_str(), state.c_str());
  }
  return Result::Done;
}

Result Next(Script::Call& call) {
  constexpr std::pair<std::string_view, HouseAds::Answer> kAnswers[] = {{"none", HouseAds::Answer::None},
                                                                        {"late", HouseAds::Answer::Late},
                                                                        {"never", HouseAds::Answer::Never},
                                                                        {"error", HouseAds::Answer::Error},
                                                                        {"plain", HouseAds::Answer::Plain}};
  for (const auto& [name, answer] : kAnswers)
    if (!call.words.empty() && call.words[0] == name) {
      HouseAds::Instance()->Next(answer, call.words.size() > 1 ? std::atoi(call.words[1].c_str()) : 0);
      return Result::Done;
    }
  return Fail(call, "adverts next none|late|never|plain|error CODE");
}

/// Presses an advert for 0.1 seconds.
Result Click(Script::Call& call) {
  static Vec2 at{0};
  if (call.isFirstStep) {
    const auto places = scenes().all<ImmersiveAdAnchor>();
    const auto shown = std::find_if(places.begin(), places.end(), [&](auto* place) {
      return place->adName == call.argumentText && place->IsShowing();
    });
    if (shown == places.end()) return Fail(call, "no advert shows at " + call.argumentText);
    at = HouseAds::PixelOf(*(*shown)->Picture());
    touch().fingerDown(at);
    return Result::Running;
  }
  if (call.elapsed < 0.1) return Result::Running;
  touch().fingerUp(at);
  return Result::Done;
}

/// Prints the events that the device's analytics SDK has received, including those of `Flurry`. With an
/// argument, fails unless that event is among them.
Result Events(Script::Call& call) {
  const LocalAnalytics* heard = LocalAnalytics::Instance();
  if (!heard) return Fail(call, "nobody listens");
  if (!call.argumentText.empty()) {
    const bool was =
        std::find(heard->events.begin(), heard->events.end(), call.argumentText) != heard->events.end();
    return was ? Result::Done : Fail(call, "there was no " + call.argumentText);
  }
  for (const std::string& event : heard->events) std::printf("%s\n", event.c_str());
  return Result::Done;
}

void AddCommands() {
  Script::add("events", Events);
  Script::add("adverts", [](Script::Call&) { return List(); });
  Script::add("adverts next", Next);
  Script::add("adverts click", Click);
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
  if (!debug && std::find(options.begin(), options.end(), "--ads=house") == options.end()) return;
  Node& node = Node::create("Adverts");
  node.survivesSceneChange = true;
  auto& ads = node.add<QuilletAds>();
  auto& stock = node.add<ImmersiveAdInventory>();
  ads.SetAdsEnabled(!GameData::Instance().IsAdFree());
  stock.Configure(AdPlaces());
  auto& analytics = node.add<ImmersiveAdAnalytics>();
  analytics.IsTestData = Platform::AdTestMode;
  if (Platform::UploadToCustom())
    analytics.collector = std::make_unique<AppAnalyticsCollector>(Platform::GetAdEventsAddr());
  if (Platform::UploadToFirebase()) analytics.UseSdk(std::make_unique<LocalAnalytics>());
  node.add<IIGAdCtr>().debug = debug;
  ads.OnCreate(std::make_unique<HouseAds>());
  AddCommands();
}
