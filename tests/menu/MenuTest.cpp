/*
 * Runs the menu's own components on a simulated stage and checks what they show, which requests
 * they send and what they leave in the shared game data. The fixtures build on one another: the
 * base restarts the data and registers the component types, the next loads the whole menu in a
 * logged-in state, and the last also opens a tournament bracket. A test typically writes its
 * starting state into the singletons, shows a screen, feeds it touches, clicks or simulated server
 * messages, and then reads the result. Stage time passes when a test asks for it, so the waits
 * between these steps decide which phase of an animation or delay is checked.
 */
#include "core/CoreTypes.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/Shown.h"
#include "menu/CardStrip.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "menu/MenuTypes.h"
#include "menu/ResultPage.h"
#include "menu/tour/TourVsMatchGroupCtr.h"
#include "menu/tutorial/TutorialGroupCtr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/match.h"
#include "proto/matching.h"
#include "proto/player.h"
#include "proto/result.h"
#include "ui/FoundMatch.h"
#include "ui/MenuLink.h"
#include "ui/Screens.h"

namespace {
class MenuTest : public Screens {
 protected:
  // Runs before each test, because the test framework builds a new fixture for each one. The game
  // data is a singleton and would otherwise carry values from one test to the next.
  MenuTest() {
    GameData::Restart();
    // The type registry outlives a single fixture, so the first fixture fills it and later ones
    // find `MenuPanelCtr` and skip the step.
    if (!types().find("MenuPanelCtr")) {
      addCoreTypes(types());
      addMenuTypes();
    }
    // No layout uses this base class, so the game doesn't register it.
    if (!types().find("CardStrip")) types().add<CardStrip>("CardStrip");
  }
};

TEST_F(MenuTest, AFlickMovesTheStripToTheNextCard) {
  // The cards are 250 wide, and their ids equal their positions from 0 to 4, so the test can
  // compare the selected position directly with the numbers in its table.
  stage.load(R"({ "name": "strip", "size": [800, 300], "touch": true,
    "components": [{ "type": "CardStrip", "containerTf": "cards", "itemSize": 250, "IsConsiderFling": true }],
    "children": [{ "name": "cards", "children": [
      { "name": "c0", "components": [{ "type": "ScrollItem", "id": 0 }] }, { "name": "c1", "components": [{ "type": "ScrollItem", "id": 1 }] },
      { "name": "c2", "components": [{ "type": "ScrollItem", "id": 2 }] }, { "name": "c3", "components": [{ "type": "ScrollItem", "id": 3 }] },
      { "name": "c4", "components": [{ "type": "ScrollItem", "id": 4 }] }] }] })");
  // With five cards, the strip has offset 0 when card 2 is in the middle. Card 3 therefore belongs
  // to offset 250, and card 0 to -500.
  constexpr int kMiddleCard = 2;
  constexpr float kCardDistance = 250;
  auto* strip = stage.find("strip")->get<CardStrip>();
  const struct {
    const char* what;
    int from;
    // A negative distance drags to the left and so leads to a higher card. The time separates a
    // flick from a drag: -60 in 0.08 s reaches the next card, while the same -60 in 0.6 s falls
    // back to the start.
    float distance, seconds;
    int to;
  } drags[] = {{"a short flick moves by one card", 2, -60, 0.08f, 3},
               {"so does an even shorter flick", 2, -45, 0.08f, 3},
               {"after a slow drag, the strip moves back", 2, -60, 0.6f, 2},
               {"a short flick in the other direction", 2, 60, 0.08f, 1},
               {"a long flick passes cards", 1, -300, 0.15f, 4},
               {"nothing is behind the last card", 4, -300, 0.1f, 4}};
  for (const auto& [what, from, distance, seconds, to] : drags) {
    // Jumping to the start card without an animation makes each row independent of where the row
    // before it ended.
    strip->Loc(from, /*isAnimation=*/false);
    ASSERT_TRUE(stage.drag("strip", {distance, 0}, seconds));
    // Leaves time for the fling and the snap to a card to finish. The offset is checked as well as
    // the selection, since the right card could be selected while the strip rests beside it.
    stage.seconds(2);
    EXPECT_EQ(strip->M_CurSelectedId(), to) << what;
    EXPECT_NEAR(strip->GetOffset().x, float(to - kMiddleCard) * kCardDistance, 0.5f) << what;
  }
}

TEST_F(MenuTest, OnlyNewPlayersGetTheTutorial) {
  const struct {
    const char *who, *name;
    int lostMatches, seenTips;  // `seenTips`: about the controls of a match
    bool getsTutorial;
  } cases[] = {{"the very first start", "", 0, 0, true},
               {"a guest who closed the game during the lesson", "guest10001", 0, 0, true},
               {"a guest who has lost a match", "guest10001", 1, 0, false},
               {"a player with a name", "Marlowe", 0, 0, false},
               {"a player who has played offline", "", 0, 1, false}};
  // The lesson is due while the name is empty or a guest name, no match is lost and no tip has
  // been seen. Each of the last three rows breaks one of these conditions and must end the
  // tutorial by itself.
  for (const auto& [who, name, lostMatches, seenTips, getsTutorial] : cases) {
    GameData::Restart();
    auto& data = GameData::Instance();
    data.playerData.name = name;
    data.playerData.statis_9ball.lose = lostMatches;
    data.settingData.helpItemTipId = seenTips;
    EXPECT_EQ(TutorialGroupCtr::IsPending(), getsTutorial) << who;
    // `IsPending` and `IsTutorialOver` must stay exact opposites, or the menu could both offer the
    // lesson and behave as if it were finished.
    EXPECT_EQ(data.settingData.IsTutorialOver(), !getsTutorial) << who;
  }
}

TEST_F(MenuTest, BusyBarsFollowThePlayerCount) {
  // The pairs sit on both sides of each threshold: 9 players give one bar and 10 give two, and the
  // next steps come at 100, 200 and 300. An off-by-one comparison fails on one of the two
  // neighbours.
  const std::pair<int, int> cases[] = {{0, 1},   {9, 1},   {10, 2},  {99, 2}, {100, 3},
                                       {199, 3}, {200, 4}, {299, 4}, {300, 5}};
  for (auto [players, bars] : cases) EXPECT_EQ(BusyBarCount(players), bars) << players << " players";
}

/// Shows the whole menu. The screens that greet the player don't open, but write their names to `opened`.
class MenuScreenTest : public MenuTest {
 protected:
  // The constructor registers a handler for each of these names and the destructor removes it, so
  // a greeting screen added here is covered by both.
  static constexpr ScreenName kGreetingScreens[] = {"prize wheel", "daily bonus", "offers"};
  MenuScreenTest() {
    stage.load(
        R"({ "name": "UI", "components": [{ "type": "UIMgr2D", "dlgPanelCtr": "dialogs", "eventShieldPanel": "shield" }],
      "children": [{ "use": "menu/Menu", "name": "Menu" }, { "name": "dialogs", "components": [{ "type": "DlgPanelCtr" }] }, { "name": "shield", "active": false }] })");
    menu = stage.find("Menu")->get<MenuPanelCtr>();
    // The handler adds the name and a space, so expected strings end with a space, as in "prize
    // wheel ". Two screens opening on one return would show up as two names.
    for (const ScreenName screen : kGreetingScreens)
      MenuLink::Register(screen, [this, screen] { opened += std::string(screen.name()) + " "; });
    // The state of a player who is online and has finished the tutorial. Tests that need an
    // offline player change it afterwards.
    auto& data = GameData::Instance();
    data.netData.loginState = LoginState::SUCCESS;
    data.netData.playOnOffline = false;
    data.settingData.isTutorialOver = true;
  }
  // The handlers capture `this`, so they must not stay registered after the fixture is gone. A
  // test may have removed one of them already, so `Remove` also has to accept a name without a
  // handler.
  ~MenuScreenTest() override {
    for (const ScreenName screen : kGreetingScreens) MenuLink::Remove(screen);
  }
  /// Returns the names of the screens that greet the player on the return from a match.
  std::string ReturnToMenu() {
    opened.clear();
    // `CheckPush` greets when this flag is set and has to clear it, which the second call below
    // verifies: a flag left set would put another name into `opened`.
    GameData::Instance().poolData.isNeedCheckMenuPush = true;
    menu->CheckPush();
    menu->CheckPush();  // must do nothing: there is one greeting for each return
    return opened;
  }
  /// Hides all other screens, as if only this one had been opened.
  void CloseAllBut(const BasePanel& open) {
    // Compares node addresses among the direct children of the menu, and also activates the
    // matching one. A panel that lies deeper in the tree would match none of them, and every
    // screen would be hidden.
    for (auto& screen : menu->node().children()) screen->setActive(screen.get() == &open.node());
  }
  /// Shows the 8-ball rooms and returns their strip.
  VsGroupDragCtr& ShowRooms() {
    ModesCtr& rooms = *menu->eightBall1V1ModesCtr;
    CloseAllBut(rooms);
    rooms.Init();
    rooms.ShowIn(/*duration=*/0.1f);
    Node::create("lesson").add<TutorialGroupCtr>();  // notified when a room is chosen
    return *rooms.vsGroupDragCtr;
  }
  // Points into the loaded stage, which owns the component. It is set in the constructor body, so
  // derived fixtures can use it in their member initialisers.
  MenuPanelCtr* menu;
  std::string opened;
};

TEST_F(MenuScreenTest, WaitingForAFriendEndsWhenTheScreenIsHidden) {
  constexpr int kRoom = 1;
  GameData::Instance().poolData.SetVsModeData(VsModeData::GetVsModeDataById(kRoom));
  VsFriendMatchGroupCtr& screen = *menu->vsFriendMatchGroupCtr;
  const auto opponent = std::make_shared<FriendData>();
  screen.SetFriendData(opponent);
  int cancelCount = 0;
  screen.onLeft.AddListener(stage, [&] { ++cancelCount; });
  // In the first pass the menu stays active, so ending the wait must tell the friend once. In the
  // second the menu is hidden by the match itself, so the wait must end without a cancellation.
  for (const bool matchBegins : {false, true}) {
    cancelCount = 0;
    screen.ShowIn(/*duration=*/0.1f);
    ASSERT_TRUE(screen.IsWaitingFor(*opponent));
    menu->node().setActive(!matchBegins);
    menu->SetVisible();  // the player continues offline, or returns from the match
    EXPECT_FALSE(screen.IsWaitingFor(*opponent)) << "the friend's next answers would be ignored";
    EXPECT_FALSE(FoundMatch::HasScreen()) << "all later challenges would be refused";
    EXPECT_EQ(cancelCount, matchBegins ? 0 : 1);
  }
}

TEST_F(MenuScreenTest, OnlyOneScreenGreetsThePlayerAtATime) {
  auto& data = GameData::Instance();
  data.playerData.other_data.dailyBouns_States = {0};  // no bonus can be taken
  ASSERT_FALSE(data.playerData.other_data.HasDailyBounsNotGet());
  std::string greetings;
  // The first return below has to use up this flag: the test doesn't reset it, yet expects offers
  // on the return after that.
  menu->hasJustLoggedIn = true;
  EXPECT_EQ(ReturnToMenu(), "") << "a login must not count as a return";
  // The bar after each return keeps the empty ones visible. The expected text reads as offers on
  // return 1, nothing on returns 2 to 5, and offers again on return 6.
  for (int returns = 0; returns < 6; ++returns) greetings += ReturnToMenu() + "| ";
  // Offers open on the first return, and then on every fifth.
  EXPECT_EQ(greetings, "offers | | | | | offers | ");

  // A free spin brings up the prize wheel and nothing else, which shows that one greeting keeps
  // the others from opening on the same return.
  data.assetData.freeSpinTimes = 2;
  EXPECT_EQ(ReturnToMenu(), "prize wheel ");
  MenuLink::Remove("prize wheel");
  EXPECT_EQ(ReturnToMenu(), "") << "a greeting without its screen must be skipped";

  data.netData.loginState = LoginState::FAILED;
  data.netData.playOnOffline = true;
  // Starting the count again makes this the first return, on which an offer would be due if the
  // player were online.
  data.settingData.backMenuTimes = 0;
  EXPECT_EQ(ReturnToMenu(), "") << "offline, no offer may open";
  EXPECT_EQ(data.settingData.backMenuTimes, 1);  // this return counts, although no offer has opened
}

TEST_F(MenuScreenTest, OfflineNoHandPointsAtTheAvatar) {
  MenuLink::Register("profile", [] {});
  TopGroupCtr& top = *menu->topGroupCtr;
  top.Show();
  top.CheckTutorial();
  const Node* hand = top.avatarCtr->node().find("pointingHand");
  // The hand must be visible first. Otherwise the final check would also pass if it had never been
  // shown.
  ASSERT_TRUE(hand && hand->activeSelf());
  GameData::Instance().netData.playOnOffline = true;
  top.UpdateUI();
  EXPECT_FALSE(hand->activeSelf()) << "the avatar is disabled";
  // The fixture's destructor removes just the greeting screens, so this handler has to be removed
  // here.
  MenuLink::Remove("profile");
}

TEST_F(MenuScreenTest, TheNewDayComesToAPlayerWhoLoggedInJustBeforeMidnight) {
  GameData::Instance().playerData.id = "1001";
  constexpr int64_t kDay = TimeUtil::SECONDS_IN_DAY * 1000;
  // A multiple of `kDay` is a midnight, so subtracting 3000 ms gives a time shortly before one.
  // The product is far beyond 32 bits, which is why `kDay` is an `int64_t`.
  TimeUtil::UpdateTimeGapMills(20000 * kDay - 3000);  // 3 s before midnight
  // Must follow the change of the clock, so that the session starts on the old day by the new
  // time.
  TimeUtil::startTime = TimeUtil::CurrentTimeMills();
  int requests = 0;
  NetMgr::Instance().onRequest.AddListener(stage, [&](int api) {
    if (api == CodeOf<CCGetPlayerDataRequeset>) ++requests;
  });
  menu->topGroupCtr->Show();
  // Midnight passes after 3 s, and the other 57 s show that the request isn't repeated. Exactly
  // one is expected: none would miss the new day, and more would mean that the menu keeps asking.
  stage.seconds(60);
  EXPECT_EQ(requests, 1) << "the daily bonus of the new day would stay locked";
}

TEST_F(MenuScreenTest, ShowCardMovesThatCardToTheMiddle) {
  auto& strip = *menu->mainGroupCtr->mainGroupDragCtr;
  for (int card :
       {MainGroupBtn::VSOFFLINE_8BALL, MainGroupBtn::VSOFFLINE_9BALL, MainGroupBtn::EightBall1V1}) {
    strip.ShowCard(card);
    stage.seconds(2);
    // `M_CurSelectedId` is a position in the strip, not a card's id. The item at that position has
    // to be looked up before it can be compared with a `MainGroupBtn` value.
    EXPECT_EQ(strip.GetScrollItem(strip.M_CurSelectedId())->id, card);
  }
  EXPECT_EQ(strip.ItemNum(), 6) << "there must be five kinds of matches and \"More Games\", but no adverts";
  strip.ShowCard(MainGroupBtn::NINEBALL1V1);
  menu->mainGroupCtr->UpdateUI_Out();
  EXPECT_EQ(strip.GetScrollItem(strip.M_CurSelectedId())->id, MainGroupBtn::NINEBALL1V1)
      << "a change of the coins must not move the strip";
}

TEST_F(MenuScreenTest, ANewAdvertDoesNotMoveTheSelectedCard) {
  auto& strip = *menu->mainGroupCtr->mainGroupDragCtr;
  const std::function<void()> updates[] = {
      [this] { menu->mainGroupCtr->ShowIn(/*duration=*/0.1f); },  // the player returns from a match
      [this] { menu->mainGroupCtr->UpdateUI_Out(); }};            // the balance changes
  for (const auto& update : updates) {
    strip.ShowCard(MainGroupBtn::VSOFFLINE_8BALL);
    // The advert first joins the strip and then leaves it, so the positions can shift in both
    // directions. The selection is therefore compared by card id, which must survive even when the
    // position changes.
    for (const bool hasAdvert : {true, false}) {
      Platform::HasAd = [hasAdvert](auto) { return hasAdvert; };
      update();
      // `PositionOf` returns a negative number for a card that isn't in the strip. This confirms
      // that the update really added or removed the advert before the selection is checked.
      EXPECT_EQ(strip.PositionOf(MainGroupBtn::ADVERT) >= 0, hasAdvert);
      EXPECT_EQ(strip.GetScrollItem(strip.M_CurSelectedId())->id, MainGroupBtn::VSOFFLINE_8BALL);
    }
  }
}

TEST_F(MenuScreenTest, OpenRoomsShowTheFeesOfANewDataTable) {
  menu->eightBall1V1ModesCtr->Init();
  menu->eightBall1V1ModesCtr->ShowIn(/*duration=*/0.1f);
  stage.seconds(1);
  // Changes the record in place while the rooms are open. The label can show 7 only if the cards
  // read the table again when `onReloaded` is raised.
  VsModeData::GetVsModeDataById(2)->m_EntryFee = 7;
  GameData::onReloaded.Invoke();
  EXPECT_EQ(stage.find("Room2")->get<VsModeCardBtn>()->entryFee_UILabel->text, "Entry Fee 7");
}

/// On a wide screen, the cards beyond the neighbours of the selected card are invisible, but can be touched.
TEST_F(MenuScreenTest, ATapOnAnInvisibleRoomDoesNotMoveTheStrip) {
  VsGroupDragCtr& strip = ShowRooms();
  strip.Loc(strip.PositionOf(1), /*isAnimation=*/false);
  stage.seconds(1);
  // Room3 comes first because its click must leave Room1 selected, which is also the starting
  // point for Room2. In the reverse order, Room3 would be a neighbour of the selected card.
  for (const auto& [room, isMoved] : {std::pair{"Room3", false}, {"Room2", true}}) {
    // Calls the handler directly, so it is the card's own check that must reject the click, not
    // the search for the widget under a finger.
    stage.find(room)->get<VsModeCardBtn>()->OnClick();
    stage.seconds(1);
    EXPECT_EQ(strip.M_CurSelectedId() != strip.PositionOf(1), isMoved) << room;
  }
}

TEST_F(MenuScreenTest, AFingerThatStopsTheRoomsDoesNotStartASearch) {
  VsGroupDragCtr& strip = ShowRooms();
  // Choosing a room replaces this pointer with the room's own data. An unchanged pointer therefore
  // shows that no tap was taken as a choice.
  const auto* before = GameData::Instance().poolData.vsModeData;
  const float kCardDistance = float(strip.itemSize);
  // The finger lands after different numbers of steps, to catch the strip at several points of its
  // movement, from just after the flick to near its end.
  for (const int steps : {3, 6, 9, 12}) {  // from the flick until the finger stops the strip
    strip.Loc(strip.PositionOf(1), /*isAnimation=*/false);
    stage.seconds(1);
    ASSERT_TRUE(stage.drag("Room2", {-200, 0}, 0.1f));
    stage.steps(steps);
    touch().fingerDown(surfaceSize() / 2.0f);
    stage.steps(5);
    touch().fingerUp(surfaceSize() / 2.0f);
    stage.seconds(1);
    EXPECT_EQ(GameData::Instance().poolData.vsModeData, before) << steps << ": the game searches for a match";
    // Rounds the offset to the nearest whole card and expects no difference. With cards 250 apart,
    // an offset of 130 would be compared with 250 and fail, while 250 or 0 would pass.
    EXPECT_EQ(strip.GetOffset().x, std::round(strip.GetOffset().x / kCardDistance) * kCardDistance)
        << steps << ": the strip has stopped between two rooms";
  }
}

TEST_F(MenuScreenTest, ADragBesideASecondFingerNeitherFlingsNorChoosesARoom) {
  VsGroupDragCtr& strip = ShowRooms();
  const auto* before = GameData::Instance().poolData.vsModeData;
  strip.Loc(strip.PositionOf(1), /*isAnimation=*/false);
  stage.seconds(1);
  Vec2 first = Touch::pixelOf(*stage.find("Room1")->get<Widget>());
  const Vec2 second = Touch::pixelOf(*stage.find("Room2")->get<Widget>());
  touch().fingerDown(first, 1);
  stage.steps();
  // Lands after a step with the first finger alone, so the strip has already begun to follow that
  // finger when the second one arrives on another room.
  touch().fingerDown(second, 2);
  for (int step = 0; step < 5; ++step) {
    // `first` is updated as it is passed on, so the finger moves 40 pixels to the right in five
    // steps and is later lifted where it last was.
    touch().fingerMove(first += Vec2(8, 0), 1);
    stage.steps();
  }
  touch().fingerUp(first, 1);
  stage.seconds(1);
  EXPECT_EQ(strip.M_CurSelectedId(), strip.PositionOf(1));
  EXPECT_EQ(GameData::Instance().poolData.vsModeData, before) << "the game searches for a match";
}

TEST_F(MenuScreenTest, ADoubleClickCentresARoomWithoutStartingASearch) {
  VsGroupDragCtr& strip = ShowRooms();
  const auto* before = GameData::Instance().poolData.vsModeData;
  // The gaps let the second click arrive at different stages of the movement that the first one
  // started. A tap on a centred room chooses it, so the strip must recognise that the second click
  // belongs to the first.
  for (const float secondsBetweenClicks : {0.05f, 0.1f, 0.15f, 0.2f, 0.25f}) {
    strip.Loc(strip.PositionOf(1), /*isAnimation=*/false);
    stage.seconds(1);
    // A position that is still on the card after the card has moved to the middle.
    const Vec2 at = Touch::pixelOf(*stage.find("Room2")->get<Widget>()) - Vec2(60, 0);
    for (int click = 0; click < 2; ++click) {
      touch().fingerDown(at);
      touch().fingerUp(at);
      stage.seconds(secondsBetweenClicks);
    }
    stage.seconds(1);
    EXPECT_EQ(strip.M_CurSelectedId(), strip.PositionOf(2)) << secondsBetweenClicks;
    EXPECT_EQ(GameData::Instance().poolData.vsModeData, before)
        << secondsBetweenClicks << ": the game searches for a match";
  }
}

/// The player has left a match without a connection. The next login offers it again, and `MatchRelogin`
/// leaves it.
TEST_F(MenuScreenTest, TheSearchContinuesWhenALoginOffersAMatchThatThePlayerHasLeft) {
  auto& data = GameData::Instance();
  data.playerData.id = "1";
  int requests = 0;
  NetMgr::Instance().onRequest.AddListener(stage,
                                           [&](int api) { requests += api == CodeOf<CCMatchRequest>; });
  const auto logIn = [&](bool leavesMatch) {
    data.netData.playGameStateData.isvalid = true;
    NetMgr::Instance().onRefreshAfterLogin.Invoke();
    // Clears the offer before any stage time passes, so the screen finds no match to return to
    // once it looks. Without this, the offer stays for the whole second and the interrupted match
    // goes on.
    if (leavesMatch) data.netData.playGameStateData = {};
    stage.seconds(1);
    data.netData.playGameStateData = {};
  };
  // Normal matches and tournaments search on different screens, and both must behave alike. The
  // pair names the common base class so that one loop can show either.
  for (const auto& [screen, modeId] : {std::pair<DoTweenAnimationPanel*, int>(menu->vsMatchGroupCtr.get(), 1),
                                       {menu->tourPrepareGroupCtr.get(), Var::TYPE_8BALL_TOUR_START_ID}}) {
    data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(modeId));
    CloseAllBut(*screen);
    requests = 0;
    screen->ShowIn(/*duration=*/0.1f);
    stage.seconds(4);
    ASSERT_EQ(requests, 1);
    // The count goes from 1 to 1 and then to 2: an offer that still stands must not start a second
    // search, while one that was left must start the search again.
    logIn(/*leavesMatch=*/false);
    EXPECT_EQ(requests, 1) << "the interrupted match continues";
    logIn(/*leavesMatch=*/true);
    EXPECT_EQ(requests, 2) << modeId << ": the player would wait for ever";
    screen->ForceHide();
  }
}

TEST_F(MenuScreenTest, ASecondPressDoesNotCancelAnAcceptedRematch) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(1));
  CloseAllBut(*menu->vsResultGroup1v1Ctr);
  menu->vsResultGroup1v1Ctr->ShowIn(/*duration=*/0.1f);
  stage.seconds(0.5f);
  ResultPage& page = *stage.find("result")->allBelow<ResultPage>().at(0);
  page.ShowButtons(ResultPage::Buttons::Answer);
  // Taken before accepting, because the buttons change afterwards. A second tap of the same finger
  // would land on this pixel.
  const Vec2 acceptPixel = Touch::pixelOf(*page.accept->get<Widget>());
  page.onAccept();
  stage.seconds(0.5f);
  const Widget* widgetThere = touch().widgetAt(acceptPixel);
  // Having no widget there at all is fine too. What matters is that a quick double tap can't leave
  // the page.
  EXPECT_FALSE(widgetThere && &widgetThere->node() == page.back.get())
      << "the back button is where the accept button was";

  // Puts the game in the state where the accepted rematch has been found, so that the late press
  // below has something to lose.
  data.netData.matchState = MatchState::SUCCESS;
  NetMgr::Instance().onMatchFound.Invoke();
  page.onRematch();
  EXPECT_TRUE(data.netData.MatchSuccess()) << "another request has cancelled the rematch";

  data.netData.matchState = MatchState::NONE;
  page.ShowButtons(ResultPage::Buttons::Rematch);
  stage.seconds(0.4f);  // see `Panel::ignorePressesBriefly`
  EXPECT_TRUE(canTouch(*page.rematch));
  menu->vsResultGroup1v1Ctr->HideOut(/*duration=*/1);
  // Checked without letting any time pass, so the buttons must stop reacting when the one-second
  // hiding animation begins, not when it ends.
  EXPECT_FALSE(canTouch(*page.rematch)) << "a player who has left must not request a rematch";
}

TEST_F(MenuScreenTest, ALostConnectionEndsTheWaitForARematch) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(1));
  // Twice the entry fee, so that a lack of coins can't be the reason for a hidden accept button.
  data.playerData.coin = 2 * data.poolData.GetEntryFee();
  CloseAllBut(*menu->vsResultGroup1v1Ctr);
  menu->vsResultGroup1v1Ctr->ShowIn(/*duration=*/0.1f);
  stage.seconds(15);  // until the page has shown everything
  const ResultPage& page = *stage.find("result")->allBelow<ResultPage>().at(0);
  // Despite its name, this message brings the opponent's request for a rematch, and the page
  // answers it by showing the accept button.
  CCReMatchResponse request;
  request.mutable_status()->set_status(Var::STATUS_OK);
  NetMgr::Instance().messages.Simulate(request);
  ASSERT_TRUE(page.accept->activeSelf());
  NetMgr::Instance().onDisConnect.Invoke();  // the server has told the opponent that the player has left
  EXPECT_FALSE(page.accept->activeSelf()) << "nobody would answer";
  EXPECT_TRUE(page.back->activeSelf());
}

TEST_F(MenuScreenTest, ThePlayerCanAcceptARematchWhileTheOpponentKeepsAsking) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(1));
  data.playerData.coin = 2 * data.poolData.GetEntryFee();
  CloseAllBut(*menu->vsResultGroup1v1Ctr);
  menu->vsResultGroup1v1Ctr->ShowIn(/*duration=*/0.1f);
  stage.seconds(15);  // until the page has shown everything
  ResultPage& page = *stage.find("result")->allBelow<ResultPage>().at(0);
  CCReMatchResponse request;
  request.mutable_status()->set_status(Var::STATUS_OK);
  NetMgr::Instance().messages.Simulate(request);
  stage.seconds(0.4f);  // see `Panel::ignorePressesBriefly`
  ASSERT_TRUE(canTouch(*page.accept));
  // A repeated request must not show the buttons afresh, since that would start the short period
  // in which presses are ignored again. The check follows at once, before such a period could run
  // out.
  NetMgr::Instance().messages.Simulate(request);
  EXPECT_TRUE(canTouch(*page.accept)) << "the player's tap would be ignored";
  page.OnAccept();
  NetMgr::Instance().messages.Simulate(request);
  EXPECT_FALSE(page.accept->activeSelf()) << "the player has accepted already";
}

TEST_F(MenuScreenTest, AConnectionLostBeforeTheResultAppearsEndsTheRematch) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(1));
  data.poolData.isNetVs = true;
  data.playerData.coin = 2 * data.poolData.GetEntryFee();
  CloseAllBut(*menu->vsResultGroup1v1Ctr);
  // The request and the loss of the connection both arrive before the result page is shown. The
  // page therefore has to learn from stored state, when it opens, that the request is no longer
  // valid.
  GameState::Instance().M_SceneState = SceneState::PLAY;  // the winner still sees the table
  CCReMatchResponse request;
  request.mutable_status()->set_status(Var::STATUS_OK);
  NetMgr::Instance().messages.Simulate(request);
  NetMgr::Instance().onDisConnect.Invoke();
  GameState::Instance().M_SceneState = SceneState::MENU;
  menu->vsResultGroup1v1Ctr->ShowIn(/*duration=*/0.1f);
  stage.seconds(15);  // until the page has shown everything
  const ResultPage& page = *stage.find("result")->allBelow<ResultPage>().at(0);
  EXPECT_FALSE(page.accept->activeSelf()) << "nobody would answer";
  EXPECT_TRUE(page.back->activeSelf());
}

TEST_F(MenuScreenTest, TheNextRoundFollowsTheBracketOfTheServer) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(Var::TYPE_8BALL_TOUR_START_ID));
  const auto seatPlayers = [&](size_t table, int state) {
    // A table holds two seats, bound by reference so that the bracket itself is changed. The
    // opponent's id is the table's number as text, which lets a match be recognised by its
    // opponent.
    auto& [self, other] = data.netData.tourData.tourRoomDatas[table];
    self.isValid = self.isSelf = other.isValid = true;
    other.id = std::to_string(table);
    self.inRoomState = other.inRoomState = state;
  };
  // In the old bracket, the player is still in the first round. The next match may arrive before the new
  // bracket.
  seatPlayers(0, Var::TOUR_PLAYE_STATE_PLAYING);
  // Names the opponent of the second round before that table has players, as when the match
  // arrives ahead of the bracket.
  data.poolData.opponentData.id = std::to_string(kSecondRoundTable);
  auto& bracket = *menu->tourVsMatchGroupCtr;
  const struct {
    const char* what;
    int countedRound;  // `tourTurn`, as this game has counted; the second round is 1
    bool hasWon;       // in the last result; a result doesn't name its match, so it may be of another match
  } cases[] = {
      {"as counted", 1, true}, {"a win counted twice", 2, true}, {"a loss in another match", 1, false}};
  for (const auto& [what, countedRound, hasWon] : cases) {
    // Empties the second table again, because the case before has filled it and the screen would
    // know the next table too early.
    data.netData.tourData.tourRoomDatas[kSecondRoundTable] = {};
    data.poolData.tourTurn = countedRound;
    bracket.ShowIn(/*duration=*/0.1f);
    bracket.ResumeEnter(hasWon);
    data.netData.matchState = MatchState::SUCCESS;
    stage.seconds(1);
    EXPECT_EQ(data.poolData.tourTurn, countedRound) << what << ": the next table is not known yet";
    seatPlayers(kSecondRoundTable, Var::TOUR_PLAYER_STATE_WAITTING);
    stage.seconds(3);
    // The server's seats decide, not the count. In the second case `tourTurn` is 2, which alone
    // would mean round 3, but the player sits at a second-round table.
    EXPECT_EQ(bracket.round->text, "Round 2") << what;
    EXPECT_TRUE(bracket.tables[kSecondRoundTable]->light->node().activeSelf()) << what;
  }
  for (const bool hasWon : {false, true}) {
    // Rounds count from 0, so 3 means that rounds 0, 1 and 2 are over.
    data.poolData.tourTurn = 3;  // all rounds
    bracket.ResumeEnter(hasWon);
    stage.seconds(2);
    EXPECT_TRUE(bracket.backBtn->activeSelf())
        << "no match follows the final, so the player must be able to leave; won: " << hasWon;
  }
}

/// Shows the bracket after a reconnection: the player has won the first round and waits for the next match.
class BracketTest : public MenuScreenTest {
 protected:
  BracketTest() {
    messages.SetScene(NetScene::Menu);
    match.SetVsModeData(VsModeData::GetVsModeDataById(Var::TYPE_8BALL_TOUR_START_ID));
    // The second round, as rounds count from 0.
    match.tourTurn = 1;
    bracket.ShowIn(/*duration=*/0.1f);
    bracket.ResumeEnter(/*hasWon=*/true);
  }
  // The opponent's id "x" belongs to no seat in the bracket, so the round can't be taken from the
  // tables and has to follow from the count.
  void ReceiveNextMatch() {
    CCNewMatchResponse found;
    found.set_result(Var::RESULT_OK);
    found.set_room_type(Var::TYPE_8BALL_TOUR_START_ID);
    found.mutable_opponent_info()->set_id("x");
    messages.Simulate(found);
  }
  /// Sends the result that follows when the opponent leaves.
  void ReceiveVictory() {
    CCWinResponse won;
    won.mutable_status()->set_status(Var::STATUS_OK);
    won.set_is_win(true);
    messages.Simulate(won);
  }

  MessageTable& messages = NetMgr::Instance().messages;
  PoolData& match = GameData::Instance().poolData;
  // These references are bound before the constructor body runs, and `menu` is already set by then
  // because the base class is built first.
  TourVsMatchGroupCtr& bracket = *menu->tourVsMatchGroupCtr;
};

TEST_F(BracketTest, AWinDuringTheLoginContinuesTheTournament) {
  auto& scene = Node::create("scene").add<MenuSceneCtr>();
  ReceiveNextMatch();
  ReceiveVictory();
  stage.seconds(0.5f);
  // The win came while the bracket was waiting, so this call has to move on from round 2 to round
  // 3. It also uses up that win: the next call finds nothing to continue and must offer the way
  // out.
  scene.CheckAndHandleResumeGame();
  EXPECT_EQ(bracket.round->text, "Round 3");
  EXPECT_FALSE(bracket.backBtn->activeSelf());
  scene.CheckAndHandleResumeGame();
  EXPECT_TRUE(bracket.backBtn->activeSelf())
      << "after a login without a tournament, the player must be able to leave";
}

TEST_F(BracketTest, ATournamentThatTheGameDoesNotKnowIsNotResumed) {
  auto& scene = Node::create("scene").add<MenuSceneCtr>();
  CCCurPlayGameState offered;
  offered.set_is_tour(true);
  // An id for which the game has no tournament. The state below says that the player has won, so
  // without a check of the id the bracket would go on to wait for another round.
  offered.set_room_type(999);
  offered.mutable_pvp_state()->mutable_syncdata()->set_game_state(SyncData::kWon);
  GameData::Instance().netData.playGameStateData.Update(offered);
  scene.CheckAndHandleResumeGame();
  EXPECT_TRUE(bracket.backBtn->activeSelf()) << "the bracket waits for a match that can't begin";
}

TEST_F(BracketTest, AResultDoesNotCancelTheMatchOfTheNextRound) {
  const auto& data = GameData::Instance().netData;
  // The opponent leaves the first match. The match of the round after that arrives before the result.
  ReceiveNextMatch();
  // Two matches are now open. Results carry no match name, so they must be counted off in order of
  // arrival: the first leaves one match open, and the second leaves none.
  ReceiveNextMatch();
  ReceiveVictory();
  EXPECT_TRUE(data.MatchSuccess()) << "this result belongs to the first match";
  ReceiveVictory();
  EXPECT_FALSE(data.MatchSuccess()) << "this result belongs to the last match";
}
}  // namespace
