/*
 * Tests the ad library from pure ratio and layout arithmetic up to ads on a stage. The fixture
 * connects an inventory to HouseAds, records each requested load and counts clicks, while the
 * stage advances time in steps of 1/60 s. Tests choose the result of a coming load, then let time
 * pass and compare the recorded loads, the shown nodes or the clicks. Since a load takes a second,
 * waits of about two seconds mean that an ad is ready.
 */
#include <gtest/gtest.h>

#include "ads/FakeLoadingAdCtr.h"
#include "ads/HouseAds.h"
#include "ads/ImmersiveInterstitialPanel.h"
#include "ads/StartAdverts.h"
#include "ads/library/ImmersiveAdAnchor.h"
#include "ads/library/ImmersiveClickGuards.h"
#include "core/CoreTypes.h"
#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiTypes.h"
#include "platform/Platform.h"
#include "ui/UiCoreTypes.h"

namespace {
using Ratios = ImmersiveAdAspectRatios;
using enum ImmersiveAdAspectRatioPreset;

// A requested name wins if its ratio is close enough: 32:10 is 3.2 and still matches 3.21. Spaces
// are trimmed, and entries such as x:1 or 1:0 are skipped. If nothing requested fits, as with 6:5
// for 1.9, the ratio gets its own name. A ratio of 0 has no name.
TEST(AdRatios, TheLabelPrefersARequestedRatio) {
  const struct {
    float ratio;
    const char *requested, *name;
  } cases[] = {{3.2f, "", "16:5"},
               {3.2f, "32:10", "32:10"},
               {3.2f, "16:5,32:10", "16:5"},
               {3.21f, "32:10", "32:10"},
               {1.2f, " x:1 , 1:0 , 6:5 ", "6:5"},
               {1.9f, "6:5", "19:10"},
               {0, "6:5", ""}};
  for (const auto& [ratio, requested, name] : cases)
    EXPECT_EQ(Ratios::LabelFromAspectRatio(ratio, requested), name) << ratio << " of " << requested;
}

TEST(AdRatios, TheRatioClosestToTheScreenComesFirst) {
  using List = std::vector<ImmersiveAdAspectRatioPreset>;
  // The screen's ratio is about 2.17. The distances are 0.27 for 19:10, 1.03 for 16:5, 1.17 for
  // 1:1 and 1.37 for 4:5. The repeated 1:1 is dropped.
  EXPECT_EQ(
      Ratios::OrderByScreenProximity({Ratio1x1, Ratio16x5, Ratio19x10, Ratio4x5, Ratio1x1}, 2340 / 1080.f),
      (List{Ratio19x10, Ratio16x5, Ratio1x1, Ratio4x5}));
  // An empty list becomes 1:1, so that there is still a ratio to request.
  EXPECT_EQ(Ratios::DedupPresets({}), List{Ratio1x1});
}

TEST(AdFit, LeavesRoomForTheCloseButtonAndTheLoadingBar) {
  const struct {
    Vec2 placeSize;
    AdMargins margins;
    float scale, centerY;
  } cases[] = {
      {{2000, 900}, CloseMargins({2000, 900}), 3.6f, 0},
      {{900, 1600}, CloseMargins({900, 1600}, /*usualMargin=*/80, /*designSize=*/{480, 800}), 3.0f, 0},
      {{1600, 900}, kLoadingMargins, 3.16f, 55},
  };
  constexpr float kAspectRatio = 1.2f;
  for (const auto& [placeSize, margins, scale, centerY] : cases) {
    const auto fit = FitAd(placeSize, kAspectRatio, margins);
    // FitAd returns an empty result if the margins leave no room, so the test must stop here
    // before it reads the fit.
    ASSERT_TRUE(fit);
    EXPECT_NEAR(fit->scale, scale, 0.001f) << placeSize.x;
    EXPECT_NEAR(fit->center.y, centerY, 0.001f) << placeSize.x;
    EXPECT_NEAR(fit->size.x, fit->size.y * kAspectRatio, 0.01f) << placeSize.x;
  }
  EXPECT_FALSE(FitAd({1600, 100}, kAspectRatio, kLoadingMargins))
      << "the loading bar alone needs more height than this";
  // At a height of 800, the margin is still 80 for a width of 1920 but 96 for 2100. The small 640
  // by 480 place gets less than the usual 80.
  const std::pair<Vec2, float> sideMargins[] = {
      {{640, 480}, 64}, {{1280, 720}, 80}, {{1920, 800}, 80}, {{2100, 800}, 96}, {{2800, 900}, 96}};
  for (const auto& [placeSize, margin] : sideMargins)
    EXPECT_NEAR(CloseMargins(placeSize).side, margin, 0.01f) << placeSize.x;
}

// The place must already have a child, because front() of an empty list is undefined. The shown ad
// is taken to be the first child.
std::string ImageAt(const Node& place) { return place.children().front()->get<Sprite>()->spriteName; }

constexpr const char* kAdName = "anyAd";

/// An inventory with one ad, and HouseAds, which loads it. Each load takes a second.
class AdsTest : public testing::Test {
 protected:
  AdsTest() {
    addEngineTypes();
    // The type registry outlives a test, so each group is added only if one of its types is
    // missing.
    if (!types().find("ScreenAdaptor")) addCoreTypes(types());
    if (!types().find("UIMgr2D")) addUiTypes();
    if (!types().find("ImmersiveInterstitialPanel")) addAdTypes();
    Platform::Init();
    Node& node = Node::create("ads");
    ads = &node.add<QuilletAds>();
    stock = &node.add<ImmersiveAdInventory>();
    stock->onEvent.AddListener(*stock, [this](AdEvent event, const auto& load, auto) {
      // With the mode None, one request names all ratios and the entry reads "1:1,6:5,4:5 batch".
      // The other modes request one ratio at a time, as in "1:1 1/3".
      if (event == AdEvent::LoadRequested) loads.push_back(load.requestedAspects + " " + load.AttemptText());
      if (event == AdEvent::Clicked) ++clicks;
    });
  }
  // Configures the inventory before OnCreate, which leads to the first load. The tests use
  // HouseAds::Instance() after this call, since the object is created here. A test that needs ads
  // disabled from the beginning must disable them before it.
  void Start(ImmersiveAspectLoadMode mode = ImmersiveAspectLoadMode::None, const char* name = kAdName) {
    stock->Configure({{.adName = name,
                       .adType = ImmersiveAdType::UI,
                       .adUnitId = "unit",
                       .aspectRatios = {Ratio1x1, Ratio6x5, Ratio4x5},
                       .aspectLoadMode = mode}});
    ads->OnCreate(std::make_unique<HouseAds>());
    stage.steps();
  }
  /// Waits until the next load begins. Returns the seconds, rounded.
  int SecondsToNextLoad() {
    constexpr int kStepsPerSecond = 60, kMaxSeconds = 100;
    const size_t oldCount = loads.size();
    int steps = 0;
    // A load that began before this call isn't counted. Without a new load the loop ends after
    // 6000 steps and the result is 100, longer than any delay expected here.
    for (; loads.size() == oldCount && steps < kMaxSeconds * kStepsPerSecond; ++steps) stage.steps();
    // Adding 30 steps rounds to the nearest second: 363 steps give 393 / 60 = 6.
    return (steps + kStepsPerSecond / 2) / kStepsPerSecond;
  }

  Stage stage;
  QuilletAds* ads;
  ImmersiveAdInventory* stock;
  std::vector<std::string> loads;  // ratios and attempt of each load: "6:5 2/3", the second ratio of three
  int clicks = 0;
};

TEST_F(AdsTest, TheDelayAfterFailedLoadsGrowsToAMinute) {
  Start();
  HouseAds& houseAds = *HouseAds::Instance();
  houseAds.SetNextLoad(HouseAds::LoadResult::None);
  stock->Refresh(kAdName);
  for (const int seconds : {5, 10, 20, 40, 60, 60}) {
    // This result belongs to the load that ends the wait below. The load now running fails with
    // the result set before, so the first delay follows None and the others follow Error. The
    // delays double from 5 s, and 80 s is cut to 60.
    houseAds.SetNextLoad(HouseAds::LoadResult::Error, kAdNetworkError);
    EXPECT_EQ(SecondsToNextLoad(), seconds + 1) << "the load itself takes a second";
  }
  EXPECT_EQ(loads.back(), "1:1,6:5,4:5 batch");
}

TEST_F(AdsTest, RatiosAreTriedInListOrder) {
  Start(ImmersiveAspectLoadMode::ListOrder);
  stage.seconds(2);
  HouseAds& houseAds = *HouseAds::Instance();
  // The load begun by Start is finished by now. Forgetting it leaves the one from Refresh and the
  // three retries.
  loads.clear();
  houseAds.SetNextLoad(HouseAds::LoadResult::None);
  stock->Refresh(kAdName);
  // After the last ratio, the list starts again after a longer delay.
  for (const int seconds : {2, 2, 5}) {
    houseAds.SetNextLoad(HouseAds::LoadResult::None);
    EXPECT_EQ(SecondsToNextLoad(), seconds + 1);
  }
  EXPECT_EQ(loads, (std::vector<std::string>{"1:1 1/3", "6:5 2/3", "4:5 3/3", "1:1 1/3"}));
}

TEST_F(AdsTest, DebugCycleLoadsTheNextRatioEachTime) {
  Start(ImmersiveAspectLoadMode::DebugCycle);
  for (int i = 0; i < 3; ++i) {
    stage.seconds(1.5f);
    // Taking the ad begins the next load, and 1.5 s is enough to finish it. Start and three takes
    // make four loads, so the fourth is back at 1:1.
    EXPECT_TRUE(stock->Take(kAdName));
  }
  EXPECT_EQ(loads, (std::vector<std::string>{"1:1 1/3", "6:5 2/3", "4:5 3/3", "1:1 1/3"}));
}

TEST_F(AdsTest, AnAnswerToAnOutdatedLoadIsIgnored) {
  Start();
  HouseAds& houseAds = *HouseAds::Instance();
  // The load from Start is still running when Refresh begins a second one, which never answers.
  // The first answer arrives during the two seconds below and must leave the second load running.
  houseAds.SetNextLoad(HouseAds::LoadResult::Never);
  stock->Refresh(kAdName);
  stage.seconds(2);
  EXPECT_TRUE(stock->IsLoading(kAdName)) << "the answer to the first load has ended the second";
  stock->Refresh(kAdName);
  stage.seconds(2);
  ASSERT_TRUE(stock->IsReady(kAdName));
  const auto taken = stock->Take(kAdName);
  EXPECT_TRUE(taken);
  // The stock holds one ad, so a second take fails until the replacement has arrived.
  EXPECT_FALSE(stock->Take(kAdName));
  EXPECT_TRUE(stock->IsLoading(kAdName)) << "the next ad is not being loaded";
}

TEST_F(AdsTest, ALoadWithoutAnAnswerIsRepeated) {
  Start();
  HouseAds::Instance()->SetNextLoad(HouseAds::LoadResult::Never);
  stock->Refresh(kAdName);
  EXPECT_EQ(SecondsToNextLoad(), 65) << "60 s until the timeout, then the delay of a failed load";
  // The result Never applied to one load. The repeated load succeeds again.
  stage.seconds(2);
  EXPECT_TRUE(stock->IsReady(kAdName));
}

TEST_F(AdsTest, AnUnusedAdExpiresAndIsLoadedAgain) {
  Start();
  stock->readyUnusedExpireSeconds = 10;
  stage.seconds(2);
  // Nobody takes the ad, so its expiry is what begins this load.
  EXPECT_EQ(SecondsToNextLoad(), 9) << "10 s after the load, which ended a second ago";
}

TEST_F(AdsTest, DisabledAdsAreNeitherLoadedNorShown) {
  ads->SetAdsEnabled(false);
  Start();
  stage.seconds(2);
  EXPECT_TRUE(loads.empty());
  ads->SetAdsEnabled(true);
  stage.seconds(2);
  Node* place = stage.load(R"({ "name": "place", "size": [300, 300] })");
  ImmersiveAdAnchor& anchor = place->add<ImmersiveAdAnchor>();
  anchor.adName = kAdName;
  anchor.SetWanted(true);
  stage.seconds(2);
  ASSERT_TRUE(anchor.IsShowing());
  loads.clear();
  ads->SetAdsEnabled(false);
  // No step has run since the ads were disabled, so the anchor must stop showing at once. Its node
  // may disappear later, within the next two seconds.
  EXPECT_FALSE(anchor.IsShowing());
  stage.seconds(2);
  EXPECT_TRUE(place->children().empty());
  EXPECT_TRUE(loads.empty());
}

TEST_F(AdsTest, AClickedAdIsReplacedAtTheNextShow) {
  Start();
  Node* screen = stage.load(R"({ "name": "screen", "panel": true, "children": [
    { "name": "place", "size": [300, 300] }, { "name": "button", "size": [60, 60], "depth": 5, "touch": true }] })");
  Node* place = screen->find("place");
  ImmersiveWorldClickGuard& guard = place->add<ImmersiveWorldClickGuard>();
  ImmersiveAdAnchor& anchor = place->add<ImmersiveAdAnchor>();
  anchor.adName = kAdName;
  anchor.SetWanted(true);
  stage.seconds(4);  // the second ad is loaded
  const std::string first = ImageAt(*place);

  stage.tap("button");
  stage.steps(5);
  EXPECT_EQ(clicks, 0) << "the button covers the ad";
  // The guard now disregards the button, so the same tap reaches the ad below it.
  guard.ignoreUi = {screen->find("button")};
  stage.tap("button");
  stage.steps(5);
  EXPECT_EQ(clicks, 1);

  stage.seconds(2);
  EXPECT_EQ(ImageAt(*place), first) << "the ad has changed while it was visible";
  // A click marks the ad for replacement, but the change waits until the anchor is hidden and
  // wanted again.
  anchor.SetWanted(false);
  stage.seconds(1);
  anchor.SetWanted(true);
  stage.seconds(1);
  // The old image must be gone, or ImageAt would read whichever node comes first.
  ASSERT_EQ(place->children().size(), 1);
  EXPECT_NE(ImageAt(*place), first);
}

TEST_F(AdsTest, ADoubleTapDoesNotClickTheAdBehindADialog) {
  Start();
  Node* screen = stage.load(R"({ "name": "screen", "panel": true, "children": [
    { "name": "place", "size": [300, 300] },
    { "name": "dialog", "panel": { "depth": 5 }, "children": [{ "name": "button", "size": [60, 60], "touch": true }] }] })");
  Node* place = screen->find("place");
  place->add<ImmersiveWorldClickGuard>();
  ImmersiveAdAnchor& anchor = place->add<ImmersiveAdAnchor>();
  anchor.adName = kAdName;
  anchor.SetWanted(true);
  stage.seconds(2);
  // The pixel is stored while the button is active, because the last tap must hit the same spot
  // after the dialog is hidden.
  const Vec2 pixel = Touch::pixelOf(*screen->find("dialog/button")->get<Widget>());
  const auto tap = [&] {
    touch().fingerDown(pixel);
    stage.steps(3);
    touch().fingerUp(pixel);
    stage.steps(3);
  };
  Panel& dialog = *screen->find("dialog")->get<Panel>();
  // The dialog ignores the press, but it must still keep it from the ad behind.
  dialog.ignorePressesBriefly();  // the first tap has opened the dialog
  tap();
  EXPECT_EQ(clicks, 0);
  stage.seconds(1);
  dialog.ignorePressesWhileClosing();  // the first tap has closed the dialog
  tap();
  EXPECT_EQ(clicks, 0);
  stage.seconds(1);
  // This tap shows that the pixel does lie on the ad, so the zeros above are due to the dialog.
  screen->find("dialog")->setActive(false);
  tap();
  EXPECT_EQ(clicks, 1) << "nothing covers the ad";
}

TEST_F(AdsTest, AnAdOnAnInvisibleCardIsNotClicked) {
  Start();
  stage.seconds(2);
  Node* screen = stage.load(R"({ "name": "screen", "panel": true, "children": [
    { "name": "card", "size": [300, 300], "touch": true, "children": [{ "name": "place" }] }] })");
  Node* card = screen->find("card");
  Node* place = card->find("place");
  place->add<ImmersiveUiHostClickGuard>().adUiHost = card;
  ImmersiveAdAnchor& anchor = place->add<ImmersiveAdAnchor>();
  anchor.adName = kAdName;
  anchor.SetWanted(true);
  stage.seconds(1);
  Widget& widget = *card->get<Widget>();
  // The invisible case comes first, so the click count goes from 0 to 1. An alpha of 0 leaves the
  // card active, which is why the guard has to look at its host's visibility.
  for (const bool isVisible : {false, true}) {
    widget.setAlpha(isVisible ? 1 : 0);
    touch().fingerDown(Touch::pixelOf(widget));
    stage.steps(3);
    touch().fingerUp(Touch::pixelOf(widget));
    stage.seconds(1);
    EXPECT_EQ(clicks, isVisible ? 1 : 0);
  }
}

TEST_F(AdsTest, AnAdImageWithoutALabelGetsOne) {
  Start();
  stage.seconds(2);
  Node* place = stage.load(R"({ "name": "place", "panel": true, "size": [300, 300] })");
  ImmersiveAdAnchor& anchor = place->add<ImmersiveAdAnchor>();
  anchor.adName = kAdName;
  // The first ad is already loaded. The second ad, which replaces it, has no label.
  HouseAds::Instance()->SetNextLoad(HouseAds::LoadResult::Unlabelled);
  // Showing the first ad begins the load of the second, so the unlabelled result must be set
  // before this line.
  anchor.SetWanted(true);
  stage.seconds(2);
  const std::string label = "sign/word";  // a node below the ad's image
  EXPECT_FALSE(place->find(label));
  // The ad has been visible for two seconds without a click, so a limit of one second makes it due
  // for replacement immediately.
  stock->replaceAfterShowWithoutClickSeconds = 1;
  stage.seconds(1);
  EXPECT_EQ(stage.text(label + "/text"), "Advert");
}

TEST_F(AdsTest, TheInspectorTellsWhyAnAdIsNotViewable) {
  Start();
  stage.seconds(2);
  Node* screen = stage.load(R"({ "name": "screen", "panel": true, "children": [
    { "name": "place", "size": [300, 300] },
    { "name": "cover", "at": [0, 40], "size": [300, 300], "depth": 5, "sprite": "kit:solid", "active": false }] })");
  Node& place = *screen->find("place");
  ImmersiveAdAnchor& anchor = place.add<ImmersiveAdAnchor>();
  anchor.adName = kAdName;
  anchor.SetWanted(true);
  stage.seconds(1);
  // Runs a step, so that the last change takes effect, and joins the labels of the failed checks.
  // An empty string means that the ad is viewable. Each change is undone before the next, so
  // exactly one label is expected.
  const auto faults = [&] {
    stage.steps();
    std::string labels;
    for (const auto& line : anchor.Display()->inspect().viewable)
      if (!line.ok) labels += std::string(line.label) + " ";
    return labels;
  };
  EXPECT_EQ(faults(), "");
  // The cover is as large as the ad and 40 higher, so it hides 260 of 300 units of its height.
  screen->find("cover")->setActive(true);
  EXPECT_EQ(faults(), "Occlusion ");
  screen->find("cover")->setActive(false);
  // At 80 degrees, the visible width shrinks to about 17%, the cosine of the angle.
  place.setEuler({0, 80, 0});
  EXPECT_EQ(faults(), "Angle ");
  place.setEuler({0, 0, 0});
  // The ad shrinks from 300 to 15 units per side.
  place.setScale(0.05f);
  EXPECT_EQ(faults(), "Area ");
  place.setScale(1);
  place.setY(300);
  EXPECT_EQ(faults(), "On Screen ");
}

/// An open full-screen ad.
class FullScreenAd : public AdsTest {
 protected:
  FullScreenAd() {
    Start(ImmersiveAspectLoadMode::None, "overlay_interstitial");
    stage.seconds(2);
    panel = stage.show("ads/Interstitial")->get<ImmersiveInterstitialPanel>();
    // Counting the calls, rather than setting a flag, reveals a close that is reported twice.
    EXPECT_TRUE(panel->Show([this] { ++closeCount; }));
  }
  std::string CornerText() { return panel->closeButton->activeInTree() ? "x" : panel->countdownLabel->text; }

  ImmersiveInterstitialPanel* panel;
  int closeCount = 0;
};

TEST_F(FullScreenAd, TheCloseButtonAppearsAfterFiveSeconds) {
  std::string texts;
  stage.steps(30);  // half a second, so that each text is read in the middle of its second
  for (int i = 0; i < 6; ++i) {
    texts += CornerText();
    stage.seconds(1);
  }
  // The texts are read at 0.5 s, 1.5 s and so on. The sixth reading, at 5.5 s, finds the button.
  EXPECT_EQ(texts, "54321x");
  // The refused call must also drop its callback, which would add 10 to the count below.
  EXPECT_FALSE(panel->Show([this] { closeCount += 10; })) << "an ad is already open";
  EXPECT_FALSE(panel->CanOnBack());
  panel->OnCloseButtonClick();
  // The ad is already closing, so this second close must not report again.
  panel->ForceClose();
  stage.seconds(1);
  EXPECT_EQ(closeCount, 1);
  EXPECT_FALSE(panel->node().activeSelf());
}

TEST_F(FullScreenAd, AClickRightAfterTheAdOpensIsIgnored) {
  stage.steps(30);  // half a second: the ad accepts clicks after one second
  stage.tap("Interstitial/place");
  stage.steps(5);
  EXPECT_EQ(clicks, 0);
  // With the steps before, at least 65 have passed since the ad opened, just over a second.
  stage.steps(30);
  stage.tap("Interstitial/place");
  stage.steps(5);
  EXPECT_EQ(clicks, 1);
}

TEST_F(FullScreenAd, ClosesWhenAdsAreDisabled) {
  stage.steps(30);  // the ad has faded in
  ads->SetAdsEnabled(false);
  // The ad closes and reports within two steps, but its background needs longer to fade out.
  stage.steps(2);
  EXPECT_FALSE(panel->IsShowing());
  EXPECT_EQ(closeCount, 1);
  stage.seconds(1);
  EXPECT_FALSE(panel->node().activeSelf()) << "the dark background has stayed";
}

TEST_F(AdsTest, TheLoadingBarWaitsForThePlayerOnlyWithAnAd) {
  // The case without an ad must come first, because Start configures the inventory for the rest of
  // the test.
  for (const bool hasAd : {false, true}) {
    if (hasAd) {
      Start(ImmersiveAspectLoadMode::None, "overlay_loading");
      stage.seconds(2);
    }
    Node* node = stage.show("ads/FakeLoadingAd");
    FakeLoadingAdCtr& loading = *node->get<FakeLoadingAdCtr>();
    bool isClosed = false;
    loading.Show([&] { isClosed = true; });
    stage.seconds(loading.totalTime / 2);
    EXPECT_NEAR(loading.view->loadingBar->value, 0.5f, 0.02f);
    // The extra 0.1 s takes the bar past its end. Without an ad it closes by itself. With one it
    // stays open and offers the close button.
    stage.seconds(loading.totalTime / 2 + 0.1f);
    EXPECT_EQ(isClosed, !hasAd);
    EXPECT_EQ(loading.closeBtn->activeInTree(), hasAd);
    node->destroy();
  }
}
}  // namespace
