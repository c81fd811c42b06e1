#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <glm/geometric.hpp>
#include <optional>
#include <span>

#include "core/sound/SoundManager.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "engine/io/Sound.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTypes.h"
#include "match/MatchStates.h"
#include "match/MatchTypes.h"
#include "match/PlaySceneCtr.h"
#include "pool/PoolAIBase.h"
#include "support/Allocations.h"

namespace {
using pool::PoolRule;

/// For Camera::widest. The tests' screen is 5:3. With this value it shows only 82 % of the usual height, like
/// a phone's screen of 19.5:9.
constexpr float kWideScreen = 0.82f * 5 / 3;
constexpr int k2D = PlaySceneCtr::kViewState2D, k3D = PlaySceneCtr::kViewState3D;
/// A point near the upper right corner, relative to the size of the screen. A drag that begins there turns
/// the 3D view.
constexpr Vec2 kBesideTable{0.9f, 0.9f};

/// Records what the match shows to the player.
struct RecordingHud : MatchHud {
  std::vector<std::string> texts;
  std::string banner;  // the rule tip that is still visible
  int resultsShown = 0;
  std::optional<bool> wasTutorialBallPotted;
  PushOut pushOut = PushOut::Hidden;
  bool asksForPocket = false;
  int helpTipsShown = 0;
  bool isHandVisible = true;  // the hand beside the cue ball is visible

  void AddRuleTip(std::string_view text) override { banner = texts.emplace_back(text); }
  void DismissRuleTips() override { banner.clear(); }
  void AddTip(std::string_view text, Color) override { texts.emplace_back(text); }
  void UpdatePushOut(PushOut state, bool) override { pushOut = state; }
  void ShowSelectPocket() override { asksForPocket = true; }
  void CloseSelectPocket() override { asksForPocket = false; }
  void ShowResult() override { resultsShown++; }
  void ShowHelpTip() override { helpTipsShown++; }
  void SetFreeBallHandVisible(bool visible, Vec2) override { isHandVisible = visible; }
  bool MayShowHelpTipBeforeEachShot() const override { return false; }
  void OnTutorialShot(bool potted) override { wasTutorialBallPotted = potted; }
};

/// The scene of the match, without a window and without controls. The tests act as the finger.
class Match : public testing::Test {
 protected:
  Match() {
    addEngineTypes();
    if (!types().find("PoolCtr")) addMatchTypes();
    GameData::Restart();
    instantiate("scene/Table");
    scene = PlaySceneCtr::Instance().get();
    match = scene->poolCtr.get();
  }
  ~Match() override {
    scenes().clear();
    GameState::Instance().Reset();
    GameData::Restart();
  }

  static constexpr int kComputer = 1;       // player id; the player at this device is 0
  enum class Opponent { Human, Computer };  // Human: at the same device
  void startMatch(int poolType, Opponent opponent) {
    auto& data = GameData::Instance().poolData;
    data.isOpponentAI = opponent == Opponent::Computer;
    data.poolType = poolType;
    scene->Enter();
    scene->StartGame();
    match->SetHud(&hud);
    stage.steps();
  }
  /// Brings the match to the next turn by a time-out.
  void passTurn() {
    const int player = match->CurPlayId();
    GameData::Instance().runningData.roundTime = 0;
    stage.steps();
    EXPECT_NE(match->CurPlayId(), player);
  }
  /// Makes the break count as over: the ball in hand may then be placed anywhere.
  void endBreak() { match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN; }
  /// Lets the same player shoot again.
  void continueTurn() { static_cast<pool::RuleListener&>(*match).OnContinueTurn(); }
  /// Positions are those of the simulation: mm, x along the table.
  void placeBall(int ball, float x, float y) { match->M_PoolTable().balls[size_t(ball)].SetPosition(x, y); }
  /// Removes all other balls.
  void keepBalls(std::initializer_list<int> ids) {
    for (auto& ball : match->M_PoolTable().balls)
      if (std::find(ids.begin(), ids.end(), ball.id) == ids.end()) ball.OnPottedOver();
  }
  /// Returns where a point of the scene is on the screen. Scene units are 10 mm: x along the short side of
  /// the table, y up, z along the long side. The middle of a ball is at y = 3.
  Vec2 pixel(Vec3 world) const { return scene->CurrentCamera().worldToScreen(world); }
  void tap(Vec2 point) {
    scene->OnPlayDragPanel_TouchDown(point);
    scene->OnPlayDragPanel_QuickTap(point);
    scene->OnPlayDragPanel_TouchUp(point);
  }
  void dragCueBall(Vec2 pixels) {
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
    scene->OnPlayDragPanel_Drag(pixels);
    stage.steps(60);
    scene->OnPlayDragPanel_TouchUp({});
  }
  const pool::PoolBall& cueBall() const { return match->M_PoolTable().balls[0]; }

  Stage stage;
  RecordingHud hud;
  PlaySceneCtr* scene;
  PoolCtr* match;
};

TEST_F(Match, ComputersFinishAHundredMatches) {
  int won[2] = {};
  for (int i = 0; i < 100; ++i) {
    match->computerPlaysBoth = true;
    startMatch(i % 2 ? PoolType::NINEBALL : PoolType::EIGHTBALL, Opponent::Computer);
    const int results = hud.resultsShown;
    constexpr int kStepsPerMinute = 60 * 60;
    for (int minutes = 0; minutes < 60 && !match->IsGameEndState(); ++minutes) stage.steps(kStepsPerMinute);
    ASSERT_TRUE(match->IsGameEndState()) << "match " << i;
    EXPECT_EQ(hud.resultsShown, results + 1);
    const auto& running = GameData::Instance().runningData;
    ASSERT_TRUE(running.winId == 0 || running.winId == 1);
    EXPECT_EQ(running.play1Score + running.play2Score, 1);
    won[running.winId]++;
  }
  EXPECT_GT(std::min(won[0], won[1]), 15) << "one player wins nearly always";
}

TEST_F(Match, RunningBallsAllocateNoMemory) {
  // Without a sound device the engine records which sounds were played, and that list would grow.
  const auto isSoundOn = std::exchange(SoundManager::IsSoundOn, [] { return false; });
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  scene->PullCue(1);
  scene->Strick(1);
  stage.steps(30);  // the start of a shot may allocate memory
  const size_t before = allocations;
  stage.steps(120);
  ASSERT_TRUE(match->IsRunningState());
  EXPECT_EQ(allocations, before);
  SoundManager::IsSoundOn = isSoundOn;
}

TEST_F(Match, OnlyTheShooterCanUseTheControls) {
  startMatch(PoolType::EIGHTBALL, Opponent::Computer);
  EXPECT_TRUE(scene->PullCue(0.5f));
  passTurn();
  EXPECT_FALSE(scene->CanResponsePlayUIEvent());
  EXPECT_FALSE(scene->FineAdjustCue({0, 50}));
  match->aim.shown = true;  // otherwise, the ball in hand prevents a shot, too
  scene->Strick(1);
  EXPECT_TRUE(match->IsWaittingState()) << "the player has shot in the computer's turn";
  match->aim.shown = false;

  // The computer looks, places the ball, corrects its aim and pulls. That takes some seconds, but not many.
  float seconds = 0;
  for (; match->IsWaittingState() && seconds < 30; seconds += 0.1f) stage.seconds(0.1f);
  EXPECT_GT(seconds, 4);
  EXPECT_LT(seconds, 12);
}

TEST_F(Match, TheComputerDoesNotLookAtPottedBalls) {
  startMatch(PoolType::EIGHTBALL, Opponent::Computer);
  endBreak();
  match->GameRoundState().currentPlayer = kComputer;
  keepBalls({0, 8});
  placeBall(0, 0, 0);
  placeBall(8, 0, 300);  // at 90 degrees
  continueTurn();
  stage.seconds(1.1f);  // the cue then points at the first ball that the computer looks at
  EXPECT_NEAR(match->GetAimAngle(), 90, 1);
}

TEST_F(Match, TheCueFollowsTheFinger) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  const Vec3 ball = match->CueBall();
  keepBalls({0, 8});
  const auto pointAt = [&](float angle) { return pixel(ball + CueAim::Direction(angle) * 40.0f); };
  constexpr float kLastAngle = -135;
  for (const float angle : {30.0f, 90.0f, kLastAngle}) {
    tap(pointAt(angle));
    EXPECT_NEAR(match->GetAimAngle(), angle, 0.01f);
    stage.steps();
    tap(match->CueBallPixel() + Vec2(4, 2));
    EXPECT_NEAR(match->GetAimAngle(), angle, 0.01f) << "a tap on the cue ball must not change the aim";
  }
  // A finger that moves by ten degrees around the ball turns the cue by ten, or by five when it aims at a
  // ball.
  const auto sweep = [&](float from, float to) {
    scene->OnPlayDragPanel_TouchDown(pointAt(from));
    scene->OnPlayDragPanel_Drag(pointAt(to) - pointAt(from));
    scene->OnPlayDragPanel_TouchUp({});
    stage.steps();
  };
  sweep(0, 10);
  EXPECT_NEAR(match->GetAimAngle(), kLastAngle + 10, 0.01f);
  placeBall(8, 0, 0);
  tap(pixel({0, ball.y, 0}));
  stage.steps();
  ASSERT_EQ(match->aim.targetBall, 8);
  const float before = match->GetAimAngle();
  sweep(0, 10);
  EXPECT_NEAR(match->GetAimAngle() - before, 5, 0.01f);
}

TEST_F(Match, TheGuideShowsWhereTheCueBallWillGo) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  keepBalls({0, 1});
  placeBall(0, 0, 0);
  placeBall(1, 400, 0);
  constexpr float kContactDistance = 2 * PoolRule::BALL_RADIUS;      // mm, between the balls' centres
  constexpr float kCushion = PoolRule::insideTableCorners.top / 10;  // scene units
  // Returns how far the cue ball's line leads to the side, scene units. `cut`: sine of the angle between the
  // aim and the line through both centres at the contact; 0 is a full hit. The balls are 400 mm apart.
  const auto reach = [&](float cut) {
    match->aim.angle = glm::degrees(std::asin(cut * kContactDistance / 400));
    stage.steps();
    const auto& line = scene->tableView->cueBallLine;
    return line.shown ? std::abs(line.to.x) : 0;
  };
  EXPECT_EQ(reach(0), 0) << "after a full hit, the cue ball must stop";
  EXPECT_LT(reach(0.04f), 25) << "after a nearly full hit, the cue ball must not go far";
  for (const float cut : {0.1f, 0.4f, 0.9f}) EXPECT_GT(reach(cut), kCushion) << cut;
}

TEST_F(Match, AFingerPressedBeforeTheTurnMovesTheCueLikeANewTouch) {
  startMatch(PoolType::EIGHTBALL, Opponent::Computer);
  endBreak();
  keepBalls({0, 8});
  placeBall(8, 800, 400);
  passTurn();  // to the computer
  const auto pointAt = [&](float angle) {
    return pixel(match->CueBall() + CueAim::Direction(angle) * 40.0f);
  };
  const auto drag = [&] {
    const float before = match->GetAimAngle();
    scene->OnPlayDragPanel_Drag(pointAt(100) - pointAt(90));
    return CueAim::ShortestTurn(before, match->GetAimAngle());
  };
  scene->OnPlayDragPanel_TouchDown(pointAt(90));
  passTurn();  // back to the player
  const float turnWithOldTouch = drag();
  scene->OnPlayDragPanel_TouchUp({});
  scene->OnPlayDragPanel_TouchDown(pointAt(90));
  EXPECT_GT(turnWithOldTouch, 1);
  EXPECT_NEAR(turnWithOldTouch, drag(), 0.1f);
}

TEST_F(Match, TheAimPointStaysWhileTheCueBallIsMoved) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  keepBalls({0, 8});
  placeBall(8, 300, 0);
  tap(pixel({0, 3, 30}));
  stage.steps();
  ASSERT_EQ(match->aim.targetBall, 8);
  const Vec2 ghost = scene->tableView->ghost.position;
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  scene->OnPlayDragPanel_Drag({-20, 60});
  stage.steps(30);
  EXPECT_FALSE(match->CueVisible());
  EXPECT_TRUE(scene->tableView->aimLine.shown);
  scene->OnPlayDragPanel_TouchUp({});
  stage.steps();
  EXPECT_TRUE(match->CueVisible());
  EXPECT_EQ(match->aim.targetBall, 8);
  EXPECT_LT(glm::length(scene->tableView->ghost.position - ghost), 0.3f);
}

TEST_F(Match, TheBallInHandStaysWhereItIsAllowed) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  dragCueBall({900, 0});  // far beyond the head string
  EXPECT_NEAR(cueBall().x, PoolRule::freeAreaCorners.right - PoolRule::BALL_RADIUS, 10);
  EXPECT_LE(cueBall().x, PoolRule::freeAreaCorners.right - PoolRule::BALL_RADIUS);
  EXPECT_TRUE(match->CueVisible());

  endBreak();
  passTurn();
  EXPECT_FALSE(match->CueVisible()) << "the cue must stay hidden until the ball is placed";
  placeBall(8, 0, 0);
  dragCueBall(pixel({0, 3, 0}) - match->CueBallPixel());
  EXPECT_TRUE(match->M_PoolRule()->canPut(match->M_PoolTable().balls, 0, cueBall().x, cueBall().y));
  EXPECT_TRUE(match->CueVisible());

  placeBall(0, 975, 480);  // in the jaws of a corner pocket, where a time-out can leave it
  passTurn();
  dragCueBall(pixel({0, 3, -50}) - match->CueBallPixel());
  EXPECT_NEAR(cueBall().x, -500, 10) << "the ball must leave the jaws";
}

TEST_F(Match, ABallTouchedBesideItsMiddleMovesAsFarAsTheFinger) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  const Vec2 beside{15, -15}, before = match->CueBallPixel();
  for (const Vec2 distance : {Vec2(0), Vec2(-30, 60)}) {
    scene->OnPlayDragPanel_TouchDown(before + beside);
    scene->OnPlayDragPanel_Drag(distance);
    stage.steps(30);
    scene->OnPlayDragPanel_TouchUp({});
    EXPECT_LT(glm::length(match->CueBallPixel() - before - distance), 0.1f) << distance.y;
  }
  placeBall(8, cueBall().x, cueBall().y + 2.2f * PoolRule::BALL_RADIUS);  // nearly touches the cue ball
  scene->OnPlayDragPanel_TouchDown(pixel(TableView::ballPosition(match->M_PoolTable().balls[8])));
  EXPECT_FALSE(match->tableTouch.isCarryingBall) << "a finger on another ball must not take the cue ball";
}

TEST_F(Match, ATapCloseToTheBallInHandAimsOnceTheBallIsPlaced) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  const auto tapBeside = [&](Vec3 offset) {
    tap(pixel(match->CueBall() + offset));
    stage.steps();
    return match->GetAimAngle();
  };
  EXPECT_EQ(tapBeside({5, 0, 5}), 0) << "a hand still points at the ball, so the tap must not aim";
  dragCueBall({0, 60});
  const Vec3 ball = match->CueBall();
  for (const Vec3 offset : {Vec3(5, 0, 5), Vec3(-5, 0, 5)}) {
    EXPECT_NEAR(tapBeside(offset), CueAim::AngleOf(offset), 1);
    EXPECT_TRUE(match->CueVisible());
    EXPECT_EQ(match->CueBall(), ball);
  }
}

TEST_F(Match, ABallReleasedWhileItMovesKeepsItsAim) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  const Vec2 home = match->CueBallPixel(), goal = home + Vec2(0, 60);
  float angles[2];                          // index: `quick`
  for (const bool quick : {false, true}) {  // true: the finger lifts before the ball has reached it
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
    scene->OnPlayDragPanel_Drag(goal - match->CueBallPixel());
    if (!quick) stage.steps(30);
    scene->OnPlayDragPanel_TouchUp({});
    stage.steps(2);
    EXPECT_LT(glm::length(match->CueBallPixel() - goal), 0.1f);
    angles[quick] = match->GetAimAngle();
    // Drags the ball back to where it was.
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
    scene->OnPlayDragPanel_Drag(home - match->CueBallPixel());
    stage.steps(30);
    scene->OnPlayDragPanel_TouchUp({});
  }
  EXPECT_GT(std::abs(angles[0]), 1) << "the cue must still point at the same ball";
  EXPECT_NEAR(angles[1], angles[0], 0.01f);
}

TEST_F(Match, AfterAnIllegalBreakTheCuePointsAtTheRackAgain) {
  for (const bool in3D : {false, true}) {
    startMatch(PoolType::EIGHTBALL, Opponent::Human);
    if (in3D) scene->OnSwitchView();
    dragCueBall({0, 60});
    scene->PullCue(0.1f);  // too weak for a legal break
    scene->Strick(0.1f);
    while (!match->IsWaittingState()) stage.steps();
    ASSERT_TRUE(match->IsShowBreakOffArea());
    stage.seconds(2);
    EXPECT_NEAR(match->GetAimAngle(), 0, 0.1f) << in3D;
  }
}

TEST_F(Match, EveryBreakOfAWholeRackScattersIt) {
  const auto shoot = [&](float force) {
    ASSERT_TRUE(match->IsShowBreakOffArea());
    scene->PullCue(force);
    scene->Strick(force);
    while (match->IsRunningState()) stage.steps();
  };
  for (const bool wasRackedAgain : {false, true}) {
    SCOPED_TRACE(wasRackedAgain);
    startMatch(PoolType::EIGHTBALL, Opponent::Human);
    if (wasRackedAgain) {
      shoot(0.17f);  // reaches the rack, but is too weak for a legal break
      ASSERT_FALSE(match->M_PoolTable().isFirstShoot);
      placeBall(8, 900, 405);
      placeBall(0, 800, 305);
      stage.steps();
      match->PointCue(45);
      shoot(0.3f);  // pots the 8
    } else {
      shoot(0.03f);  // doesn't reach the rack
    }
    const auto rack = match->M_PoolTable().balls;
    ASSERT_TRUE(std::ranges::all_of(rack, &pool::PoolBall::isAvailable));
    shoot(1);
    float distances = 0;  // mm
    for (size_t i = 1; i < rack.size(); ++i) {
      const pool::PoolBall& ball = match->M_PoolTable().balls[i];
      distances += std::hypot(ball.x - rack[i].x, ball.y - rack[i].y);
    }
    EXPECT_GT(distances / float(rack.size() - 1), 400);
  }
}

TEST_F(Match, NoOtherFingerAimsWhileOneMovesTheBallInHand) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  ASSERT_TRUE(match->tableTouch.isCarryingBall);
  EXPECT_FALSE(scene->FineAdjustCue({0, 30}));
  EXPECT_FALSE(scene->PullCue(0.1f));
  EXPECT_FALSE(match->CueVisible());
}

TEST_F(Match, In3DTheBallInHandCanBeTakenWithAFingertip) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  const auto takes = [&](float beside) {  // distance from the middle of the ball, pixels
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel() + Vec2(0, beside));
    const bool taken = match->tableTouch.isCarryingBall;
    scene->OnPlayDragPanel_TouchUp({});
    return taken;
  };
  for (const float pitch : {18.0f, 80.0f}) {  // a large ball, and a small one
    scene->camera3D->IdealPitch(pitch);
    stage.seconds(3);
    EXPECT_TRUE(takes(23) && takes(-23)) << pitch;
    EXPECT_FALSE(takes(50) || takes(-50)) << pitch;
  }
}

TEST_F(Match, AimingEndsThePlacingOfTheBallInHand) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  endBreak();
  const Vec2 away{200, 0};
  const std::function<void()> waysToAim[] = {
      [&] { tap(match->CueBallPixel() + away); },
      [&] {
        scene->OnPlayDragPanel_TouchDown(match->CueBallPixel() + away);
        scene->OnPlayDragPanel_Drag({0, 30});
        scene->OnPlayDragPanel_TouchUp({});
      },
      [&] {
        scene->FineAdjustCue({0, 30});
      },
      [&] { scene->PullCue(0.1f); },
  };
  for (const bool in3D : {false, true}) {
    if (in3D) scene->OnSwitchView();
    // In the 3D view, a tap doesn't aim.
    for (const auto& aim : std::span(waysToAim).subspan(in3D ? 1 : 0)) {
      passTurn();
      const Vec3 ball = match->CueBall();
      ASSERT_FALSE(match->CueVisible());
      aim();
      stage.steps();
      EXPECT_TRUE(match->CueVisible() && scene->PullCue(0));
      EXPECT_EQ(match->CueBall(), ball);
    }
  }
}

TEST_F(Match, TheHandBesideTheCueBallDisappearsWhenThePlayerAims) {
  for (const int view : {k2D, k3D}) {
    startMatch(PoolType::EIGHTBALL, Opponent::Human);
    scene->OnSwitchView(view);
    hud.isHandVisible = true;
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel() + Vec2(200, 0));
    EXPECT_TRUE(hud.isHandVisible);
    scene->OnPlayDragPanel_Drag({0, 30});
    EXPECT_FALSE(hud.isHandVisible) << view;
  }
}

TEST_F(Match, ATapThatBeganBeforeTheTurnAimsOnlyWithoutABallInHand) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  const Vec2 beside = match->CueBallPixel() + Vec2(200, 100);
  scene->OnPlayDragPanel_TouchDown(beside);
  passTurn();
  const float angle = match->GetAimAngle();
  scene->OnPlayDragPanel_QuickTap(beside);
  scene->OnPlayDragPanel_TouchUp(beside);
  EXPECT_EQ(match->GetAimAngle(), angle);
  EXPECT_FALSE(match->CueVisible())
      << "the tap must not place the ball in hand, which the player has not seen yet";

  match->aim.shown = true;  // as in a turn without the ball in hand
  scene->OnPlayDragPanel_QuickTap(beside);
  EXPECT_NE(match->GetAimAngle(), angle);
}

TEST_F(Match, In3DTheBallInHandRestsWhileTheFingerRests) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView();
  stage.steps(60);
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  scene->OnPlayDragPanel_Drag({60, 0});
  stage.steps(60);
  const float draggedTo = cueBall().y;
  EXPECT_GT(std::abs(draggedTo), 10);
  stage.steps(120);
  EXPECT_NEAR(cueBall().y, draggedTo, 1);
}

TEST_F(Match, ThePocketForTheEightMustBeCalled) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  auto& state = match->GameRoundState();
  state.rule = PoolRule::POCKET8BALL;
  state.campstate = PoolRule::CAMP_STATE_STRIP_COLOR;  // player 1 has the solids, and none is left
  keepBalls({0, 8, 12});
  passTurn();
  const auto pocketPixel = [&](int pocket) {
    return pixel({TableView::pocketPosition(pocket).x, 4, TableView::pocketPosition(pocket).y});
  };
  const auto press = [&](int fromPocket, int toPocket) {
    scene->OnPlayDragPanel_TouchDown(pocketPixel(fromPocket));
    scene->OnPlayDragPanel_TouchUp(pocketPixel(toPocket));
  };
  press(4, 4);
  EXPECT_EQ(state.callPocket_HoleId, -1) << "a press right after the marks appear must not call a pocket";
  dragCueBall({40, 0});  // takes a second; the ball can't be moved before a pocket is called
  EXPECT_TRUE(hud.asksForPocket);
  EXPECT_FALSE(scene->PullCue(0.5f));

  press(2, 5);
  EXPECT_FALSE(scene->PullCue(0.5f)) << "a finger that is lifted at another pocket must not call one";
  scene->OnSwitchView();
  scene->camera3D->IdealYaw(20);
  stage.steps(60);
  EXPECT_NEAR(match->GetAimAngle(), 20, 0.1f) << "the cue must point along the view";
  for (int pocket = 0; pocket < 6; ++pocket) {
    scene->OnPlayDragPanel_TouchDown(pocketPixel(pocket));
    for (const float distance : {30, -30}) scene->OnPlayDragPanel_Drag({distance, 0});  // there and back
    scene->OnPlayDragPanel_TouchUp(pocketPixel(pocket));
  }
  EXPECT_FALSE(scene->PullCue(0.5f)) << "a drag that turns the view must not call a pocket";
  scene->OnSwitchView();
  stage.steps();
  press(4, 4);
  EXPECT_EQ(state.callPocket_HoleId, 4);
  EXPECT_FALSE(hud.asksForPocket);

  const auto& mark = match->pocketPickCtr->tableView->marks[4];
  ASSERT_TRUE(scene->PullCue(0.3f));
  scene->Strick(0.3f);
  stage.steps(30);
  ASSERT_TRUE(match->IsRunningState());
  EXPECT_TRUE(mark.picked) << "during the shot, the player must see which pocket counts";
  while (match->IsRunningState()) stage.steps();
  stage.steps();
  EXPECT_FALSE(mark.picked);
}

TEST_F(Match, TheSoundOfANewTurnDoesNotPlayOverPraise) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  stage.steps(60);  // sounds of the last test may still wait, because only one starts per step
  for (const int combo : {1, 2}) {  // pots in a row; from 2 on, the player is praised
    takeStartedSounds();            // forgets the earlier sounds
    match->GameRoundState().combo = combo;
    continueTurn();
    stage.steps();
    EXPECT_EQ(std::ranges::count(takeStartedSounds(), "newTurn"), combo == 1);
  }
}

TEST_F(Match, AHelpTipAppearsOncePerTurnOfThePlayer) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  passTurn();
  EXPECT_EQ(hud.helpTipsShown, 0) << "no tip may appear in the opponent's turn";
  passTurn();
  EXPECT_EQ(hud.helpTipsShown, 1);
  continueTurn();
  stage.steps();
  EXPECT_EQ(hud.helpTipsShown, 1) << "the second shot of a turn must not show another tip";
}

TEST_F(Match, TheBreakIsAlsoAnnouncedAgainstTheComputer) {
  startMatch(PoolType::EIGHTBALL, Opponent::Computer);
  static_cast<pool::RuleListener&>(*match).SwitchPlayer();
  EXPECT_THAT(hud.texts, testing::ElementsAre("Opponent's turn", "Player two's breaking"));
  match->ChangeState(MatchStates::GameEnd());
  EXPECT_EQ(hud.banner, "") << "the announcement must disappear when the match is over";
}

TEST_F(Match, APushOutAllowsAnyBallAndTheNextPlayerMayPass) {
  startMatch(PoolType::NINEBALL, Opponent::Human);
  auto& state = match->GameRoundState();
  state.campstate = PoolRule::CAMP_STATE_OPEN;
  state.pushOutState = PoolRule::PUSH_OUT_GIVEUP;  // the last shot was a push-out
  const int player = match->CurPlayId();
  match->OnGiveUp();
  EXPECT_NE(match->CurPlayId(), player);
  EXPECT_TRUE(match->IsWaittingState());

  state.pushOutState = PoolRule::PUSH_OUT_START;  // this player may push out
  const float& glow = match->tableView->balls[1].glow;
  stage.seconds(0.5f);
  EXPECT_GT(glow, 0);
  match->OnPushOut();
  EXPECT_EQ(hud.pushOut, MatchHud::PushOut::Running);
  stage.seconds(0.5f);
  EXPECT_EQ(glow, 0) << "no ball may glow, because any ball may be hit first";
  EXPECT_EQ(hud.texts.back(), "Player two: push-out!");
  passTurn();
  EXPECT_EQ(hud.pushOut, MatchHud::PushOut::Hidden) << "a time-out must end the push-out";
}

TEST_F(Match, TheTutorialHoldsTheAimOnceItIsOnTheBall) {
  startMatch(PoolType::TUTORIAL, Opponent::Human);
  const auto& target = match->M_PoolTable().balls[1];
  const auto angleToTarget = [&] {
    return CueAim::AngleOf(TableView::ballPosition(target) - match->CueBall());
  };
  const auto degreesOffTarget = [&] { return CueAim::ShortestTurn(angleToTarget(), match->GetAimAngle()); };
  const auto aimBeside = [&](float degrees) {
    const float angle = angleToTarget() + degrees;
    scene->OnSwitchView(k3D);  // turns the view along the aim
    scene->camera3D->InitCameraDir(angle);
    stage.steps(20);
    return degreesOffTarget();
  };
  /// Returns whether the shot has potted the ball.
  const auto shoot = [&](float force) {
    hud.wasTutorialBallPotted.reset();
    scene->PullCue(force);
    scene->Strick(force);
    for (int i = 0; i < 60 && !hud.wasTutorialBallPotted; ++i) stage.seconds(1);
    return hud.wasTutorialBallPotted;
  };
  EXPECT_NEAR(aimBeside(30), 30, 0.5f);
  EXPECT_EQ(match->lesson.GetCueAndTargetPanelRelation(), 0) << "the ball must count as left of the aim line";
  EXPECT_EQ(shoot(0.3f), false);

  startMatch(PoolType::TUTORIAL, Opponent::Human);
  EXPECT_NEAR(aimBeside(1), 0, 0.01f) << "the aim must snap to the ball";
  EXPECT_EQ(shoot(0.6f), true);

  startMatch(PoolType::TUTORIAL, Opponent::Human);
  match->M_PoolTable().balls[1].SetPosition(400, -100);  // no pocket behind it
  EXPECT_NEAR(aimBeside(1), 0, 0.01f);
  EXPECT_EQ(shoot(0.6f), false);
  EXPECT_GT(std::abs(degreesOffTarget()), 1) << "after a miss, the player must find the aim again";
}

TEST_F(Match, In3DTheViewKeepsItsDirectionWhenTheBallIsPlaced) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  endBreak();
  keepBalls({0, 8});
  passTurn();
  placeBall(0, 0, 0);
  placeBall(8, 300, 0);
  scene->OnSwitchView(k3D);
  scene->camera3D->InitCameraDir(0);
  stage.seconds(3);
  const float before = cueBall().y;
  dragCueBall({150, 0});
  stage.seconds(1);
  EXPECT_GT(std::abs(cueBall().y - before), 50);
  EXPECT_NEAR(scene->camera3D->IdealYaw(), 0, 0.01f);
}

TEST_F(Match, TheAimFollowsTheViewThatOpensWhileTheBallIsMoved) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  endBreak();
  keepBalls({0, 8});
  passTurn();
  placeBall(0, 0, 0);
  placeBall(8, 300, 0);
  stage.steps(2);
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  scene->OnPlayDragPanel_Drag({0, 60});
  stage.steps(20);
  scene->OnSwitchView(k3D);  // by another finger
  scene->OnPlayDragPanel_Drag({20, 0});
  stage.steps(20);
  const float aimed = match->GetAimAngle();
  scene->OnPlayDragPanel_TouchUp({});
  stage.steps(5);
  EXPECT_NEAR(match->GetAimAngle(), aimed, 0.1f) << "the aim jumped when the ball was released";
}

TEST_F(Match, In3DTheViewDoesNotJumpWhenTheBallIsPlaced) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  endBreak();
  keepBalls({0, 8});
  passTurn();
  placeBall(0, 0, 0);
  scene->OnSwitchView(k3D);
  stage.seconds(3);
  dragCueBall({0, 10 - match->CueBallPixel().y});  // to the lower edge of the screen
  const float before = match->CueBallPixel().y;
  stage.steps();
  EXPECT_NEAR(match->CueBallPixel().y, before, 10);
}

/// The butt must clear the rails: steep when the ball touches a cushion, nearly level in the middle of the
/// table.
TEST_F(Match, TheCueRisesOverTheRail) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  keepBalls({0, 8});
  scene->OnSwitchView(k3D);
  const std::pair<float, float> cases[] = {{-962, 16}, {-890, 9}, {0, 3}};  // mm along the table, degrees
  for (const auto& [x, tilt] : cases) {
    placeBall(0, x, 0);
    stage.seconds(2);
    EXPECT_NEAR(toEuler(scene->tableView->cue.rotation).x, tilt, 1.5f) << x;
  }
}

TEST_F(Match, TheCameraPositionFollowsItsPitch) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  // Pitch in degrees, and the camera's position in the scene.
  const std::pair<float, Vec3> cases[] = {
      {18, {0, 15.4f, -108.5f}}, {50, {0, 106, -109.4f}}, {80, {0, 219.7f, -18.2f}}};
  for (const auto& [pitch, position] : cases) {
    scene->camera3D->IdealPitch(pitch);
    stage.seconds(12);
    EXPECT_LT(glm::length(scene->camera3D->node().worldPosition() - position), 1.5f) << pitch;
  }
}

/// For every direction and pitch, the view shows the cue ball and the tip of the cue at the bottom, and the
/// far end at the top.
TEST_F(Match, In3DTheCueBallAndTheFarEndAreVisible) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  keepBalls({0, 8});
  scene->OnSwitchView(k3D);
  Camera& camera = scene->camera3D->camera();
  for (const float widest : {camera.widest, kWideScreen}) {
    camera.widest = widest;
    for (const Vec2 place : {Vec2(-960, 460), Vec2(-960, 0), Vec2(-500, 0), Vec2(0, 0), Vec2(700, -300)})
      for (const float yaw : {0.0f, 30.0f, -90.0f})
        for (const float pitch : {20.0f, 40.0f, 60.0f, 80.0f}) {
          SCOPED_TRACE(testing::Message()
                       << widest << ", " << place.x << " " << place.y << ", " << yaw << ", " << pitch);
          placeBall(0, place.x, place.y);
          scene->camera3D->InitCameraDir(yaw);
          scene->camera3D->IdealPitch(pitch);
          GameData::Instance().runningData.roundTime = 30;  // so that the turn doesn't end
          stage.seconds(4);
          constexpr float kTipGap = 5;  // from the ball's centre to the tip of the cue
          const Vec2 screen = surfaceSize();
          const Vec2 tip = pixel(match->CueBall() - CueAim::Direction(yaw) * kTipGap);
          EXPECT_NEAR(tip.x / screen.x, 0.5f, 0.01f);
          EXPECT_GT(tip.y / screen.y, 0.04f);
          const Vec3 ahead = CueAim::Direction(yaw);
          // The corner of the table that is farthest ahead. The players' names cover the top of the screen.
          const Vec3 end{ahead.x < 0 ? -53.0f : 53.0f, 3, ahead.z < 0 ? -103.0f : 103.0f};
          EXPECT_LT(pixel(end).y / screen.y, 0.88f) << "the far end is hidden behind the names";
        }
  }
}

TEST_F(Match, TheViewTurnsAroundTheCueBall) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  for (const float pitch : {20.0f, 60.0f}) {
    scene->camera3D->IdealPitch(pitch);
    stage.seconds(5);
    scene->OnPlayDragPanel_TouchDown(kBesideTable * surfaceSize());
    for (int i = 0; i < 18; ++i) {
      scene->OnPlayDragPanel_Drag({40, 0});  // all 18 drags: about 140 degrees
      stage.steps();
      EXPECT_NEAR(match->CueBallPixel().x / surfaceSize().x, 0.5f, 0.01f) << pitch;
    }
    scene->OnPlayDragPanel_TouchUp({});
    stage.seconds(0.5f);
    const Vec3 ahead = match->CueBall() + CueAim::Direction(match->GetAimAngle()) * 100.0f;
    const float aheadX = pixel(ahead).x;
    stage.seconds(2);
    EXPECT_NEAR(pixel(ahead).x, aheadX, 5) << pitch << ": the view must stop soon after the drag";
  }
}

TEST_F(Match, TheCueBallSettlesSoonAfterTheViewIsTilted) {
  constexpr size_t kDrag = 18;  // steps
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  stage.seconds(1);
  for (const float speed : {20.0f, -20.0f}) {  // pixels per step: flatter, then steeper
    SCOPED_TRACE(speed);
    std::vector<float> heights{match->CueBallPixel().y};
    scene->OnPlayDragPanel_TouchDown(kBesideTable * surfaceSize());
    for (size_t i = 0; i < 200; ++i) {
      if (i < kDrag) scene->OnPlayDragPanel_Drag({0, speed});
      stage.steps();
      heights.push_back(match->CueBallPixel().y);
    }
    scene->OnPlayDragPanel_TouchUp({});
    const float end = heights.back();
    const auto [low, high] = std::minmax_element(heights.begin(), heights.end());
    EXPECT_GT(*low, std::min(heights[0], end) - 15);
    EXPECT_LT(*high, std::max(heights[0], end) + 15);
    EXPECT_NEAR(heights[kDrag + 30], end, 4);  // half a second after the drag
  }
}

TEST_F(Match, AShotRightAfterTurningTheViewFollowsTheAim) {
  float shotAngles[2] = {};  // index: `waits`
  for (const bool waits : {false, true}) {
    startMatch(PoolType::EIGHTBALL, Opponent::Human);
    scene->OnSwitchView(k3D);
    stage.seconds(1);
    scene->OnPlayDragPanel_TouchDown(kBesideTable * surfaceSize());
    for (int i = 0; i < 18; ++i, stage.steps()) scene->OnPlayDragPanel_Drag({9, 0});
    scene->OnPlayDragPanel_TouchUp({});
    if (waits) stage.seconds(2);
    scene->PullCue(0.5f);
    scene->Strick(0.5f);
    shotAngles[waits] = GameData::Instance().poolData.recordShootData.aimAngle;
  }
  EXPECT_GT(shotAngles[1], 5) << "the drag must turn the aim";
  EXPECT_NEAR(shotAngles[0], shotAngles[1], 0.01f);
}

TEST_F(Match, TurningTheViewAtOnceStillRestoresItsPitch) {
  startMatch(PoolType::EIGHTBALL, Opponent::Computer);
  scene->OnSwitchView(k3D);
  scene->camera3D->IdealPitch(60);
  passTurn();  // to the computer, which looks from lower down
  while (!match->IsSelfTurn() || !match->IsWaittingState()) stage.steps();
  stage.steps(12);
  ASSERT_LT(scene->camera3D->IdealPitch(), 55) << "the pitch must still be on its way back to 60 degrees";
  scene->OnPlayDragPanel_TouchDown(kBesideTable * surfaceSize());
  scene->OnPlayDragPanel_Drag({40, 0});
  scene->OnPlayDragPanel_TouchUp({});
  stage.steps();
  EXPECT_NEAR(scene->camera3D->IdealPitch(), 60, 0.1f);
}

TEST_F(Match, AfterAShotTheCameraSinksBehindTheCueWithoutRising) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  endBreak();
  keepBalls({0, 1, 2, 8});
  placeBall(0, -300, 0);
  placeBall(1, -370, 0);  // the cue must rise over this ball
  placeBall(2, 900, 100);
  stage.seconds(2);
  const Node& lens = scene->camera3D->lens->node();
  const Vec3 behind = lens.worldPosition();
  scene->PullCue(0.1f);
  scene->Strick(0.1f);
  stage.steps();
  EXPECT_LT(glm::length(lens.worldPosition() - behind), 4);
  while (match->IsRunningState()) stage.steps();
  EXPECT_LT(match->aim.Tilt(), 2) << "the next aim must not begin with the last shot's raised cue";
  for (int i = 0; i < 90; ++i) {
    const float before = lens.worldPosition().y;
    stage.steps();
    ASSERT_LT(lens.worldPosition().y, before + 0.1f) << i;
  }
}

TEST_F(Match, TheSwitchToThe3DViewIsImmediateAfterAShot) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  stage.seconds(1);
  scene->PullCue(0.5f);
  scene->Strick(0.5f);
  stage.seconds(1);
  scene->OnSwitchView(k2D);
  while (match->IsRunningState()) stage.steps();
  tap(pixel({0, 3, 0}));
  scene->OnSwitchView(k3D);
  stage.steps();
  const Vec2 first = match->CueBallPixel();
  stage.seconds(2);
  EXPECT_LT(glm::length(match->CueBallPixel() - first), 20);
}

TEST_F(Match, In3DTheNextTurnKeepsTheDirection) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  endBreak();
  keepBalls({0, 1, 8});
  placeBall(0, 0, 0);
  placeBall(1, 300, 30);  // the cue ball runs to the side
  placeBall(8, -900, 400);
  stage.seconds(1);
  scene->PullCue(0.2f);
  scene->Strick(0.2f);
  stage.steps();
  while (match->IsRunningState()) stage.steps();
  ASSERT_GT(std::abs(cueBall().y), 50);
  stage.seconds(2);
  EXPECT_NEAR(match->GetAimAngle(), 0, 0.1f);
}

TEST_F(Match, TheCameraPitchReturnsAfterTheOpponentsShot) {
  // False: as for a player who returns to the match while the balls of the opponent's shot run.
  for (const bool seesOpponentAim : {false, true}) {
    SCOPED_TRACE(seesOpponentAim);
    startMatch(PoolType::EIGHTBALL, Opponent::Computer);
    scene->OnSwitchView(k3D);
    const float before = scene->camera3D->IdealPitch();
    if (seesOpponentAim) {
      passTurn();
    } else {
      match->GameRoundState().currentPlayer = kComputer;
      match->turn.Strike({.strength = 3000}, /*isNew=*/false);
    }
    while (!match->IsSelfTurn() || !match->IsWaittingState()) stage.steps();
    stage.seconds(2);
    EXPECT_NEAR(scene->camera3D->IdealPitch(), before, 0.1f);
  }
}

TEST_F(Match, TheViewTurnsSlowlyWhileTheComputerAims) {
  startMatch(PoolType::EIGHTBALL, Opponent::Computer);
  scene->OnSwitchView(k3D);
  endBreak();
  match->GameRoundState().currentPlayer = kComputer;
  keepBalls({0, 1, 2, 8});
  placeBall(0, 0, 0);
  placeBall(1, -700, -300);
  placeBall(2, -600, 400);
  continueTurn();
  while (match->IsWaittingState()) {
    const float before = scene->camera3D->IdealYaw();
    stage.steps(6);                // 0.1 s
    constexpr float kMaxTurn = 8;  // degrees; the computer turns by up to 75 degrees per second
    ASSERT_LT(std::abs(CueAim::ShortestTurn(before, scene->camera3D->IdealYaw())), kMaxTurn);
  }
}

TEST_F(Match, TheViewDoesNotJumpWhenTheComputerBegins) {
  startMatch(PoolType::EIGHTBALL, Opponent::Computer);
  scene->OnSwitchView(k3D);
  endBreak();
  keepBalls({0, 1, 8, 9});
  constexpr float kAtCushion = PoolRule::insideTableCorners.right - PoolRule::BALL_RADIUS - 2;
  placeBall(1, kAtCushion, 0);
  placeBall(0, kAtCushion - 2 * PoolRule::BALL_RADIUS - 1, 0);
  match->aim.angle = 0;
  // A soft shot without a foul: ball 1 touches the cushion. So the computer gets no ball in hand.
  scene->PullCue(0.03f);
  scene->Strick(0.03f);
  while (match->IsRunningState()) stage.steps();
  ASSERT_TRUE(match->IsComputerTurn() && !match->IsFreeBall());
  while (match->IsWaittingState()) {
    const float before = scene->camera3D->IdealPitch();
    stage.steps();
    ASSERT_NEAR(scene->camera3D->IdealPitch(), before, 2);  // degrees per step
  }
}

TEST_F(Match, TheTargetStaysBelowThePlayersNamesUntilItIsHit) {
  for (const float force : {0.1f, 0.3f, 1.0f}) {
    startMatch(PoolType::EIGHTBALL, Opponent::Human);
    scene->camera3D->camera().widest = kWideScreen;
    scene->OnSwitchView(k3D);
    stage.seconds(1);
    scene->PullCue(force);
    scene->Strick(force);
    for (stage.steps(); match->IsRunningState() && match->GameRoundState().firsthit < 0; stage.steps())
      ASSERT_LT(pixel(TableView::ballPosition(match->M_PoolTable().balls[1])).y / surfaceSize().y, 0.86f)
          << "the names cover the ball at force " << force;
  }
}

/// Wherever the balls of a break run, the 3D view shows them.
TEST_F(Match, RunningBallsStayInTheView) {
  startMatch(PoolType::EIGHTBALL, Opponent::Human);
  scene->OnSwitchView(k3D);
  stage.seconds(1);
  scene->PullCue(1);
  scene->Strick(1);
  int seen = 0, missed = 0;
  for (stage.steps(20); match->IsRunningState(); stage.steps())
    for (const auto& ball : match->M_PoolTable().balls) {
      if (!ball.visible || !ball.IsMoving()) continue;
      const Vec2 at = pixel(TableView::ballPosition(ball)) / surfaceSize();  // 0 to 1 on the screen
      (std::min(at.x, at.y) > 0 && std::max(at.x, at.y) < 1 ? seen : missed)++;
    }
  EXPECT_LT(missed, seen / 100);
}
}  // namespace
