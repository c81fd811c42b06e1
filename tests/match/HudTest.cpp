#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "core/CoreTypes.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/records/SettingData.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/io/Files.h"
#include "engine/io/Sound.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiTypes.h"
#include "match/MatchStates.h"
#include "match/MatchTypes.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayDragPanelCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "platform/Platform.h"
#include "support/Folder.h"
#include "support/HttpsServer.h"
#include "ui/GameState.h"
#include "ui/UiCoreTypes.h"

namespace {
/// A match of two players at this device, with its controls. Player 0 has the turn.
class Hud : public testing::Test {
 protected:
  Hud() {
    addEngineTypes();
    if (!types().find("ScreenAdaptor")) addCoreTypes(types());
    if (!types().find("UIMgr2D")) addUiTypes();
    if (!types().find("PoolCtr")) addMatchTypes();
    GameData::Restart();
    instantiate("scene/Table");
    Node& ui = Node::create("UI");
    ui.add<UIRoot>();
    instantiate("match/Hud", &ui);
    hud = PlayPanelCtr::Instance();
    auto& scene = *PlaySceneCtr::Instance();
    scene.Enter();
    scene.StartGame();
    scene.poolCtr->SetHud(hud);
    hud->_Reset();
    stage.steps(10);  // until the controls are in place
  }
  ~Hud() override {
    scenes().clear();
    GameState::Instance().Reset();
    GameData::Restart();
  }
  /// Touches only reach the controls if there is a camera.
  void addCamera() {
    hud->node().parent()->add<Panel>();
    Node& eye = Node::create("eye");
    eye.setZ(-100);
    Camera& camera = eye.add<Camera>();
    camera.orthographic = true;
    camera.order = 50;
    camera.layers = {"Default", "UI"};
  }
  /// Size of a pixel on a screen with 720 lines, in pixels of this screen. The power bar's distances are
  /// defined for such a screen.
  static float barPixel() { return surfaceSize().y / 720; }
  /// Pixels per design unit. The design is 480 units high.
  static float unit() { return surfaceSize().y / 480; }
  /// Steps for which a finger stays down: so short that it taps, or so long that it corrects the aim.
  static constexpr int kTapSteps = 8, kSlowSteps = 20;
  int& nextTip() { return GameData::Instance().settingData.helpItemTipId; }

  Folder folder;
  Stage stage;
  PlayPanelCtr* hud;
};

TEST_F(Hud, ThePowerFollowsTheFingerWithinItsLimits) {
  // A full pull has 200 `barPixel`. The 12 before them don't count, because a thumb may roll.
  ForceCtr& bar = *hud->forceCtr;
  bar.OnPress(/*down=*/true);
  // How far the finger moves from its last position, and the force that the bar then shows. A move beyond the
  // full pull, 212 below the start, doesn't count. {20, 0} leaves the finger 6 above its start. So after the
  // last move it is 13.5 below the start, and 1.5 of them count.
  const std::pair<float, float> pulls[] = {{-10, 0},     {-102, 0.5f}, {-300, 1},        {50, 0.75f},
                                           {148, 0.01f}, {20, 0},      {-19.5f, 0.0075f}};
  for (auto [distance, force] : pulls) {
    bar.OnDrag({0, distance * barPixel()});
    EXPECT_NEAR(bar.Force(), force, 1e-5) << distance;
    EXPECT_EQ(PlaySceneCtr::Instance()->poolCtr->aim.pull, bar.Force()) << "the cue must follow the bar";
  }
  bar.OnPress(/*down=*/false);
  EXPECT_TRUE(PlaySceneCtr::Instance()->poolCtr->IsWaittingState())
      << "a pull that was taken back must not shoot, even if a little of it is left";

  bar.OnPress(/*down=*/true);
  bar.OnDrag({0, -60 * barPixel()});
  bar.OnPress(/*down=*/false);
  EXPECT_EQ(bar.Force(), 0);
  EXPECT_TRUE(PlaySceneCtr::Instance()->poolCtr->IsRunningState());
}

TEST_F(Hud, MovingUpThePowerBarAndBackDoesNotShoot) {
  addCamera();
  const Vec2 start = Touch::pixelOf(*hud->forceCtr->node().get<Widget>());
  // Moves a finger to these heights above its start, in design units. Returns whether this has shot.
  const auto pull = [&](std::initializer_list<float> heights) {
    touch().fingerDown(start);
    for (float height : heights) {
      touch().fingerMove(start + Vec2(0, height * unit()));
      stage.steps();
    }
    touch().fingerUp(start + Vec2(0, *std::rbegin(heights) * unit()));
    stage.steps();
    return PlaySceneCtr::Instance()->poolCtr->IsRunningState();
  };
  EXPECT_FALSE(pull({9, 0}));
  EXPECT_FALSE(pull({40, 20, -4}));
  EXPECT_TRUE(pull({20, -60})) << "a pull further down must shoot";
}

TEST_F(Hud, ADoubleClickOnTheSpinDiscKeepsThePoint) {
  addCamera();
  const PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  std::vector<Vec2> chosen;
  for (const int clicks : {1, 2, 3}) {  // the first click chooses the point and closes the disc
    ASSERT_TRUE(stage.tap("view/spin"));
    stage.seconds(1);
    for (int i = 0; i < clicks; ++i) {
      const Vec2 at = surfaceSize() / 2.0f + Vec2(45, 75);  // on the disc, to the right of its middle
      touch().fingerDown(at);
      stage.steps(4);
      touch().fingerUp(at + Vec2(1, 0));  // the finger trembles
      stage.steps(8);
    }
    stage.seconds(1);
    chosen.emplace_back(match.spx, match.spy);
    EXPECT_FALSE(hud->spinCtr->spinBigCtr->node().activeSelf());
  }
  EXPECT_GT(chosen[0].x, 0);
  EXPECT_EQ(chosen[1], chosen[0]);
  EXPECT_EQ(chosen[2], chosen[0]);

  ASSERT_TRUE(stage.tap("view/spin"));
  stage.seconds(1);
  ASSERT_TRUE(stage.drag("spinOpen/disc", {300, 0}, /*seconds=*/0.04f));
  EXPECT_NEAR(match.spx, 1, 0.01f) << "after a quick drag, the point must be on the rim";
  EXPECT_NEAR(match.spy, 0, 0.01f);
  EXPECT_TRUE(stage.drag("powerEdge/power", {0, -60}, /*seconds=*/0.2f))
      << "the player must be able to shoot at once";
  EXPECT_TRUE(match.IsRunningState());
}

TEST_F(Hud, TheFineWheelAndTheSpinFollowTheSmallestMove) {
  addCamera();
  const PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  // Drags a control by some pixels. Returns whether this changes the value.
  const auto changes = [&](const Component& control, const auto& value, Vec2 distance) {
    const Vec2 at = Touch::pixelOf(*control.node().get<Widget>());
    touch().fingerDown(at);
    stage.steps();
    const float before = value();
    touch().fingerMove(at + distance);
    stage.steps();
    const float now = value();
    touch().fingerUp(at + distance);
    stage.steps();
    return now != before;
  };
  EXPECT_TRUE(changes(*hud->fineAdjustCtr, [&] { return match.aim.angle; }, {0, 2}));
  ASSERT_TRUE(stage.tap("view/spin"));
  stage.seconds(1);
  EXPECT_TRUE(changes(*hud->spinCtr->spinBigCtr, [&] { return match.spx; }, {2, 0}));
}

TEST_F(Hud, TheAimFollowsTheSmallestMoveAndATapMayRoll) {
  addCamera();
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  PoolCtr& match = *scene.poolCtr;
  // Presses, moves a little (pixels) and lifts. Returns how far the aim has turned before and after the
  // release.
  const auto roll = [&](Vec2 at, Vec2 distance, int steps = kTapSteps) {
    const float before = match.GetAimAngle();
    touch().fingerDown(at);
    stage.steps();
    touch().fingerMove(at + distance);
    stage.steps(steps);
    const float rolled = std::abs(CueAim::ShortestTurn(before, match.GetAimAngle()));
    touch().fingerUp(at + distance);
    stage.steps();
    return std::pair(rolled, std::abs(CueAim::ShortestTurn(before, match.GetAimAngle())));
  };
  const Vec2 above = match.CueBallPixel() + Vec2(0, surfaceSize().y / 4);
  const auto [rolled, tapped] = roll(above, {3, 0});
  EXPECT_GT(rolled, 0.1f);
  EXPECT_LT(rolled, 5);
  EXPECT_NEAR(tapped, 90, 2) << "the release must count as a tap, which aims at the finger";
  EXPECT_LT(roll(match.CueBallPixel() + Vec2(100, 0), {0, 3}, kSlowSteps).second, 5)
      << "a slow small move must not count as a tap";

  scene.OnSwitchView();
  stage.seconds(1);
  EXPECT_GT(roll(surfaceSize() / 3.0f, {3, 0}).first, 0.1f)
      << "the aim must also follow in the view behind the cue";
  stage.seconds(3);         // until the view has stopped turning
  match.aim.shown = false;  // as before a ball in hand is placed
  EXPECT_LT(roll(surfaceSize() / 3.0f, {3, 0}).first, 0.01f)
      << "a small move must not end the placing of the ball in hand";
  match.aim.shown = true;

  // Only the 8 is left, so the player has to call a pocket.
  for (auto& ball : match.M_PoolTable().balls)
    if (ball.id != 0 && ball.id != 8) ball.OnPottedOver();
  match.GameRoundState().rule = pool::PoolRule::POCKET8BALL;
  match.GameRoundState().campstate = pool::PoolRule::CAMP_STATE_STRIP_COLOR;
  match.pocketCall.HandleTargetPocketPick();
  ASSERT_TRUE(match.pocketCall.NeedShowTargetPocketTip());
  stage.seconds(1);
  int testedPockets = 0;
  for (int id = 0; id < 6 && match.pocketCall.CalledPocket() == -1; ++id) {
    const Vec2 pocket = TableView::pocketPosition(id);
    const Vec3 at = scene.CurrentCamera().worldToScreen({pocket.x, 4, pocket.y});
    // Pockets that are out of sight or behind the controls can't be called.
    if (at.x < surfaceSize().x / 5 || at.x > surfaceSize().x * 0.8f || at.y < 0 || at.y > surfaceSize().y)
      continue;
    ++testedPockets;
    roll(Vec2(at), {3, 0});
    EXPECT_EQ(match.pocketCall.CalledPocket(), id);
  }
  EXPECT_GT(testedPockets, 0);
}

TEST_F(Hud, AShortDragAfterACorrectionByTheWheelIsNoTap) {
  addCamera();
  PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  const Vec2 table = match.CueBallPixel() + Vec2(0, 120) * unit();
  const Vec2 wheel = Touch::pixelOf(*hud->fineAdjustCtr->node().get<Widget>());
  constexpr int kLeft = 1, kRight = 2;  // thumbs
  touch().fingerDown(table, kLeft);
  stage.steps();
  touch().fingerMove(table + Vec2(40, 0) * unit(), kLeft);
  stage.seconds(0.4f);
  touch().fingerDown(wheel, kRight);  // the other thumb corrects the aim
  touch().fingerMove(wheel + Vec2(0, 30) * unit(), kRight);
  touch().fingerUp(wheel + Vec2(0, 30) * unit(), kRight);
  stage.steps();
  const float aimed = match.GetAimAngle();
  touch().fingerMove(table + Vec2(50, 0) * unit(), kLeft);
  touch().fingerUp(table + Vec2(50, 0) * unit(), kLeft);
  stage.steps();
  EXPECT_NEAR(CueAim::ShortestTurn(aimed, match.GetAimAngle()), 0, 5) << "a short drag was taken for a tap";
}

TEST_F(Hud, TwoThumbsCanAimAndPullWithoutLifting) {
  addCamera();
  PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  enum { Table, Wheel, Bar };  // where a thumb is; also the id of its touch
  Vec2 positions[] = {match.CueBallPixel() + Vec2(0, 120) * unit(),
                      Touch::pixelOf(*hud->fineAdjustCtr->node().get<Widget>()),
                      Touch::pixelOf(*hud->forceCtr->node().get<Widget>())};
  const auto put = [&](int thumb) {
    touch().fingerDown(positions[thumb], thumb);
    stage.seconds(0.4f);
  };
  const auto lift = [&](int thumb) {
    touch().fingerUp(positions[thumb], thumb);
    stage.steps();
  };
  // Drags a thumb. Returns how far this turns the aim, in degrees.
  const auto drag = [&](int thumb, Vec2 designUnits) {
    const float before = match.GetAimAngle();
    for (int i = 0; i < 4; ++i) {
      touch().fingerMove(positions[thumb] += designUnits * unit() / 4.0f, thumb);
      stage.steps();
    }
    stage.seconds(0.4f);
    return std::abs(CueAim::ShortestTurn(before, match.GetAimAngle()));
  };

  put(Table);
  put(Wheel);
  for (int i = 0; i < 2; ++i) {
    EXPECT_GT(drag(Wheel, {0, 30}), 0);
    EXPECT_GT(drag(Table, {40, 0}), 1);
  }
  lift(Wheel);
  lift(Table);

  put(Bar);
  put(Table);
  EXPECT_GT(drag(Table, {-40, 0}), 1) << "a thumb that rests on the power bar must not block the aim";
  drag(Bar, {0, -60});
  EXPECT_GT(match.aim.pull, 0);
  EXPECT_EQ(drag(Table, {40, 0}), 0) << "the aim must not change while the cue is pulled";
  lift(Table);
  const float aimed = match.GetAimAngle();
  touch().fingerDown(positions[Table] - Vec2(0, 200) * unit(), Table);
  touch().fingerUp(positions[Table] - Vec2(0, 200) * unit(), Table);
  stage.steps();
  EXPECT_EQ(match.GetAimAngle(), aimed) << "a tap must not change the aim while the cue is pulled";
  lift(Bar);
  EXPECT_TRUE(match.IsRunningState());
}

TEST_F(Hud, AFingerOnThePowerBarBeforeTheTurnCanPullInTheTurn) {
  ForceCtr& bar = *hud->forceCtr;
  PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  match.computerPlaysBoth = true;  // the computer's turn
  bar.OnPress(/*down=*/true);
  bar.OnDrag({0, -100 * barPixel()});
  EXPECT_EQ(bar.Force(), 0);
  match.computerPlaysBoth = false;
  bar.OnDrag({0, -112 * barPixel()});  // half of a full pull (200), and the first 12, which don't count
  EXPECT_NEAR(bar.Force(), 0.5f, 1e-5);
  bar.OnPress(/*down=*/false);
  EXPECT_TRUE(match.IsRunningState());
}

TEST_F(Hud, APullThatTheClockEndsDoesNotShootForTheNextPlayer) {
  ForceCtr& bar = *hud->forceCtr;
  PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  const auto pull = [&] { bar.OnDrag({0, -100 * barPixel()}); };
  bar.OnPress(/*down=*/true);
  pull();
  ASSERT_GT(match.aim.pull, 0);
  GameData::Instance().runningData.roundTime = 0;
  stage.steps();
  ASSERT_FALSE(match.IsSelfTurn());
  pull();  // the finger is still moving
  bar.OnPress(/*down=*/false);
  EXPECT_TRUE(match.IsWaittingState());

  bar.OnPress(/*down=*/true);
  pull();
  bar.OnPress(/*down=*/false);
  EXPECT_TRUE(match.IsRunningState()) << "the next player must be able to shoot";
}

TEST_F(Hud, ASmallMoveOnAControlDoesNotEndThePlacingOfTheBallInHand) {
  addCamera();
  PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  for (const Node* control : {&hud->fineAdjustCtr->node(), &hud->forceCtr->node()}) {
    match.computerPlaysBoth = true;  // the computer's turn
    const Vec2 at = Touch::pixelOf(*control->get<Widget>());
    touch().fingerDown(at);
    stage.steps();
    match.computerPlaysBoth = false;
    match.GameRoundState().isFreeBall = true;
    match.tableTouch.StartTurn();
    ASSERT_FALSE(match.aim.shown);
    touch().fingerMove(at - Vec2(0, 2));  // pixels
    stage.steps();
    EXPECT_FALSE(match.aim.shown) << control->name();
    touch().fingerMove(at - Vec2(0, 60));
    stage.steps();
    EXPECT_TRUE(match.aim.shown) << control->name();
    touch().cancelPresses();
  }
}

TEST_F(Hud, ATapOnAnAdDoesNotAim) {
  const auto angle = [] { return PlaySceneCtr::Instance()->poolCtr->GetAimAngle(); };
  PlayDragPanelCtr& table = *hud->node().find("table")->get<PlayDragPanelCtr>();
  const auto press = [&](Vec2 dragDistance) {
    table.OnPress(/*down=*/true);
    if (dragDistance != Vec2(0)) table.OnDrag(dragDistance);
    table.OnPress(/*down=*/false);
  };
  table.isOnAd = [](Vec2) { return true; };
  const float before = angle();
  press({0, 0});
  EXPECT_EQ(angle(), before);
  press({0, 40});
  EXPECT_NE(angle(), before) << "a drag must aim wherever it begins";
  const float turned = angle();
  table.isOnAd = [](Vec2) { return false; };
  press({0, 0});
  EXPECT_NE(angle(), turned);
}

TEST_F(Hud, ATapThatClosesTheMenuOrTheHelpDoesNotAimButTheNextDoes) {
  addCamera();
  const auto angle = [] { return PlaySceneCtr::Instance()->poolCtr->GetAimAngle(); };
  Vec2 at = surfaceSize() * Vec2(0.7f, 0.3f);
  for (const char* opens : {"menu", "helpButton"}) {
    ASSERT_TRUE(stage.tap(opens)) << opens;
    stage.seconds(1);
    at.y += 100;  // so that the taps aim in another direction than the last ones
    const float before = angle();
    const auto tap = [&] {
      touch().fingerDown(at);
      stage.steps(5);
      touch().fingerUp(at);
      stage.seconds(0.4f);
    };
    tap();
    EXPECT_EQ(angle(), before) << opens;
    tap();
    EXPECT_NE(angle(), before) << opens;
    stage.seconds(1);
  }
}

TEST_F(Hud, APocketIsCalledOnReleaseButNotAfterACancel) {
  addCamera();
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  PoolCtr& match = *scene.poolCtr;
  match.pocketPickCtr->ShowAll();
  stage.seconds(0.5f);
  constexpr int kPocket = 4;
  const Vec2 pocket = TableView::pocketPosition(kPocket);
  const auto press = [&] {
    constexpr float kMarkHeight = 4;  // scene units
    touch().fingerDown(scene.CurrentCamera().worldToScreen({pocket.x, kMarkHeight, pocket.y}));
    stage.steps(4);
  };
  press();
  touch().cancelPresses();  // as Esc or a phone call does
  stage.steps(4);
  EXPECT_EQ(match.pocketCall.CalledPocket(), -1);
  press();
  touch().fingerUp(touch().point());
  stage.steps(4);
  EXPECT_EQ(match.pocketCall.CalledPocket(), kPocket);
}

TEST_F(Hud, AControlAlsoTakesTouchesJustBesideIt) {
  addCamera();
  stage.steps();
  constexpr float kMiss = 6;  // design units
  const std::pair<const char*, Vec2> towardTheTable[] = {
      {"powerEdge/power", {-1, 0}},
      {"wheelEdge/wheel", {1, 0}},
      {"view/button", {-1, 0}},
      {"view/spin", {0, 1}},
      {"chat", {1, 0}},
      {"menu", {1, 0}},
      {"helpButton", {-1, 0}},
  };
  for (const auto& [path, direction] : towardTheTable) {
    const Widget& control = *hud->node().find(path)->get<Widget>();
    const Vec2 beside = direction * (control.size / 2.0f + kMiss) * unit();
    EXPECT_EQ(touch().widgetAt(Touch::pixelOf(control) + beside), &control) << path;
  }
}

TEST_F(Hud, HelpTipsFollowEachOtherAndSkipKnownControls) {
  constexpr float kTipTime = 6.7f;  // s: longer than a tip is shown
  hud->ShowHelpTip();
  stage.seconds(kTipTime);
  EXPECT_EQ(nextTip(), Var::HELP_FINEADJUST) << "the first call of ShowHelpTip in a match must show no tip";

  hud->ShowHelpTip();
  EXPECT_TRUE(hud->helpInfoGroupCtr->items[Var::HELP_FINEADJUST]->node().activeInTree());
  stage.seconds(kTipTime);
  EXPECT_EQ(nextTip(), Var::HELP_SPIN) << "the tip must close by itself";

  // A player who uses a control while its tip is shown also skips the next tip.
  nextTip() = Var::HELP_FINEADJUST;
  hud->ShowHelpTip();
  hud->fineAdjustCtr->OnPress(/*down=*/true);
  EXPECT_EQ(nextTip(), Var::HELP_OPPOSTATE)
      << "a player who uses the wheel doesn't need the tip about the spin";
  EXPECT_FALSE(hud->helpInfoGroupCtr->node().activeSelf());
}

TEST_F(Hud, TheStateOfTheOpponentsConnectionCountsDown) {
  // The match waits 25 s: 10 s with a white bar, and then 15 s with a red one.
  constexpr float kWaitTime = 25;
  OppoNetStateCtr& sign = *hud->oppoNetStateCtr;
  const auto text = [&] { return sign.dsp_UILabel->text; };
  const auto barLength = [&] { return sign.progress_UISprite->fillAmount; };
  hud->UpateUI_OppoNetStateCtr(MatchHud::kReconnecting, kWaitTime);
  EXPECT_FALSE(sign.M_IsVisible()) << "an offline match must show no connection";

  GameData::Instance().poolData.isNetVs = true;
  hud->UpateUI_OppoNetStateCtr(MatchHud::kReconnecting, kWaitTime);
  EXPECT_EQ(text(), "Reconnecting...");
  stage.seconds(5);
  EXPECT_NEAR(barLength(), 0.5f, 0.02f);
  stage.seconds(6);
  EXPECT_EQ(text(), "Offline...");
  EXPECT_NEAR(barLength(), 14 / 15.0f, 0.02f);
  hud->UpateUI_OppoNetStateCtr(MatchHud::kConnected, /*leftTime=*/0);
  stage.seconds(1);
  EXPECT_FALSE(sign.M_IsVisible());

  // The red bar starts with its full 15 s, even if the match waits for a shorter time.
  hud->UpateUI_OppoNetStateCtr(MatchHud::kOffline, /*leftTime=*/5);
  stage.seconds(1);
  EXPECT_NEAR(barLength(), 14 / 15.0f, 0.02f);

  hud->UpateUI_OppoNetStateCtr(MatchHud::kConnected, /*leftTime=*/0);
  hud->UpateUI_OppoNetStateCtr(MatchHud::kReconnecting, kWaitTime);
  stage.seconds(1);
  EXPECT_TRUE(sign.M_IsVisible()) << "a new interruption must show the sign again while it closes";
}

TEST_F(Hud, TheOpponentsControlsCloseWhenAConnectionIsLost) {
  PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  const auto hasOpenControl = [&] {
    return hud->spinCtr->spinBigCtr->node().activeSelf() || hud->forceCtr->powerObj->node().activeSelf();
  };
  GameData::Instance().poolData.isNetVs = true;
  match.GameRoundState().currentPlayer = 1;
  const std::function<void()> ends[] = {
      [&] { hud->UpateUI_OppoNetStateCtr(MatchHud::kReconnecting, /*leftTime=*/25); },
      [&] { match.ChangeState(MatchStates::ReLogin()); },
  };
  for (const auto& end : ends) {
    hud->Oppo_OpenSpin();
    hud->Oppo_Pull(0.5f);
    ASSERT_TRUE(hasOpenControl());
    end();
    EXPECT_FALSE(hasOpenControl());
  }
}

TEST_F(Hud, TheMenuClosesWhenTheMatchEnds) {
  hud->OnSetting();
  stage.steps(60);
  PlaySceneCtr::Instance()->poolCtr->ChangeState(MatchStates::GameEnd());
  stage.steps(60);
  EXPECT_FALSE(hud->settingSubPanelCtr->node().activeSelf());
  GameData::Instance().poolData.isNetVs = true;
  hud->OnSetting();
  EXPECT_FALSE(hud->settingSubPanelCtr->node().activeSelf())
      << "the menu must not open while the result is awaited";
}

TEST_F(Hud, TheBannerDoesNotRepeatItsLastText) {
  const auto& banner = *hud->playTip;
  hud->DismissRuleTips();
  stage.steps(60);
  hud->AddRuleTip("Ann's breaking");
  stage.steps(60);
  hud->AddRuleTip("Ann's breaking");  // her turn begins
  stage.steps(200);
  EXPECT_FALSE(banner.bg->node().activeSelf()) << "the second tip has kept the banner open";
}

TEST_F(Hud, AllPraiseIsShownWhileThePlayerAimsAgain) {
  pool::RoundState shot;
  shot.nInOne = 2;  // balls potted by one shot
  shot.bankShot = true;
  shot.combo = 3;
  const auto reads = [&] {
    const Label& praise = *hud->potEffectView->label;
    return praise.node().activeSelf() ? praise.text : "";
  };
  touch().fingerDown(surfaceSize() / 2.0f);  // the finger rests there while the praise appears
  stage.steps(2);
  hud->ShowPots(shot);
  stage.steps(30);
  EXPECT_EQ(reads(), "2 IN 1");
  touch().fingerUp(surfaceSize() / 2.0f);
  stage.steps(2);
  touch().fingerDown(surfaceSize() / 2.0f);
  stage.steps(2);
  EXPECT_EQ(reads(), "BANK SHOT") << "a new touch must end the first praise early";
  stage.steps(70);
  EXPECT_EQ(reads(), "COMBO 3");
  stage.steps(70);
  EXPECT_EQ(reads(), "");
  touch().fingerUp(surfaceSize() / 2.0f);
}

TEST_F(Hud, PraiseEndsWithTheMatch) {
  pool::RoundState shot;
  shot.nInOne = 2;
  shot.combo = 2;
  hud->ShowPots(shot);
  stage.steps();
  takeStartedSounds();  // forgets the earlier sounds
  hud->Exit();
  stage.seconds(3);
  EXPECT_EQ(takeStartedSounds(), std::vector<std::string>()) << "the praise was heard after the match";
}

TEST_F(Hud, TheOpponentsSpinDiscReopensAndCanBeClosed) {
  GameState::Instance().M_PlayState = PlayState::EMPTY;  // the match stands still, so it can't close the disc
  GameData::Instance().poolData.isNetVs = true;
  PlaySceneCtr::Instance()->poolCtr->GameRoundState().currentPlayer = 1;
  SpinBigCtr& disc = *hud->spinCtr->spinBigCtr;
  hud->Oppo_OpenSpin();
  stage.steps(60);
  hud->Oppo_CloseSpin();
  stage.steps(5);
  hud->Oppo_OpenSpin();
  stage.steps(60);
  EXPECT_TRUE(disc.node().activeSelf()) << "the disc must reopen although it was still closing";
  disc.bg_UISprite->node().get<SpinBigBgCtr>()->OnPress(/*down=*/false);  // a tap beside the disc ends
  stage.steps(60);
  EXPECT_FALSE(disc.node().activeSelf()) << "the disc must close, because it covers the menu button";
}

TEST_F(Hud, TheCountdownOfTheLastSecondsFollowsTheClock) {
  RunningData& running = GameData::Instance().runningData;
  const auto isCountdownShown = [&] { return hud->leftTimeTipCtr->node().activeSelf(); };
  running.roundTime = 4.5f;  // s
  stage.steps(30);
  EXPECT_TRUE(isCountdownShown());
  hud->OnHelp();          // a dialog stops the clock
  running.curPlayId = 1;  // a shot that was still running passes the turn
  stage.steps(600);
  EXPECT_FALSE(isCountdownShown());
  EXPECT_TRUE(hud->roleGroupCtr->playRole2Ctr->bar->activeSelf());
  PlaySceneCtr::Instance()->ClosePanel(*hud->helpInfoGroupCtr);
  stage.steps(30);
  EXPECT_TRUE(isCountdownShown());
}

TEST_F(Hud, TheOpponentsDownloadedAvatarIsShown) {
  struct PictureHost : Host {
    std::string address;
    std::optional<HostValue> Call(std::string_view method, std::span<const HostValue>) override {
      if (method == "internalGetWebAddr") return address;
      return {};
    }
  };
  ASSERT_TRUE(writePng({40, 40, std::vector<uint8_t>(40 * 40 * 4, 255)}, folder.path / "face.png"));
  HttpsServer server(
      [&](auto&) { return HttpsServer::Answer{*readFile((folder.path / "face.png").string())}; });
  auto host = std::make_unique<PictureHost>();
  host->address = server.Url("");
  Platform::Init(std::move(host));

  PoolData& match = GameData::Instance().poolData;
  match.isNetVs = true;
  match.opponentData.id = match.opponentData.faceBookId = "78";
  match.opponentData.other_data.linkFacebookState = true;
  hud->_Reset();
  const auto& shown = hud->roleGroupCtr->playRole2Ctr->face->texAvatar->texture;
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  while (!shown && std::chrono::steady_clock::now() < end) {
    stage.steps(1);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_TRUE(shown);
  Platform::Init();
}
}  // namespace
