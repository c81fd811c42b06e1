#include <google/protobuf/util/message_differencer.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <optional>
#include <stdexcept>
#include <thread>

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/BallPlaces.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/match/Verify.h"
#include "data/tables/play/VsModeData.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTypes.h"
#include "match/MatchTypes.h"
#include "match/PlaySceneCtr.h"
#include "match/online/OnlineMatch.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/poolproto.h"
#include "server/core/TestClient.h"
#include "server/net/ServerSocket.h"

using namespace com::halvorine::proto;

namespace {

constexpr int kMode = 1;         // id of the 8-ball mode that the tests play
constexpr int kResultFinal = 1;  // CCRoundResultResponse::rrr_state

/// Records what the match shows.
struct RecordingHud : MatchHud {
  std::vector<std::string> tips;
  float pullForce = 0;
  float wheelDistance = 0;  // how far the fine-aim wheel has turned, in both directions together
  bool isSpinOpen = false;
  bool isGray = false;     // the player can't use the controls
  bool hasArrows = false;  // around the ball in hand while the player moves it
  int praiseCount = 0, oppoCueId = -1, oppoConnection = 0;
  PushOut pushOut = PushOut::Hidden;
  std::optional<bool> showsOwnCue;  // the power bar shows the player's cue

  void AddTip(std::string_view text, Color) override { tips.emplace_back(text); }
  void Oppo_Pull(float force) override { pullForce = force; }
  void TurnWheel(float distance) override { wheelDistance += std::abs(distance); }
  void Oppo_OpenSpin() override { isSpinOpen = true; }
  void ShowPots(const pool::RoundState&) override { ++praiseCount; }
  void SetMoveBallVisible(bool visible) override { hasArrows = visible; }
  void SetGray(bool gray) override { isGray = gray; }
  void UpdatePushOut(PushOut state, bool) override { pushOut = state; }
  void UpateUI_OppoNetStateCtr(int state, float) override { oppoConnection = state; }
  void UpdateUI_CueIcon(bool isSelf) override { showsOwnCue = isSelf; }
  void OnChangeCue(bool isSelf, int cueId) override {
    if (!isSelf) oppoCueId = cueId;
  }
};

/// An online match between the game and a guest, whose messages the test sends. A test server connects them.
class OnlineTable : public testing::Test {
 protected:
  void SetUp() override {
    addEngineTypes();
    if (!types().find("PoolCtr")) addMatchTypes();
    GameData::Restart();
    GameData::Load();
    server.emplace();
    guest = std::make_shared<TestClient>(*server);
    server->clock.pauseFactor = 0;  // no pauses that only look natural
    server->clock.wallMs = [this] { return now.load(); };
    server->AcceptGames(serverSocket);
    serverSocket.onFrame = [this](int code, int64_t, const std::string& body) {
      requests.emplace_back(code, body);
    };
    thread = std::thread([this] { serverSocket.Run(); });
    auto device = std::make_unique<Device>();
    device->port = serverSocket.Port();
    Platform::Init(std::move(device));

    instantiate("scene/Table");
    scene = PlaySceneCtr::Instance().get();
    match = scene->poolCtr.get();
    loop().on(Loop::Phase::GameManager, *this->scene, [] { NetMgr::Instance().Update(); });
    EnterTable();
  }
  void TearDown() override {
    NetMgr::Instance().Close();
    scenes().clear();
    serverSocket.Stop();
    thread.join();
    Platform::Init();
    GameState::Instance().Reset();
    GameData::Restart();
  }

  void EnterTable() {
    NetMgr& net = NetMgr::Instance();
    net.Init();
    net.SetNetMsgCallback_PlayScene();
    net.StartLogin({});
    ASSERT_TRUE(Until([&] { return net.IsLoginSuccessed(); }));
    CCMatchRequest search;
    search.set_contest_type(kMode);
    serverSocket.InvokeAndWait([&] {
      server->Execute("opponent nobody");  // no computer opponent takes the guest's place
      search.set_user_id(guest->LogIn().player().id());
      guest->SendToServer(search);
    });
    PoolData& data = GameData::Instance().poolData;
    data.SetVsModeData(VsModeData::GetVsModeDataById(kMode));
    net.Match();
    ASSERT_TRUE(Until([&] { return GameData::Instance().netData.MatchSuccess(); }));
    data.isNetVs = true;
    scene->Enter();
    scene->StartGame();
    match->SetHud(&hud);
    SendAsGuest(CCRoundPrepareRequest());
    ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
    if (!match->IsSelfTurn()) PassTurn();
    ASSERT_TRUE(match->IsSelfTurn());
    // After a passed break the match waits until the ball in hand is placed.
    scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
    scene->OnPlayDragPanel_TouchUp(match->CueBallPixel());
  }
  template <class M>
  void SendAsGuest(const M& message) {
    serverSocket.InvokeAndWait([&] { guest->SendToServer(message); });
  }
  /// Ends the time of the turn. In the guest's turn the game waits 2 s longer, so the value must be below -2.
  void EndTurnTime() { GameData::Instance().runningData.roundTime = -5; }
  /// Waits until the result of this turn is final, and begins the next turn.
  void StartNextTurn() {
    ASSERT_TRUE(Until([&] { return match->IsPrepareState(); }));
    SendAsGuest(CCRoundPrepareRequest());
    ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
  }
  /// Ends the turn without a shot, and begins the turn of the next player.
  void PassTurn() {
    SendGuestResult();
    EndTurnTime();
    StartNextTurn();
  }
  /// Sends the guest's result of this turn. If it differs from the game's result, the server decides which
  /// result counts: after a turn without a shot, the other player has the next turn.
  void SendGuestResult(bool claimsVictory = false) {
    CCRoundResultRequest request;
    auto& result = *request.mutable_rrs();
    for (const BallState& ball : ballStates(match->M_PoolTable().balls)) ball.CopyTo(*result.add_balls());
    result.set_turn(claimsVictory ? 1 : 2);  // who shoots next: 1 the guest, 2 the game's player
    result.set_win(claimsVictory ? 0 : -1);  // 0: the guest has won, -1: the match continues
    result.set_free_ball_state(0);
    SendAsGuest(request);
  }
  /// As PassTurn, but the guest sends exactly the same result as the game.
  void LetTimeRunOut() {
    EndTurnTime();
    ConfirmResult();
  }
  /// Waits for the game's result and sends the same result for the guest, but with the cue ball at `cueBall`.
  /// Then begins the next turn.
  void ConfirmResult(std::optional<Vec2> cueBall = {}) {
    ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
    CCRoundResultRequest request;
    auto& result = *request.mutable_rrs();
    result = *match->Online().ReportedResult();
    result.set_turn(result.turn() == 1 ? 2 : 1);  // the same player, seen from the guest's side
    if (cueBall) {
      result.mutable_balls(0)->set_pos_x(cueBall->x);
      result.mutable_balls(0)->set_pos_y(cueBall->y);
    }
    SendAsGuest(request);
    StartNextTurn();
  }
  /// Sends an event of the guest to the game. `type`: Var::TYPE_...
  void SendMovement(int type, const std::function<void(CCGameData&)>& fill = {}) {
    CCPVPRequest movement;
    movement.set_user_id(kIgnored);
    movement.set_type(type);
    if (fill) fill(*movement.mutable_data());
    SendAsGuest(movement);
  }
  static void SetCueBall(CCGameData& data, Vec2 position) {
    auto& ball = *data.add_ball_pos();
    ball.set_ball_id(0);
    ball.set_pos_x(position.x);
    ball.set_pos_y(position.y);
    ball.set_is_visible(true);
    ball.set_is_available(true);
  }
  /// Steps until the condition is true. Returns false after five minutes of game time.
  template <class Condition>
  bool Until(Condition condition) {
    const double end = clockNow().game + 5 * 60;
    while (!condition()) {
      if (clockNow().game > end) return false;
      Step();
    }
    return true;
  }
  /// Steps the game for some time. In one second, all sent messages arrive.
  void StepFor(float seconds = 1) {
    for (; seconds > 0; seconds -= Clock::kStep) Step();
  }
  /// Steps the game and the test server, which uses the game's clock. Then waits until a heartbeat has
  /// returned, and with it everything that was sent before: on a busy machine, neither side gets ahead of the
  /// other. While the game connects, a step takes as long as in real time.
  void Step() {
    stage.steps();
    now = clockNow().wallMs;
    serverSocket.InvokeAndWait([this] { serverSocket.onTimer(); });
    if (GameData::Instance().netData.connectState == ConnectState::RUNNING)
      std::this_thread::sleep_for(std::chrono::duration<float>(Clock::kStep));
    NetMgr& net = NetMgr::Instance();
    bool hasReturned = false;
    const Alive listener;
    net.messages.On<CCHeartbeatResponse>(
        listener, [&](auto& beat) { hasReturned = beat.request_time() == TimeUtil::CurrentTimeMills(); });
    loop().clock.dt = loop().clock.realDt = 0;  // no game time passes while the heartbeat is on its way
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    for (net.HeartbeatRequest(); !hasReturned && net.CheckNetConnect(); net.Update()) {
      if (std::chrono::steady_clock::now() > deadline)  // an exception also ends the loops that call this
        throw std::runtime_error("The server has not answered a heartbeat for three minutes.");
      std::this_thread::yield();
    }
  }
  /// Returns the types of all movements that the game has sent since the last call.
  std::vector<int> TakeMovementTypes() {
    std::vector<int> types;
    serverSocket.InvokeAndWait([&] {
      for (const auto& [code, body] : requests)
        if (CCPVPRequest movement; code == CodeOf<CCPVPRequest> && movement.ParseFromString(body))
          types.push_back(movement.type());
      requests.clear();
    });
    return types;
  }
  /// Returns how many requests of type M the game has sent since the last TakeMovementTypes.
  template <class M>
  int RequestCount() {
    int count = 0;
    serverSocket.InvokeAndWait([&] {
      for (const auto& [code, body] : requests) count += code == CodeOf<M>;
    });
    return count;
  }

  /// Tells the game the address of the test server.
  struct Device : Host {
    int port = 0;
    std::optional<HostValue> Call(std::string_view method, std::span<const HostValue>) override {
      if (method == "internalGetServerAddr") return "127.0.0.1";
      if (method == "internalGetServerPort") return port;
      return {};
    }
  };

  std::optional<TestServer> server;
  ServerSocket serverSocket;
  std::shared_ptr<TestClient> guest;
  std::vector<std::pair<int, std::string>> requests;  // codes and bodies, as the test server received them
  std::thread thread;
  std::atomic<int64_t> now = clockNow().wallMs;  // the server's time
  Stage stage;
  RecordingHud hud;
  PlaySceneCtr* scene = nullptr;
  PoolCtr* match = nullptr;
};

TEST_F(OnlineTable, TheOpponentCannotMoveThePlayersCue) {
  scene->FineAdjustCue({0, 20});
  const float angle = match->GetAimAngle();
  const Vec3 ball = match->CueBall();
  const auto moveEverything = [](CCGameData& data) {
    data.set_aimangle(77);
    data.set_strength(1);
    data.set_idealyaw(77);
    data.set_view_state(PlaySceneCtr::kViewState3D);
    data.set_targetpocketid(3);
    SetCueBall(data, {100, 100});
  };
  constexpr int kEventsThatChangeTheTable[] = {Var::TYPE_ADJUST_ANGLE,
                                               Var::TYPE_ADJUST_SPIN,
                                               Var::TYPE_ADJUST_STRENGTH,
                                               Var::TYPE_ADJUST_SPIN_CLOSE,
                                               Var::TYPE_QUICK_ADJUST_ANGLE,
                                               Var::TYPE_FINE_ADJUST_ANGLE,
                                               Var::TYPE_ADJUST_SPIN_SHOW,
                                               Var::TYPE_FREEBALL_SELECTED,
                                               Var::TYPE_FREEBALL_MOVE,
                                               Var::TYPE_FREEBALL_SELECTED_CANCLE,
                                               Var::TYPE_SHOWBREAKOFF_ANIMATION,
                                               Var::TYPE_ADJUST_ANGLE_3D,
                                               Var::TYPE_FIND_ADJUST_ANGLE_3D,
                                               Var::TYPE_SWITCHVIEW_BTN,
                                               Var::TYPE_PICKPOCKET_END,
                                               Var::TYPE_PUSHOUT,
                                               Var::TYPE_GIVEUPSTROKE};
  for (const int type : kEventsThatChangeTheTable) SendMovement(type, moveEverything);
  SendGuestResult(/*claimsVictory=*/true);  // the guest also claims a false victory
  StepFor();
  EXPECT_EQ(match->GetAimAngle(), angle);
  EXPECT_EQ(match->CueBall(), ball);
  EXPECT_TRUE(match->CueVisible() && scene->IsView2D());
  EXPECT_EQ(hud.pullForce, 0);
  EXPECT_FALSE(hud.isSpinOpen);
  EXPECT_EQ(match->GameRoundState().callPocket_HoleId, -1);
  EXPECT_TRUE(match->IsWaittingState() && match->IsSelfTurn());
}

TEST_F(OnlineTable, MovementsAreSentOnceASecondAndStopWithTheShot) {
  StepFor();
  TakeMovementTypes();
  const Vec2 besideBall = match->CueBallPixel() + Vec2(200, 0);
  scene->OnPlayDragPanel_TouchDown(besideBall);
  for (int i = 0; i < 156; ++i) {  // 2.6 s: sent after 0, 1 and 2 s, and at the end
    scene->OnPlayDragPanel_Drag({0, 0.5f});
    stage.steps();
  }
  scene->OnPlayDragPanel_TouchUp({});
  StepFor();
  EXPECT_EQ(TakeMovementTypes(), std::vector<int>({1, 1, 1, 1})) << "other games know this movement as 1";

  scene->FineAdjustCue({0, 20});
  stage.steps(5);
  scene->PullCue(0.5f);
  scene->Strick(0.5f);
  StepFor(3);
  const auto sent = TakeMovementTypes();
  EXPECT_EQ(std::count(sent.begin(), sent.end(), Var::TYPE_FINE_ADJUST_ANGLE), 1)
      << "the movement of the fine-aim wheel must be sent once";
}

TEST_F(OnlineTable, AnInterruptedShotIsRepeatedButCountsOnce) {
  int shots = 0;
  const Alive listener;
  PoolData::onAchievementProgress.AddListener(
      listener, [&](int id, int) { shots += id == PoolData::COUNTED_CLEAN_SHOT; });
  // The connection breaks for a second as soon as the server has received the shot.
  serverSocket.InvokeAndWait(
      [&] { server->Execute("cut 1s after " + std::to_string(CodeOf<CCNewShootRequest>)); });
  scene->PullCue(1);
  scene->Strick(1);
  const auto shot = GameData::Instance().poolData.recordShootData;
  scene->OnResume();  // after a return from the background, the game logs in at once, not after the shot
  ASSERT_TRUE(match->IsReloginState());
  ASSERT_TRUE(Until([&] { return match->IsRunningState(); }));
  EXPECT_EQ(GameData::Instance().poolData.recordShootData.aimAngle, shot.aimAngle);
  EXPECT_TRUE(match->M_PoolTable().isFirstShoot) << "this shot is still the break";
  ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
  EXPECT_EQ(RequestCount<CCNewShootRequest>(), 1);
  EXPECT_EQ(shots, !match->GameRoundState().fouled) << "a shot without a foul must count once";
  const auto reported = match->Online().ReportedResult();

  // The game returns from the background again before the guest has sent a result. It must send the same
  // result again, in a new message.
  scene->OnResume();
  ASSERT_TRUE(Until(
      [&] { return match->IsWaitingRoundResultState() && match->Online().ReportedResult() != reported; }));
  auto first = *reported, again = *match->Online().ReportedResult();
  first.clear_confirm_state();  // the server sets it, and ignores the game's value
  again.clear_confirm_state();
  EXPECT_TRUE(google::protobuf::util::MessageDifferencer::Equivalent(first, again))
      << first.ShortDebugString() << "\n"
      << again.ShortDebugString();
  EXPECT_EQ(RequestCount<CCNewShootRequest>(), 1);
  SendGuestResult();
  ASSERT_TRUE(Until([&] { return match->IsPrepareState(); }));
  EXPECT_FALSE(match->M_PoolTable().isFirstShoot) << "the break is over";
}

TEST_F(OnlineTable, MovesDuringAReconnectionAreShown) {
  auto& data = GameData::Instance();
  // The player's time runs out, so the guest has the next turn.
  EndTurnTime();
  ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
  SendGuestResult();
  ASSERT_TRUE(Until([&] { return match->IsPrepareState(); }));
  SendAsGuest(CCRoundPrepareRequest());
  ASSERT_TRUE(Until([&] { return match->IsWaittingState() && !match->IsSelfTurn(); }));

  // The guest switches the view after the player's login was answered, but before the match continues.
  scene->OnResume();
  ASSERT_TRUE(Until([&] { return data.netData.playGameStateData.isvalid; }));
  SendMovement(Var::TYPE_SWITCHVIEW_BTN, [](auto& view) { view.set_view_state(1); });  // the 3D view
  ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
  EXPECT_FALSE(scene->IsView2D());

  // The game has restarted, and logs in from the menu. The guest shoots before the table opens.
  NetMgr& net = NetMgr::Instance();
  scene->Exit();
  net.SetNetMsgCallback_MenuScene();
  net.StartReconnect(/*inPvp=*/false, {});
  ASSERT_TRUE(Until([&] { return data.netData.playGameStateData.isvalid; }));
  CCNewShootRequest shot;
  auto& stroke = *shot.mutable_shoot_status();
  for (const BallState& ball : data.poolData.balls) ball.CopyTo(*stroke.add_balls());
  stroke.set_strength(3000);
  SendAsGuest(shot);
  StepFor();
  const PlayGameStateData interrupted = data.netData.playGameStateData;
  net.SetNetMsgCallback_PlayScene();
  scene->Enter();
  scene->ResumeGame();
  data.netData.resume_SyncData.Update(*interrupted.ccsyncdata);
  match->ResumeOnline();
  EXPECT_TRUE(Until([&] { return !match->IsWaittingState(); }));
  EXPECT_TRUE(match->IsRunningState()) << "the shot was lost";
}

TEST_F(OnlineTable, AMatchThatIsMissingInALoginContinuesAfterTheNextLogin) {
  auto& data = GameData::Instance();
  // The last login's answer didn't contain the match. The game notices this in its next step.
  data.netData.OnLoginSent();
  data.netData.OnLoginAnswer(/*isMatchRunning=*/false, /*isNewConnection=*/true);
  ASSERT_TRUE(Until([&] { return match->IsReloginState(); }));
  ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState() || match->IsWaittingState(); }));
  StepFor();
  EXPECT_FALSE(match->IsReloginState()) << "the game must not log in again and again";
  CCWinResponse result;
  result.mutable_status()->set_status(Var::STATUS_OK);
  NetMgr::Instance().messages.Simulate(result);
  StepFor();
  EXPECT_TRUE(match->IsGameEndState()) << "the result has not ended this match";
}

TEST_F(OnlineTable, AMissingOpponentIsShownUntilTheTurnHasAFinalResult) {
  auto& data = GameData::Instance();
  data.netData.resume_SyncData.oppoOfflineEndTime = TimeUtil::CurrentTimeMills_Server() + 20000;
  match->ResumeOnline();
  EXPECT_EQ(hud.oppoConnection, MatchHud::kReconnecting);
  EndTurnTime();
  ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
  SendGuestResult();
  ASSERT_TRUE(Until([&] { return match->IsPrepareState(); }));
  EXPECT_EQ(hud.oppoConnection, MatchHud::kConnected);
}

TEST_F(OnlineTable, AnOpponentWhoLeavesOrReturnsDuringAReconnectionIsNoticed) {
  const auto reconnectWhile = [&](const std::function<void()>& opponentActs) {
    scene->OnResume();
    ASSERT_TRUE(Until([] { return GameData::Instance().netData.playGameStateData.isvalid; }));
    serverSocket.InvokeAndWait(opponentActs);  // after the login's answer, but before the match continues
    ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
  };
  reconnectWhile([&] { guest->Close(); });
  EXPECT_EQ(hud.oppoConnection, MatchHud::kReconnecting);
  reconnectWhile([&] { guest->LogIn(guest->Last<CCLoginResponse>()); });
  EXPECT_EQ(hud.oppoConnection, MatchHud::kConnected);
}

TEST_F(OnlineTable, OnlyAResumedMatchKeepsThe3DView) {
  scene->OnSwitchView();
  match->Listener().ViewSwitched();  // the server stores the 3D view
  StepFor(1);
  // The server isn't notified of this switch. The match must resume with the view that the server has stored.
  scene->OnSwitchView();
  scene->OnResume();
  ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
  EXPECT_FALSE(scene->IsView2D());
  scene->StartGame();  // a rematch begins with the view from above, like the opponent's
  EXPECT_TRUE(scene->IsView2D());
}

TEST_F(OnlineTable, AMatchThatBeganOfflineCanBeResumed) {
  GameData::Instance().netData.playOnOffline = true;  // the login in the menu was slow
  scene->StartGame();
  scene->OnResume();
  EXPECT_TRUE(Until([&] { return match->IsWaittingState(); }));
}

/// The answer to a login of the menu may arrive when the match is already open at the table. Then the game
/// must not offer to resume this match.
TEST_F(OnlineTable, ALoginAnswerThatArrivesAtTheTableLeavesNoMatchToResume) {
  GameData::Instance().netData.playGameStateData.isvalid = true;
  CCLoginResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  answer.set_old_user(true);
  NetMgr::Instance().messages.Simulate(answer);
  EXPECT_FALSE(GameData::Instance().netData.playGameStateData.isvalid);
}

TEST_F(OnlineTable, In3DEachPlayerKeepsTheirPitch) {
  scene->OnSwitchView();
  const CameraSF& orbit = *scene->camera3D;
  scene->camera3D->IdealPitch(25);
  scene->PullCue(0.2f);
  scene->Strick(0.2f);  // too weak to pot anything: the turn passes
  ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
  SendGuestResult();
  StartNextTurn();
  ASSERT_FALSE(match->IsSelfTurn());

  SendMovement(Var::TYPE_ADJUST_ANGLE_3D, [](auto& data) { data.set_idealpitch(60), data.set_idealyaw(10); });
  const float oldPitch = orbit.IdealPitch();
  float minPitch = oldPitch;
  for (int i = 0; i < 20; ++i) {
    StepFor(0.2f);
    minPitch = std::min(minPitch, orbit.IdealPitch());
  }
  EXPECT_EQ(minPitch, oldPitch) << "the pitch has dropped before it rose";
  EXPECT_NEAR(orbit.IdealPitch(), 60, 0.1f);

  TakeMovementTypes();
  PassTurn();
  ASSERT_TRUE(match->IsSelfTurn());
  float sent = 0;
  StepFor(1.5f);
  serverSocket.InvokeAndWait([&] {
    for (const auto& [code, body] : requests)
      if (CCPVPRequest view; code == CodeOf<CCPVPRequest> && view.ParseFromString(body))
        sent = view.data().idealpitch();
  });
  EXPECT_NEAR(sent, 25, 0.1f);
  EXPECT_NEAR(orbit.IdealPitch(), 25, 0.1f);
}

TEST_F(OnlineTable, In3DTheOpponentsViewTurnsTheShortWay) {
  PassTurn();
  scene->OnSwitchView(PlaySceneCtr::kViewState3D);
  const auto look = [&](float yaw) {
    SendMovement(Var::TYPE_ADJUST_ANGLE_3D,
                 [yaw](auto& data) { data.set_idealpitch(30), data.set_idealyaw(yaw); });
  };
  look(170);
  StepFor(3);
  look(190);  // 20 degrees further, across 180
  StepFor(0.5f);
  const float oldYaw = scene->camera3D->Yaw();
  SendMovement(Var::TYPE_FREEBALL_SELECTED_CANCLE);  // shows the cue
  StepFor(3);
  EXPECT_NEAR(scene->camera3D->Yaw(), oldYaw, 10) << "the view has turned back when the cue appeared";
}

/// The opponent often switches the view while their last movement is still being shown.
TEST_F(OnlineTable, TheOpponentsAimStaysWhenTheyReturnToAView) {
  PassTurn();
  const auto aim = [&](int type, float angle) {
    SendMovement(type, [angle](auto& data) { data.set_aimangle(angle); });
  };
  const auto look = [&](float yaw) {
    SendMovement(Var::TYPE_ADJUST_ANGLE_3D,
                 [yaw](auto& data) { data.set_idealpitch(30), data.set_idealyaw(yaw); });
  };
  const auto switchTo = [&](int view) {
    SendMovement(Var::TYPE_SWITCHVIEW_BTN, [view](auto& data) { data.set_view_state(view); });
  };
  aim(Var::TYPE_FINE_ADJUST_ANGLE, 20);
  StepFor(0.5f);
  switchTo(PlaySceneCtr::kViewState3D);
  StepFor(0.1f);
  EXPECT_NEAR(match->GetAimAngle(), 20, 0.1f) << "the view must open along the opponent's aim";
  look(60);
  StepFor(3);
  hud.wheelDistance = 0;
  StepFor(1);
  EXPECT_EQ(hud.wheelDistance, 0) << "the wheel turns although nobody uses it";
  switchTo(PlaySceneCtr::kViewState2D);
  StepFor(2);
  EXPECT_NEAR(match->GetAimAngle(), 60, 0.1f) << "the cue has turned back to the earlier aim";

  switchTo(PlaySceneCtr::kViewState3D);
  look(90);
  StepFor(0.5f);
  switchTo(PlaySceneCtr::kViewState2D);
  StepFor(0.1f);
  EXPECT_NEAR(match->GetAimAngle(), 90, 0.1f) << "the cue must point along the opponent's view";
  aim(Var::TYPE_QUICK_ADJUST_ANGLE, 20);
  StepFor();
  switchTo(PlaySceneCtr::kViewState3D);
  StepFor(2);
  EXPECT_NEAR(match->GetAimAngle(), 20, 0.1f) << "the view has turned back to the earlier aim";
}

/// In the opponent's turn, the game waits a little longer than the turn lasts, because a shot from the last
/// moment may still arrive.
TEST_F(OnlineTable, TheOpponentsTurnEndsALittleAfterItsTime) {
  for (const float graceTime : {0, 2}) {  // s: the player's turn, then the opponent's
    ASSERT_EQ(match->IsSelfTurn(), graceTime == 0);
    GameData::Instance().runningData.roundTime = 1;
    StepFor(0.9f + graceTime);
    EXPECT_TRUE(match->IsWaittingState());
    StepFor(0.2f);
    EXPECT_TRUE(match->IsWaitingRoundResultState());
    ConfirmResult();
  }
}

/// The server refuses a shot after the end of the turn, so the player's clock must not show more time.
TEST_F(OnlineTable, ASlowLoginDoesNotMakeTheTurnLonger) {
  TimeUtil::TIMEGAPMILLS -= 10000;  // the login's answer was 10 s old when it set the clock
  LetTimeRunOut();
  LetTimeRunOut();
  ASSERT_TRUE(match->IsSelfTurn());
  EXPECT_NEAR(GameData::Instance().runningData.roundTime, Var::STANDARD_ROUNDTIME, 1);
}

TEST_F(OnlineTable, ATimeOutReleasesTheBallInHand) {
  auto& data = GameData::Instance();
  scene->OnPlayDragPanel_TouchDown(match->CueBallPixel());
  ASSERT_TRUE(hud.hasArrows && !hud.isGray);
  hud.pushOut = MatchHud::PushOut::Offered;
  EndTurnTime();
  ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
  EXPECT_FALSE(hud.hasArrows);
  EXPECT_EQ(hud.pushOut, MatchHud::PushOut::Hidden);
  EXPECT_TRUE(hud.isGray);

  // This device plays the next turn for a computer opponent. The game must also send the server the position
  // in which the computer places the ball.
  data.poolData.isOpponentAI = true;
  TakeMovementTypes();
  SendGuestResult();
  ASSERT_TRUE(Until([&] { return match->IsPrepareState(); }));
  SendAsGuest(CCRoundPrepareRequest());
  ASSERT_TRUE(Until([&] { return RequestCount<CCNewShootRequest>() != 0; })) << "the computer has not shot";
  const auto sent = TakeMovementTypes();
  EXPECT_EQ(std::count(sent.begin(), sent.end(), Var::TYPE_FREEBALL_MOVE), 1);
}

TEST_F(OnlineTable, TheOpponentsAimIsShownRightAfterTheBallIsPlaced) {
  PassTurn();
  ASSERT_TRUE(!match->IsSelfTurn() && match->IsBallInHand());
  SendMovement(Var::TYPE_FREEBALL_SELECTED);
  SendMovement(Var::TYPE_FREEBALL_MOVE, [](auto& data) { SetCueBall(data, {-500, 300}); });
  SendMovement(Var::TYPE_FREEBALL_SELECTED_CANCLE);
  SendMovement(Var::TYPE_QUICK_ADJUST_ANGLE, [](auto& data) { data.set_aimangle(77); });
  StepFor(3);
  EXPECT_TRUE(match->CueVisible());
  EXPECT_NEAR(match->GetAimAngle(), 77, 0.1f);
}

/// The game misses how the opponent places the ball when the connection is lost at that time.
TEST_F(OnlineTable, TheOpponentsAimIsShownAfterAReconnection) {
  PassTurn();
  ASSERT_TRUE(!match->IsSelfTurn() && match->IsBallInHand());
  scene->OnResume();
  ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
  SendMovement(Var::TYPE_ADJUST_ANGLE, [](auto& data) {
    data.set_aimangle(77);
    SetCueBall(data, {-500, 300});
  });
  StepFor(3);
  EXPECT_TRUE(match->CueVisible());
  EXPECT_NEAR(match->GetAimAngle(), 77, 0.1f);
  const auto& ball = match->M_PoolTable().balls[0];
  EXPECT_EQ(Vec2(ball.x, ball.y), Vec2(-500, 300));
}

TEST_F(OnlineTable, TheOpponentGetsTheLastPositionOfABallReleasedInMotion) {
  ASSERT_TRUE(match->IsBallInHand());
  const Vec2 ball = match->CueBallPixel();
  StepFor();
  TakeMovementTypes();  // forgets the earlier movements
  scene->OnPlayDragPanel_TouchDown(ball);
  StepFor(0.1f);
  scene->OnPlayDragPanel_Drag({0, 20});  // in the same step as the release
  scene->OnPlayDragPanel_TouchUp(ball + Vec2(0, 20));
  StepFor();
  std::optional<float> sent;
  serverSocket.InvokeAndWait([&] {
    for (const auto& [code, body] : requests)
      if (CCPVPRequest movement; code == CodeOf<CCPVPRequest> && movement.ParseFromString(body) &&
                                 movement.type() == Var::TYPE_FREEBALL_MOVE)
        sent = movement.data().ball_pos(0).pos_y();
  });
  EXPECT_EQ(sent, match->M_PoolTable().balls[0].y);
}

TEST_F(OnlineTable, AimingPlacesTheBallInHandInTheOpponentsGameToo) {
  StepFor();
  match->aim.shown = false;  // as at the beginning of a turn with the ball in hand
  TakeMovementTypes();       // forgets the earlier movements
  const Vec2 besideBall = match->CueBallPixel() + Vec2(200, 0);
  scene->OnPlayDragPanel_TouchDown(besideBall);
  scene->OnPlayDragPanel_QuickTap(besideBall);
  StepFor();
  EXPECT_EQ(TakeMovementTypes(),
            std::vector<int>({Var::TYPE_FREEBALL_SELECTED_CANCLE, Var::TYPE_QUICK_ADJUST_ANGLE}));
  scene->OnPlayDragPanel_TouchUp(besideBall);

  // This touch is so close to the ball that it first picks up the ball.
  const Vec2 nearBall = scene->CurrentCamera().worldToScreen(match->CueBall() + Vec3(5, 0, 5));
  scene->OnPlayDragPanel_TouchDown(nearBall);
  StepFor(0.1f);
  scene->OnPlayDragPanel_QuickTap(nearBall);
  scene->OnPlayDragPanel_TouchUp(nearBall);
  StepFor();
  const auto sent = TakeMovementTypes();
  EXPECT_EQ(std::count(sent.begin(), sent.end(), Var::TYPE_FREEBALL_SELECTED), 1);
  EXPECT_EQ(sent.back(), Var::TYPE_QUICK_ADJUST_ANGLE)
      << "the aim must be sent last, or the opponent sees that the ball is taken again";

  // In the guest's turn, the cue appears when the guest has placed the ball.
  PassTurn();
  ASSERT_FALSE(match->CueVisible());
  SendMovement(Var::TYPE_FREEBALL_SELECTED_CANCLE);
  StepFor();
  EXPECT_TRUE(match->CueVisible());
}

TEST_F(OnlineTable, AReconnectionRestartsTheTurnForBothPlayers) {
  hud.oppoConnection = MatchHud::kReconnecting;  // the game has missed that the opponent is back
  TakeMovementTypes();
  scene->OnResume();
  ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
  StepFor();
  EXPECT_EQ(hud.oppoConnection, MatchHud::kConnected);
  const auto sent = TakeMovementTypes();
  for (const int type : {Var::TYPE_ADJUST_SPIN_CLOSE, Var::TYPE_ADJUST_STRENGTH, Var::TYPE_FREEBALL_MOVE})
    EXPECT_EQ(std::count(sent.begin(), sent.end(), type), 1)
        << "the opponent must see that the controls are released";

  SendMovement(Var::TYPE_QUICK_ADJUST_ANGLE, [](auto& data) { data.set_aimangle(77); });
  StepFor();
  EXPECT_FLOAT_EQ(match->aim.angle, 77)
      << "an opponent who returns a little later must still be able to set the aim";
}

TEST_F(OnlineTable, AVictoryThatTheServerDoesNotConfirmIsWithdrawn) {
  pool::RoundState& round = match->GameRoundState();
  const auto claimVictory = [&] {
    round.state = pool::PoolRule::STATE_END;
    round.winner = 0;
  };
  claimVictory();  // by a shot that the server never received, because the connection broke
  scene->OnResume();
  ASSERT_TRUE(Until([&] { return match->IsWaittingState(); }));
  EXPECT_EQ(round.winner, -1) << "otherwise, every later result would claim the victory again";

  EndTurnTime();
  ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
  claimVictory();  // the guest's result doesn't confirm it
  SendGuestResult();
  ASSERT_TRUE(Until([&] { return match->IsPrepareState(); }));
  EXPECT_EQ(round.winner, -1);
  EXPECT_EQ(round.state, pool::PoolRule::STATE_WAITING) << "the next shot must be possible";
}

TEST_F(OnlineTable, TheOpponentsNewCueIsShown) {
  CCSyncData sync;
  sync.mutable_oppo_player_status()->set_cue_id(7);
  // The player's cue in the last shot. The player has chosen another cue since then.
  sync.mutable_self_player_status()->set_cue_id(0);
  GameData::Instance().playerData.cue_id = 3;
  GameData::Instance().netData.resume_SyncData.Update(sync);
  match->ResumeOnline();
  EXPECT_EQ(hud.oppoCueId, 7);
  EXPECT_EQ(match->CueId(/*isSelf=*/true), 3);
  sync.mutable_oppo_player_status()->clear_cue_id();  // 0, the first cue, may be missing in the message
  GameData::Instance().netData.resume_SyncData.Update(sync);
  match->ResumeOnline();
  EXPECT_EQ(hud.oppoCueId, 0);
}

TEST_F(OnlineTable, WhatTheServersRecordLacksStaysAsItIs) {
  PoolData& data = GameData::Instance().poolData;
  data.GetOppoData().cue_id = 7;
  CCSyncData sync;  // without the last shot and the players
  sync.set_turn(1);
  GameData::Instance().netData.resume_SyncData.Update(sync);
  match->ResumeOnline();
  ASSERT_TRUE(match->IsWaittingState());
  EXPECT_EQ(data.selfTargetPocketId, -1) << "the player must be able to call a pocket";
  EXPECT_EQ(data.GetOppoData().cue_id, 7);
}

TEST_F(OnlineTable, WithoutAMessageTheGameChecksWhetherTheMatchContinues) {
  SendGuestResult();
  EndTurnTime();
  ASSERT_TRUE(Until([&] { return match->IsPrepareState(); }));  // the guest is never ready
  const int logins = RequestCount<CCLoginRequest>();
  StepFor(29);  // the game waits 30 s
  EXPECT_EQ(RequestCount<CCLoginRequest>(), logins);
  ASSERT_TRUE(Until([&] { return match->IsReloginState(); }));
  EXPECT_TRUE(Until([&] { return match->IsPrepareState(); })) << "the match must continue";
  EXPECT_EQ(RequestCount<CCLoginRequest>(), logins + 1);
}

TEST_F(OnlineTable, TheEndOfTheMatchIsShownOnce) {
  // The menu has logged in again, and the answer arrives at the table. This must not show the end twice.
  NetMgr& net = NetMgr::Instance();
  net.StartReconnect(/*inPvp=*/false, {});
  ASSERT_TRUE(Until([&] { return RequestCount<CCLoginRequest>() == 2 && net.IsLoginSuccessed(); }));

  int results = 0;
  const Alive listener;
  PoolData::onAchievementProgress.AddListener(listener,
                                              [&](int id, int) { results += id == PoolData::COUNTED_8BALL; });
  CCLeaveRoomRequest leave;
  leave.set_user_id(kIgnored);
  SendAsGuest(leave);
  ASSERT_TRUE(Until([&] { return match->IsGameEndState(); }));
  EXPECT_TRUE(match->IsResultComing());
  StepFor(4);  // until the result has been counted
  EXPECT_EQ(results, 1);
  EXPECT_EQ(std::count(hud.tips.begin(), hud.tips.end(), "You win"), 1);
  EXPECT_EQ(hud.tips.back(), "Opponent left the room.");
}

TEST_F(OnlineTable, TheRunningShotEndsFirstWhenTheOpponentLeaves) {
  CCLeaveRoomRequest leave;
  leave.set_user_id(kIgnored);
  SendAsGuest(leave);
  scene->PullCue(1);
  scene->Strick(1);  // too late: the server refuses the shot
  StepFor(1);
  EXPECT_TRUE(match->IsRunningState()) << "the balls must come to rest first";
  EXPECT_TRUE(Until([&] { return match->IsGameEndState(); }));
}

TEST_F(OnlineTable, TheLastShotIsNotPraisedAgainAtTheEnd) {
  match->GameRoundState().combo = 2;  // from the last shot
  serverSocket.InvokeAndWait([&] { server->Execute("match win", GameData::Instance().playerData.id); });
  ASSERT_TRUE(Until([&] { return match->IsGameEndState(); }));
  EXPECT_EQ(hud.praiseCount, 0);
}

TEST_F(OnlineTable, AfterAReconnectionOnlyAShotWithoutAFinalResultIsPraised) {
  CCSyncData sync;
  sync.set_turn(1);
  sync.set_comb(2);  // the combo before this shot; the opponent's result of the shot is missing
  auto& result = *sync.mutable_self_player_status()->mutable_rrs();
  constexpr int kStored = 2;  // `confirm_state`: the server has this game's result of the shot
  result.set_confirm_state(kStored);
  result.set_turn(1);
  auto& shot = *sync.mutable_shoot_status();
  shot.set_has_shooted(true);
  for (const BallState& ball : ballStates(match->M_PoolTable().balls)) ball.CopyTo(*shot.add_balls());
  const auto praiseCount = [&](int combo, int winner = -1) {
    result.mutable_pot_status()->set_comb(combo);
    result.set_win(winner);
    GameData::Instance().netData.resume_SyncData.Update(sync);
    hud.showsOwnCue.reset();
    match->ResumeOnline();
    EXPECT_TRUE(match->IsWaitingRoundResultState());
    EXPECT_EQ(hud.showsOwnCue, true) << "the power bar must show a cue after a restart, too";
    CCRoundResultResponse roundResult;
    roundResult.set_result(Var::RESULT_OK);
    roundResult.set_rrr_state(kResultFinal);
    *roundResult.mutable_sync_data() = sync;
    NetMgr::Instance().messages.Simulate(roundResult);
    return std::exchange(hud.praiseCount, 0);
  };
  EXPECT_EQ(praiseCount(0), 0) << "the shot has missed";
  EXPECT_EQ(praiseCount(3), 1);
  EXPECT_EQ(praiseCount(3, /*winner=*/1), 0) << "the shot has lost the match";

  // The server's result contains only its state. If the game sent this result again, the missing `win` would
  // count as 0: a victory.
  result.Clear();
  result.set_confirm_state(kStored);
  GameData::Instance().netData.resume_SyncData.Update(sync);
  match->ResumeOnline();
  EXPECT_TRUE(match->IsRunningState()) << "the shot must be repeated to get its result";
}

TEST_F(OnlineTable, AResultWithoutTheNumberOfShotsDoesNotRestoreTheBreak) {
  match->M_PoolTable().isFirstShoot = false;
  CCRoundResultResponse roundResult;
  roundResult.set_result(Var::RESULT_OK);
  roundResult.set_rrr_state(kResultFinal);
  roundResult.mutable_sync_data();
  NetMgr::Instance().messages.Simulate(roundResult);
  ASSERT_TRUE(match->IsPrepareState());
  EXPECT_FALSE(match->M_PoolTable().isFirstShoot);
}

TEST_F(OnlineTable, ALateResultOfThePreviousMatchIsIgnored) {
  CCRoundResultResponse roundResult;
  roundResult.set_result(Var::RESULT_OK);
  roundResult.set_rrr_state(kResultFinal);
  roundResult.mutable_sync_data()->mutable_oppo_player_status()->set_uid("another player");
  NetMgr::Instance().messages.Simulate(roundResult);
  EXPECT_TRUE(match->IsWaittingState());
  EXPECT_TRUE(match->IsSelfTurn());
}

TEST_F(OnlineTable, ATournamentIsWonEvenIfItsResultIsLate) {
  auto& data = GameData::Instance();
  int cups = 0;
  const Alive listener;
  PoolData::onAchievementProgress.AddListener(listener,
                                              [&](int id, int) { cups += id == PoolData::COUNTED_CUP; });
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(Var::TYPE_8BALL_TOUR_START_ID));
  ASSERT_TRUE(data.poolData.isTour);
  data.poolData.tourTurn = 2;  // the final: rounds count from 0
  data.netData.resume_SyncData.game_state = SyncData::kWon;
  match->ResumeOnline();
  ASSERT_TRUE(match->IsGameEndState());
  for (int i = 0; i < 60 * 14; ++i) stage.steps();  // 14 s: longer than the game waits for the result
  EXPECT_TRUE(data.poolData.isWin);
  EXPECT_EQ(cups, 1);

  // The result arrives after all. The tournament's bracket must not take it for the result of the next round.
  data.poolData.tourState = PoolData::TOURSTATE_PAUSE;
  CCWinResponse late;
  late.mutable_status()->set_status(Var::STATUS_OK);
  late.set_reward_exp(66);
  NetMgr::Instance().messages.Simulate(late);
  NetMgr::Instance().messages.Simulate(late);  // and again, as after a login
  EXPECT_FALSE(data.netData.outPlayWinData.isValid);
  EXPECT_EQ(data.netData.winData.rewardExp, 66);

  // The server announces the next match while this table is still open, and again in the bracket.
  CCNewMatchResponse next;
  next.set_result(Var::RESULT_OK);
  next.set_room_type(Var::TYPE_8BALL_TOUR_START_ID);
  next.mutable_opponent_info()->set_id("x");
  NetMgr::Instance().messages.Simulate(next);
  data.poolData.tourState = PoolData::TOURSTATE_RUNNING;
  NetMgr::Instance().StartNextRound();
  ASSERT_TRUE(data.netData.MatchSuccess());
  data.netData.OnTableEntered();
  NetMgr::Instance().messages.Simulate(late);
  EXPECT_TRUE(data.netData.winData.isValid)
      << "a match that is announced twice is still one match: its result must count";
}

TEST_F(OnlineTable, ACueBallOutsideTheTableDoesNotBlockTheMatch) {
  // Far away, just beyond a rail, and inside a cushion; mm.
  for (const Vec2 position : {Vec2(1e6f), Vec2(931, 659), Vec2(1020, -333)}) {
    SCOPED_TRACE(testing::Message() << "from " << position.x << ", " << position.y);
    LetTimeRunOut();
    ASSERT_FALSE(match->IsSelfTurn());
    CCNewShootRequest shot;
    auto& status = *shot.mutable_shoot_status();
    for (const BallState& ball : ballStates(match->M_PoolTable().balls)) ball.CopyTo(*status.add_balls());
    status.mutable_balls(0)->set_pos_x(position.x);
    status.mutable_balls(0)->set_pos_y(position.y);
    status.set_aim_angle(glm::degrees(std::atan2(position.y, position.x)));  // away from the table
    status.set_strength(1e6f);
    status.set_target_pocket_id(-1);
    SendAsGuest(shot);
    ASSERT_TRUE(Until([&] { return match->IsRunningState(); }));
    const double struck = clockNow().game;
    ASSERT_TRUE(Until([&] { return match->IsWaitingRoundResultState(); }));
    EXPECT_LT(clockNow().game - struck, 25) << "s: the shot must end soon";
    CCVerifyRequestStatus check;  // the verification must have the same result
    *check.mutable_shoot_status() = status;
    check.set_turn(2);  // the guest shoots
    check.set_is_first_shoot(true);
    const auto verified = Verify::HandleRequest(check).rrs(), reported = *match->Online().ReportedResult();
    EXPECT_EQ(verified.balls(0).pos_x(), reported.balls(0).pos_x());
    EXPECT_EQ(verified.turn(), reported.turn());
    ConfirmResult();
    EXPECT_TRUE(match->IsSelfTurn());
  }
}

TEST_F(OnlineTable, ABallInHandOutOfReachReturnsToTheTable) {
  LetTimeRunOut();
  ASSERT_FALSE(match->IsSelfTurn());
  EndTurnTime();
  ConfirmResult(Vec2(1e6f, -1e6f));
  EXPECT_TRUE(match->IsSelfTurn() && match->IsBallInHand());
  constexpr Vec2 kHeadSpot{-705, 0};  // mm
  EXPECT_EQ(match->M_PoolTable().balls[0].x, kHeadSpot.x);
  EXPECT_EQ(match->M_PoolTable().balls[0].y, kHeadSpot.y);
}

}  // namespace
