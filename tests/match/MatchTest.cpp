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
#include "engine/io/Files.h"
#include "engine/io/Sound.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTypes.h"
#include "match/MatchStates.h"
#include "match/MatchTypes.h"
#include "match/PlaySceneCtr.h"
#include "pool/PoolAIBase.h"
#include "support/Allocations.h"
#include "support/Folder.h"

namespace {
using pool::PoolRule;

/// For Camera::widest: with this, the tests' screen shows as little at the top and bottom as a screen of
/// 19.5:9.
constexpr float kWideScreen = 0.82f * 5 / 3;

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
  bool HelpTipInRoundStart() const override { return false; }
  void OnTutorialShot(bool potted) override { wasTutorialBallPotted = potted; }
};

/// The scene of the match, without a window and without controls. The tests act as the finger.
class Match : public testing::Test {
 protected:
  Match() {
    addEngineTypes();
    if (!types().find("PoolCtr")) addMatchTypes();
    setDataFolder(disk.path);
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

  void startMatch(int poolType, bool ai) {
    auto& data = GameData::Instance().poolData;
    data.isOpponentAI = ai;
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
  /// Positions are those of the simulation: mm, x along the table.
  void placeBall(int ball, float x, float y) { match->M_PoolTable().balls[size_t(ball)].SetPosition(x, y); }
  /// Removes all other balls.
  void keepBalls(std::initializer_list<int> ids) {
    for (auto& ball : match->M_PoolTable().balls)
      if (std::find(ids.begin(), ids.end(), ball.id) == ids.end()) ball.OnPottedOver();
  }
  Vec2 pixel(Vec3 world) const { return scene->CurrentCamera().worldToScreen(world); }
  void tap(Vec2 point) {
    scene->OnPlayDragPanel_TouchDown(point);
    scene->OnPlayDragPanel_QuickTap(point);
    scene->OnPlayDragPanel_TouchUp(point);
  }
  /// Drags the cue ball by `way` pixels.
  void dragCueBall(Vec2 way) {
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
    scene->OnPlayDragPanel_Drag(way);
    stage.steps(60);
    scene->OnPlayDragPanel_TouchUp({});
  }
  const pool::PoolBall& cueBall() const { return match->M_PoolTable().balls[0]; }

  Folder disk;
  Stage stage;
  RecordingHud hud;
  PlaySceneCtr* scene;
  PoolCtr* match;
};

TEST_F(Match, ComputersFinishAHundredMatches) {
  int won[2] = {};
  for (int i = 0; i < 100; ++i) {
    match->computerPlaysBoth = true;
    startMatch(i % 2 ? PoolType::NINEBALL : PoolType::EIGHTBALL, true);
    const int results = hud.resultsShown;
    for (int minutes = 0; minutes < 60 && !match->IsGameEndState(); ++minutes) stage.steps(60 * 60);
    ASSERT_TRUE(match->IsGameEndState()) << "match " << i;
    EXPECT_EQ(hud.resultsShown, results + 1);
    const auto& running = GameData::Instance().runningData;
    ASSERT_TRUE(running.winId == 0 || running.winId == 1);
    EXPECT_EQ(running.play1Score + running.play2Score, 1);
    won[running.winId]++;
  }
  EXPECT_GT(std::min(won[0], won[1]), 15);
}

TEST_F(Match, RunningBallsAllocateNoMemory) {
  // Without a sound device the engine records which sounds were played, and that list would grow.
  const auto isSoundOn = std::exchange(SoundManager::IsSoundOn, [] { return false; });
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  scene->PullCue(1);
  scene->Strick(1);
  stage.steps(30);
  const size_t before = allocations;
  stage.steps(120);
  ASSERT_TRUE(match->IsRunningState());
  EXPECT_EQ(allocations, before);
  SoundManager::IsSoundOn = isSoundOn;
}

TEST_F(Match, OnlyTheShooterCanUseTheControls) {
  startMatch(PoolType::EIGHTBALL, true);
  EXPECT_TRUE(scene->PullCue(0.5f));
  passTurn();
  EXPECT_FALSE(scene->CanResponsePlayUIEvent());
  EXPECT_FALSE(scene->FineAdjustCue({0, 50}));
  scene->Strick(1);
  EXPECT_TRUE(match->IsWaittingState());

  // The computer looks, places the ball, corrects its aim and pulls. That takes some seconds, but not many.
  float seconds = 0;
  for (; match->IsWaittingState() && seconds < 30; seconds += 0.1f) stage.seconds(0.1f);
  EXPECT_GT(seconds, 4);
  EXPECT_LT(seconds, 12);
}

TEST_F(Match, TheComputerDoesNotLookAtPottedBalls) {
  startMatch(PoolType::EIGHTBALL, true);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  match->GameRoundState().currentPlayer = 1;
  keepBalls({0, 8});
  placeBall(0, 0, 0);
  placeBall(8, 0, 300);
  static_cast<pool::RuleListener&>(*match).OnContinueTurn();
  stage.seconds(1.1f);
  EXPECT_NEAR(match->GetAimAngle(), 90, 1);
}

TEST_F(Match, TheCueFollowsTheFinger) {
  startMatch(PoolType::EIGHTBALL, false);
  const Vec3 ball = match->CueBall();
  keepBalls({0, 8});
  for (const float angle : {30.0f, 90.0f, -135.0f}) {  // seen from above, 90 points down
    tap(pixel(ball + CueAim::Direction(angle) * 40.0f));
    EXPECT_NEAR(match->GetAimAngle(), angle, 0.01f);
    stage.steps();
    tap(match->CueBallPixel() + Vec2(4, 2));
    EXPECT_NEAR(match->GetAimAngle(), angle, 0.01f) << "a tap on the cue ball must not change the aim";
  }
  // A finger that moves by ten degrees around the ball turns the cue by ten, or by five when it aims at a
  // ball.
  const auto sweep = [&](float from, float to) {
    const Vec2 start = pixel(ball + CueAim::Direction(from) * 40.0f);
    scene->OnPlayDragPanel_TouchDown(start);
    scene->OnPlayDragPanel_Drag(pixel(ball + CueAim::Direction(to) * 40.0f) - start);
    scene->OnPlayDragPanel_TouchUp({});
    stage.steps();
  };
  sweep(0, 10);
  EXPECT_NEAR(match->GetAimAngle(), -125, 0.01f);
  placeBall(8, 0, 0);
  tap(pixel({0, ball.y, 0}));
  stage.steps();
  ASSERT_EQ(match->aim.targetBall, 8);
  const float before = match->GetAimAngle();
  sweep(0, 10);
  EXPECT_NEAR(match->GetAimAngle() - before, 5, 0.01f);
}

TEST_F(Match, TheGuideShowsWhereTheCueBallWillGo) {
  startMatch(PoolType::EIGHTBALL, false);
  keepBalls({0, 1});
  placeBall(0, 0, 0);
  placeBall(1, 400, 0);
  constexpr float kTouch = 2 * PoolRule::BALL_RADIUS, kCushion = PoolRule::insideTableCorners.top / 10;
  const auto reach = [&](float cut) {  // sine
    match->aim.angle = glm::degrees(std::asin(cut * kTouch / 400));
    stage.steps();
    const auto& line = scene->tableView->cueBallLine;
    return line.shown ? std::abs(line.to.x) : 0;
  };
  EXPECT_EQ(reach(0), 0) << "after a full hit, the cue ball must stop";
  EXPECT_LT(reach(0.04f), 25) << "after a nearly full hit, the cue ball must not go far";
  for (const float cut : {0.1f, 0.4f, 0.9f}) EXPECT_GT(reach(cut), kCushion) << cut;
}

TEST_F(Match, AFingerFromBeforeTheTurnTurnsTheCueLikeANewTouch) {
  startMatch(PoolType::EIGHTBALL, true);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  keepBalls({0, 8});
  placeBall(8, 800, 400);
  passTurn();
  const auto at = [&](float angle) { return pixel(match->CueBall() + CueAim::Direction(angle) * 40.0f); };
  const auto drag = [&] {
    const float before = match->GetAimAngle();
    scene->OnPlayDragPanel_Drag(at(100) - at(90));
    return CueAim::ShortestTurn(before, match->GetAimAngle());
  };
  scene->OnPlayDragPanel_TouchDown(at(90));
  passTurn();
  const float turnWithOldTouch = drag();
  scene->OnPlayDragPanel_TouchUp({});
  scene->OnPlayDragPanel_TouchDown(at(90));
  EXPECT_GT(turnWithOldTouch, 1);
  EXPECT_NEAR(turnWithOldTouch, drag(), 0.1f);
}

TEST_F(Match, TheAimPointStaysWhileTheCueBallIsMoved) {
  startMatch(PoolType::EIGHTBALL, false);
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
  startMatch(PoolType::EIGHTBALL, false);
  dragCueBall({900, 0});  // far beyond the head string
  EXPECT_NEAR(cueBall().x, PoolRule::freeAreaCorners.right - PoolRule::BALL_RADIUS, 10);
  EXPECT_LE(cueBall().x, PoolRule::freeAreaCorners.right - PoolRule::BALL_RADIUS);
  EXPECT_TRUE(match->CueVisible());

  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  passTurn();
  EXPECT_FALSE(match->CueVisible()) << "the cue must stay hidden until the ball is placed";
  placeBall(8, 0, 0);
  dragCueBall(pixel({0, 3, 0}) - match->CueBallPixel());
  EXPECT_TRUE(match->M_PoolRule()->canPut(match->M_PoolTable().balls, 0, cueBall().x, cueBall().y));
  EXPECT_TRUE(match->CueVisible());

  placeBall(0, 975, 480);  // in the jaws of a corner pocket, where a time-out can leave it
  passTurn();
  dragCueBall(pixel({0, 3, -50}) - match->CueBallPixel());
  EXPECT_NEAR(cueBall().x, -500, 10);
}

TEST_F(Match, ABallTouchedBesideItsMiddleMovesAsFarAsTheFinger) {
  startMatch(PoolType::EIGHTBALL, false);
  const Vec2 beside{15, -15}, before = match->CueBallPixel();
  for (const Vec2 way : {Vec2(0), Vec2(-30, 60)}) {
    scene->OnPlayDragPanel_TouchDown(before + beside);
    scene->OnPlayDragPanel_Drag(way);
    stage.steps(30);
    scene->OnPlayDragPanel_TouchUp({});
    EXPECT_LT(glm::length(match->CueBallPixel() - before - way), 0.1f) << way.y;
  }
  placeBall(8, cueBall().x, cueBall().y + 2.2f * PoolRule::BALL_RADIUS);
  scene->OnPlayDragPanel_TouchDown(pixel(TableView::ballPosition(match->M_PoolTable().balls[8])));
  EXPECT_FALSE(match->tableTouch.isCarryingBall) << "a finger on another ball must not take the cue ball";
}

TEST_F(Match, ATapCloseToTheBallInHandAimsOnceTheBallIsPlaced) {
  startMatch(PoolType::EIGHTBALL, false);
  const auto tapBeside = [&](Vec3 way) {
    tap(pixel(match->CueBall() + way));
    stage.steps();
    return match->GetAimAngle();
  };
  EXPECT_EQ(tapBeside({5, 0, 5}), 0) << "a hand still points at the ball, so the tap must not aim";
  dragCueBall({0, 60});
  const Vec3 ball = match->CueBall();
  for (const Vec3 way : {Vec3(5, 0, 5), Vec3(-5, 0, 5)}) {
    EXPECT_NEAR(tapBeside(way), CueAim::AngleOf(way), 1);
    EXPECT_TRUE(match->CueVisible());
    EXPECT_EQ(match->CueBall(), ball);
  }
}

TEST_F(Match, ABallReleasedWhileItMovesKeepsItsAim) {
  startMatch(PoolType::EIGHTBALL, false);
  const Vec2 home = match->CueBallPixel();
  float angles[2];
  for (const bool quick : {false, true}) {
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
    scene->OnPlayDragPanel_Drag(home + Vec2(0, 60) - match->CueBallPixel());
    if (!quick) stage.steps(30);
    scene->OnPlayDragPanel_TouchUp({});
    stage.steps(2);
    EXPECT_LT(glm::length(match->CueBallPixel() - home - Vec2(0, 60)), 0.1f);
    angles[quick] = match->GetAimAngle();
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
    startMatch(PoolType::EIGHTBALL, false);
    if (in3D) scene->OnSwitchView();
    dragCueBall({0, 60});
    scene->PullCue(0.1f);
    scene->Strick(0.1f);
    while (!match->IsWaittingState()) stage.steps();
    ASSERT_TRUE(match->IsShowBreakOffArea());
    stage.seconds(2);
    EXPECT_NEAR(match->GetAimAngle(), 0, 0.1f) << in3D;
  }
}

TEST_F(Match, NoOtherFingerAimsWhileOneMovesTheBallInHand) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  ASSERT_TRUE(match->tableTouch.isCarryingBall);
  EXPECT_FALSE(scene->FineAdjustCue({0, 30}));
  EXPECT_FALSE(scene->PullCue(0.1f));
  EXPECT_FALSE(match->CueVisible());
}

TEST_F(Match, In3DTheBallInHandCanBeTakenWithAFingertip) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  const auto takes = [&](float beside) {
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

TEST_F(Match, AimingAcceptsThePositionOfTheBallInHand) {
  startMatch(PoolType::EIGHTBALL, false);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  const Vec2 away{200, 0};
  const std::function<void()> ways[] = {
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
    for (const auto& aim : std::span(ways).subspan(in3D ? 1 : 0)) {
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
  for (const int view : {0, 1}) {
    startMatch(PoolType::EIGHTBALL, false);
    scene->OnSwitchView(view);
    hud.isHandVisible = true;
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel() + Vec2(200, 0));
    EXPECT_TRUE(hud.isHandVisible);
    scene->OnPlayDragPanel_Drag({0, 30});
    EXPECT_FALSE(hud.isHandVisible) << view;
  }
}

TEST_F(Match, ATapFromBeforeTheTurnAimsButDoesNotAcceptTheBallInHand) {
  startMatch(PoolType::EIGHTBALL, false);
  const Vec2 beside = match->CueBallPixel() + Vec2(200, 100);
  scene->OnPlayDragPanel_TouchDown(beside);
  passTurn();
  const float angle = match->GetAimAngle();
  scene->OnPlayDragPanel_QuickTap(beside);
  scene->OnPlayDragPanel_TouchUp(beside);
  EXPECT_EQ(match->GetAimAngle(), angle);
  EXPECT_FALSE(match->CueVisible()) << "the player has not seen the ball in hand yet";

  match->aim.shown = true;  // as in a turn without the ball in hand
  scene->OnPlayDragPanel_QuickTap(beside);
  EXPECT_NE(match->GetAimAngle(), angle);
}

TEST_F(Match, In3DTheBallInHandRestsWhileTheFingerRests) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView();
  stage.steps(60);
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  scene->OnPlayDragPanel_Drag({60, 0});
  stage.steps(60);
  const float place = cueBall().y;
  EXPECT_GT(std::abs(place), 10);
  stage.steps(120);
  EXPECT_NEAR(cueBall().y, place, 1);
}

TEST_F(Match, ThePocketForTheLastBallMustBeCalled) {
  startMatch(PoolType::EIGHTBALL, false);
  auto& state = match->GameRoundState();
  state.rule = PoolRule::POCKET8BALL;
  state.campstate = PoolRule::CAMP_STATE_STRIP_COLOR;  // player 1 has the solids, and none is left
  keepBalls({0, 8, 12});
  passTurn();
  const auto press = [&](int from, int to) {
    const auto at = [&](int pocket) {
      return pixel({TableView::pocketPosition(pocket).x, 4, TableView::pocketPosition(pocket).y});
    };
    scene->OnPlayDragPanel_TouchDown(at(from));
    scene->OnPlayDragPanel_TouchUp(at(to));
  };
  press(4, 4);
  EXPECT_EQ(state.callPocket_HoleId, -1) << "no pocket can be called before the ball in hand is placed";
  dragCueBall({40, 0});
  EXPECT_TRUE(hud.asksForPocket);
  EXPECT_FALSE(scene->PullCue(0.5f));

  press(2, 5);
  EXPECT_FALSE(scene->PullCue(0.5f)) << "the finger was lifted at another pocket";
  scene->OnSwitchView();
  scene->camera3D->IdealYaw(20);
  stage.steps(60);
  EXPECT_NEAR(match->GetAimAngle(), 20, 0.1f) << "the cue must point along the view";
  for (int pocket = 0; pocket < 6; ++pocket) {
    const Vec2 at = pixel({TableView::pocketPosition(pocket).x, 4, TableView::pocketPosition(pocket).y});
    scene->OnPlayDragPanel_TouchDown(at);
    for (const float way : {30, -30}) scene->OnPlayDragPanel_Drag({way, 0});
    scene->OnPlayDragPanel_TouchUp(at);
  }
  EXPECT_FALSE(scene->PullCue(0.5f)) << "a drag that turns the view must not call a pocket";
  scene->OnSwitchView();
  stage.steps();
  press(4, 4);
  EXPECT_EQ(state.callPocket_HoleId, 4);
  EXPECT_FALSE(hud.asksForPocket);
}

TEST_F(Match, TheSoundOfANewTurnDoesNotPlayOverPraise) {
  startMatch(PoolType::EIGHTBALL, false);
  stage.steps(60);  // sounds of the last test may still wait, because only one starts per step
  for (const int combo : {1, 2}) {
    takeStartedSounds();
    match->GameRoundState().combo = combo;
    static_cast<pool::RuleListener&>(*match).OnContinueTurn();
    stage.steps();
    EXPECT_EQ(std::ranges::count(takeStartedSounds(), "newTurn"), combo == 1);
  }
}

TEST_F(Match, AHelpTipMayComeOncePerTurnOfThePlayer) {
  startMatch(PoolType::EIGHTBALL, false);
  passTurn();
  EXPECT_EQ(hud.helpTipsShown, 0) << "it is the opponent's turn";
  passTurn();
  EXPECT_EQ(hud.helpTipsShown, 1);
  static_cast<pool::RuleListener&>(*match).OnContinueTurn();
  stage.steps();
  EXPECT_EQ(hud.helpTipsShown, 1) << "it is still the same turn";
}

TEST_F(Match, TheBreakIsAlsoAnnouncedAgainstTheComputer) {
  startMatch(PoolType::EIGHTBALL, true);
  static_cast<pool::RuleListener&>(*match).SwitchPlayer();
  EXPECT_THAT(hud.texts, testing::ElementsAre("Opponent's turn", "Player two's breaking"));
  match->ChangeState(MatchStates::GameEnd());
  EXPECT_EQ(hud.banner, "") << "the announcement must disappear when the match is over";
}

TEST_F(Match, PushOutIsOfferedAndMayBeDeclined) {
  startMatch(PoolType::NINEBALL, false);
  auto& state = match->GameRoundState();
  state.campstate = PoolRule::CAMP_STATE_OPEN;
  state.pushOutState = PoolRule::PUSH_OUT_GIVEUP;
  const int player = match->CurPlayId();
  match->OnGiveUp();
  EXPECT_NE(match->CurPlayId(), player);
  EXPECT_TRUE(match->IsWaittingState());

  state.pushOutState = PoolRule::PUSH_OUT_START;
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
  startMatch(PoolType::TUTORIAL, false);
  const auto& target = match->M_PoolTable().balls[1];
  const auto aimBeside = [&](float degrees) {
    const Vec3 to = Vec3(target.y * 0.1f, 3, target.x * 0.1f) - match->CueBall();
    const float angle = CueAim::AngleOf(to) + degrees;
    scene->OnSwitchView(1);  // turns the view along the aim
    scene->camera3D->InitCameraDir(angle);
    stage.steps(20);
    return CueAim::ShortestTurn(CueAim::AngleOf(to), match->GetAimAngle());
  };
  EXPECT_NEAR(aimBeside(30), 30, 0.5f);
  EXPECT_EQ(match->lesson.GetCueAndTargetPanelRelation(), 0);
  scene->PullCue(0.3f);
  scene->Strick(0.3f);
  for (int i = 0; i < 60 && !hud.wasTutorialBallPotted; ++i) stage.seconds(1);
  EXPECT_EQ(hud.wasTutorialBallPotted, false);

  startMatch(PoolType::TUTORIAL, false);
  EXPECT_NEAR(aimBeside(1), 0, 0.01f) << "the aim must snap to the ball";
  scene->PullCue(0.6f);
  scene->Strick(0.6f);
  hud.wasTutorialBallPotted.reset();
  for (int i = 0; i < 60 && !hud.wasTutorialBallPotted; ++i) stage.seconds(1);
  EXPECT_EQ(hud.wasTutorialBallPotted, true);

  startMatch(PoolType::TUTORIAL, false);
  match->M_PoolTable().balls[1].SetPosition(400, -100);  // no pocket behind it
  EXPECT_NEAR(aimBeside(1), 0, 0.01f);
  scene->PullCue(0.6f);
  scene->Strick(0.6f);
  hud.wasTutorialBallPotted.reset();
  for (int i = 0; i < 60 && !hud.wasTutorialBallPotted; ++i) stage.seconds(1);
  EXPECT_EQ(hud.wasTutorialBallPotted, false);
  const Vec3 to = Vec3(target.y * 0.1f, 3, target.x * 0.1f) - match->CueBall();
  EXPECT_GT(std::abs(CueAim::ShortestTurn(CueAim::AngleOf(to), match->GetAimAngle())), 1)
      << "after a miss, the player must find the aim again";
}

TEST_F(Match, In3DTheViewKeepsItsDirectionWhenTheBallIsPlaced) {
  startMatch(PoolType::EIGHTBALL, false);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  keepBalls({0, 8});
  passTurn();
  placeBall(0, 0, 0);
  placeBall(8, 300, 0);
  scene->OnSwitchView(1);
  scene->camera3D->InitCameraDir(0);
  stage.seconds(3);
  const float place = cueBall().y;
  dragCueBall({150, 0});
  stage.seconds(1);
  EXPECT_GT(std::abs(cueBall().y - place), 50);
  EXPECT_NEAR(scene->camera3D->IdealYaw(), 0, 0.01f);
}

TEST_F(Match, TheAimFollowsTheViewThatOpensWhileTheBallIsMoved) {
  startMatch(PoolType::EIGHTBALL, false);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  keepBalls({0, 8});
  passTurn();
  placeBall(0, 0, 0);
  placeBall(8, 300, 0);
  stage.steps(2);
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  scene->OnPlayDragPanel_Drag({0, 60});
  stage.steps(20);
  scene->OnSwitchView(1);  // by another finger
  scene->OnPlayDragPanel_Drag({20, 0});
  stage.steps(20);
  const float aimed = match->GetAimAngle();
  scene->OnPlayDragPanel_TouchUp({});
  stage.steps(5);
  EXPECT_NEAR(match->GetAimAngle(), aimed, 0.1f) << "the aim jumped when the ball was released";
}

TEST_F(Match, In3DTheViewDoesNotJumpWhenTheBallIsPlaced) {
  startMatch(PoolType::EIGHTBALL, false);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  keepBalls({0, 8});
  passTurn();
  placeBall(0, 0, 0);
  scene->OnSwitchView(1);
  stage.seconds(3);
  dragCueBall({0, 10 - match->CueBallPixel().y});  // to the lower edge
  const float held = match->CueBallPixel().y;
  stage.steps();
  EXPECT_NEAR(match->CueBallPixel().y, held, 10);
}

/// The butt must clear the rails: steep when the ball touches a cushion, nearly level in the middle of the
/// table.
TEST_F(Match, TheCueRisesOverTheRail) {
  startMatch(PoolType::EIGHTBALL, false);
  keepBalls({0, 8});
  scene->OnSwitchView(1);
  const std::pair<float, float> cases[] = {{-962, 16}, {-890, 9}, {0, 3}};  // mm along the table, degrees
  for (const auto& [x, tilt] : cases) {
    placeBall(0, x, 0);
    stage.seconds(2);
    EXPECT_NEAR(toEuler(scene->tableView->cue.rotation).x, tilt, 1.5f) << x;
  }
}

TEST_F(Match, TheCameraPositionFollowsItsPitch) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  const std::pair<float, Vec3> cases[] = {
      {18, {0, 15.4f, -108.5f}}, {50, {0, 106, -109.4f}}, {80, {0, 219.7f, -18.2f}}};
  for (const auto& [pitch, place] : cases) {
    scene->camera3D->IdealPitch(pitch);
    stage.seconds(12);
    EXPECT_LT(glm::length(scene->camera3D->node().worldPosition() - place), 1.5f) << pitch;
  }
}

/// For every direction and pitch, the view shows the cue ball and the tip of the cue at the bottom, and the
/// far end at the top.
TEST_F(Match, In3DTheCueBallAndTheFarEndAreVisible) {
  startMatch(PoolType::EIGHTBALL, false);
  keepBalls({0, 8});
  scene->OnSwitchView(1);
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
          GameData::Instance().runningData.roundTime = 30;
          stage.seconds(4);
          const Vec2 screen = surfaceSize(), tip = pixel(match->CueBall() - CueAim::Direction(yaw) * 5.0f);
          EXPECT_NEAR(tip.x / screen.x, 0.5f, 0.01f);
          EXPECT_GT(tip.y / screen.y, 0.04f);
          const Vec3 ahead = CueAim::Direction(yaw);
          const Vec3 end{ahead.x < 0 ? -53.0f : 53.0f, 3, ahead.z < 0 ? -103.0f : 103.0f};
          EXPECT_LT(pixel(end).y / screen.y, 0.88f) << "the far end is hidden behind the names";
        }
  }
}

TEST_F(Match, TheViewTurnsAroundTheCueBall) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  for (const float pitch : {20.0f, 60.0f}) {
    scene->camera3D->IdealPitch(pitch);
    stage.seconds(5);
    scene->OnPlayDragPanel_TouchDown(surfaceSize() * 0.9f);
    for (int i = 0; i < 18; ++i) {
      scene->OnPlayDragPanel_Drag({40, 0});  // three quarters of the way round
      stage.steps();
      EXPECT_NEAR(match->CueBallPixel().x / surfaceSize().x, 0.5f, 0.01f) << pitch;
    }
    scene->OnPlayDragPanel_TouchUp({});
    stage.seconds(0.5f);
    const Vec3 ahead = match->CueBall() + CueAim::Direction(match->GetAimAngle()) * 100.0f;
    const float far = pixel(ahead).x;
    stage.seconds(2);
    EXPECT_NEAR(pixel(ahead).x, far, 5) << pitch;
  }
}

TEST_F(Match, TheCueBallSettlesSoonAfterTheViewIsTilted) {
  constexpr size_t kDrag = 18;  // steps
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  stage.seconds(1);
  for (const float way : {20.0f, -20.0f}) {  // pixels per step: flatter, then steeper
    SCOPED_TRACE(way);
    std::vector<float> heights{match->CueBallPixel().y};
    scene->OnPlayDragPanel_TouchDown(surfaceSize() * 0.9f);
    for (size_t i = 0; i < 200; ++i) {
      if (i < kDrag) scene->OnPlayDragPanel_Drag({0, way});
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
  float struck[2] = {};
  for (const bool waits : {false, true}) {
    startMatch(PoolType::EIGHTBALL, false);
    scene->OnSwitchView(1);
    stage.seconds(1);
    scene->OnPlayDragPanel_TouchDown(surfaceSize() * 0.9f);
    for (int i = 0; i < 18; ++i, stage.steps()) scene->OnPlayDragPanel_Drag({9, 0});
    scene->OnPlayDragPanel_TouchUp({});
    if (waits) stage.seconds(2);
    scene->PullCue(0.5f);
    scene->Strick(0.5f);
    struck[waits] = GameData::Instance().poolData.recordShootData.aimAngle;
  }
  EXPECT_GT(struck[1], 5);
  EXPECT_NEAR(struck[0], struck[1], 0.01f);
}

TEST_F(Match, TurningTheViewAtOnceStillRestoresItsPitch) {
  startMatch(PoolType::EIGHTBALL, true);
  scene->OnSwitchView(1);
  scene->camera3D->IdealPitch(60);
  passTurn();  // to the computer, which looks from lower down
  while (!match->IsSelfTurn() || !match->IsWaittingState()) stage.steps();
  stage.steps(12);
  ASSERT_LT(scene->camera3D->IdealPitch(), 55);
  scene->OnPlayDragPanel_TouchDown(surfaceSize() * 0.9f);
  scene->OnPlayDragPanel_Drag({40, 0});
  scene->OnPlayDragPanel_TouchUp({});
  stage.steps();
  EXPECT_NEAR(scene->camera3D->IdealPitch(), 60, 0.1f);
}

TEST_F(Match, AfterAShotTheCameraSinksBehindTheCueWithoutRising) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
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
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  stage.seconds(1);
  scene->PullCue(0.5f);
  scene->Strick(0.5f);
  stage.seconds(1);
  scene->OnSwitchView(0);
  while (match->IsRunningState()) stage.steps();
  tap(pixel({0, 3, 0}));
  scene->OnSwitchView(1);
  stage.steps();
  const Vec2 first = match->CueBallPixel();
  stage.seconds(2);
  EXPECT_LT(glm::length(match->CueBallPixel() - first), 20);
}

TEST_F(Match, In3DTheNextTurnKeepsTheDirection) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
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
  for (const bool seesOpponentAim : {false, true}) {  // false: returns while the balls run
    SCOPED_TRACE(seesOpponentAim);
    startMatch(PoolType::EIGHTBALL, true);
    scene->OnSwitchView(1);
    const float flat = scene->camera3D->IdealPitch();
    if (seesOpponentAim) {
      passTurn();
    } else {
      match->GameRoundState().currentPlayer = 1;
      match->turn.Strike({.strength = 3000}, false);
    }
    while (!match->IsSelfTurn() || !match->IsWaittingState()) stage.steps();
    stage.seconds(2);
    EXPECT_NEAR(scene->camera3D->IdealPitch(), flat, 0.1f);
  }
}

TEST_F(Match, TheViewTurnsSlowlyWhileTheComputerAims) {
  startMatch(PoolType::EIGHTBALL, true);
  scene->OnSwitchView(1);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  match->GameRoundState().currentPlayer = 1;
  keepBalls({0, 1, 2, 8});
  placeBall(0, 0, 0);
  placeBall(1, -700, -300);
  placeBall(2, -600, 400);
  static_cast<pool::RuleListener&>(*match).OnContinueTurn();
  while (match->IsWaittingState()) {
    const float before = scene->camera3D->IdealYaw();
    stage.steps(6);
    ASSERT_LT(std::abs(CueAim::ShortestTurn(before, scene->camera3D->IdealYaw())), 8);  // 75 degrees a second
  }
}

TEST_F(Match, TheViewDoesNotJumpWhenTheComputerBegins) {
  startMatch(PoolType::EIGHTBALL, true);
  scene->OnSwitchView(1);
  match->GameRoundState().campstate = PoolRule::CAMP_STATE_OPEN;
  keepBalls({0, 1, 8, 9});
  constexpr float kAtCushion = PoolRule::insideTableCorners.right - PoolRule::BALL_RADIUS - 2;
  placeBall(1, kAtCushion, 0);
  placeBall(0, kAtCushion - 2 * PoolRule::BALL_RADIUS - 1, 0);
  match->aim.angle = 0;
  scene->PullCue(0.03f);
  scene->Strick(0.03f);
  while (match->IsRunningState()) stage.steps();
  ASSERT_TRUE(match->IsComputerTurn() && !match->IsFreeBall());
  while (match->IsWaittingState()) {
    const float before = scene->camera3D->IdealPitch();
    stage.steps();
    ASSERT_NEAR(scene->camera3D->IdealPitch(), before, 2);
  }
}

TEST_F(Match, TheTargetStaysBelowTheNamesUntilItIsHit) {
  for (const float force : {0.1f, 0.3f, 1.0f}) {
    startMatch(PoolType::EIGHTBALL, false);
    scene->camera3D->camera().widest = kWideScreen;
    scene->OnSwitchView(1);
    stage.seconds(1);
    scene->PullCue(force);
    scene->Strick(force);
    for (stage.steps(); match->IsRunningState() && match->GameRoundState().firsthit < 0; stage.steps())
      ASSERT_LT(pixel(TableView::ballPosition(match->M_PoolTable().balls[1])).y / surfaceSize().y, 0.86f)
          << force;
  }
}

/// Wherever the balls of a break run, the 3D view shows them.
TEST_F(Match, RunningBallsStayInTheView) {
  startMatch(PoolType::EIGHTBALL, false);
  scene->OnSwitchView(1);
  stage.seconds(1);
  scene->PullCue(1);
  scene->Strick(1);
  int seen = 0, missed = 0;
  for (stage.steps(20); match->IsRunningState(); stage.steps())
    for (const auto& ball : match->M_PoolTable().balls) {
      if (!ball.visible || !ball.IsMoving()) continue;
      const Vec2 at = pixel({ball.y * 0.1f, 3, ball.x * 0.1f}) / surfaceSize();
      (std::min(at.x, at.y) > 0 && std::max(at.x, at.y) < 1 ? seen : missed)++;
    }
  EXPECT_LT(missed, seen / 100);
}
}  // namespace
