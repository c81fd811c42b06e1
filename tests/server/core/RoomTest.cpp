#include "server/core/Room.h"

#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/Verify.h"
#include "data/tables/play/VsModeData.h"
#include "pool/PoolRule.h"
#include "server/core/Bonus.h"
#include "server/core/TestClient.h"

namespace {

constexpr int kMode = 1;           // 8-ball with a small fee
constexpr int kStartCoins = 500;   // of a new player
constexpr int kTableDiffers = 22;  // CCNewShootResponse::result
constexpr int kBalls = 16;

/// A match between two players. The clock only moves when the test says so.
class RoomTest : public testing::Test {
 protected:
  RoomTest() {
    GameData::Restart();
    GameData::Load();
    server.emplace(TestServer::Setup{.folder = {}, .seed = 3});        // with this seed, the break is legal
    server->clock.wallMs = [] { return int64_t(1'700'000'000'000); };  // any time
    for (auto* client : {&first, &second}) {
      *client = std::make_shared<TestClient>(*server);
      (*client)->LogIn();
    }
    // The server gives the break to a player without any win. So `second` gets some wins.
    second->account->player.mutable_statis_data()->set_win_8(5);
    BeginMatch();
  }

  static void Search(TestClient& client) {
    CCMatchRequest request;
    request.set_user_id(kIgnored);
    request.set_contest_type(kMode);
    client.SendToServer(request);
  }
  /// Both players search for an opponent, and find each other.
  void BeginMatch() {
    Search(*first);
    Search(*second);
  }
  /// Both games are ready for the next round.
  void Prepare() {
    for (const auto& client : {first, second}) client->SendToServer(CCRoundPrepareRequest());
  }
  void PassTime(int seconds) { server->clock.Jump(seconds * 1000); }

  /// A shot from the head string into the rack.
  static CCNewShootRequest Shot(const CCSyncData& table) {
    CCNewShootRequest request;
    auto& shot = *request.mutable_shoot_status();
    shot.set_aim_angle(0.5f);
    shot.set_strength(kStrength);
    shot.set_target_pocket_id(-1);
    *shot.mutable_balls() = table.ball_pos();
    return request;
  }
  /// The result that a game reports after simulating the first shot of the match. `isOwnShot`: by the game's
  /// own player.
  static CCRoundResultRequest Result(const CCNewShootRequest& shot, bool isOwnShot) {
    CCVerifyRequestStatus played;
    *played.mutable_shoot_status() = shot.shoot_status();
    played.set_turn(isOwnShot ? kOwnTurn : kOpponentsTurn);
    played.set_rule(VsModeData::GetVsModeDataById(kMode)->m_Rule);
    played.set_is_first_shoot(true);
    CCRoundResultRequest request;
    *request.mutable_rrs() = Verify::HandleRequest(played, shot.shoot_status().balls()).rrs();
    return request;
  }
  static CCSyncData FirstTable(TestClient& client) { return client.Last<CCNewMatchResponse>().sync_data(); }
  static CCRoundResultResponse LastRound(TestClient& client) { return client.Last<CCRoundResultResponse>(); }
  static CCWinResponse MatchResult(TestClient& client) { return client.Last<CCWinResponse>(); }

  static constexpr float kStrength = 6000;                // mm/s
  static constexpr int kOwnTurn = 1, kOpponentsTurn = 2;  // `turn`, for the receiver of a message

  std::optional<TestServer> server;
  std::shared_ptr<TestClient> first, second;
};

TEST_F(RoomTest, BothPlayersSeeTheSameTable) {
  EXPECT_EQ(FirstTable(*first).turn(), kOwnTurn);
  EXPECT_EQ(FirstTable(*second).turn(), kOpponentsTurn);
  EXPECT_EQ(first->account->player.coin(), kStartCoins - VsModeData::GetVsModeDataById(kMode)->m_EntryFee);
  first->SendToServer(CCRoundPrepareRequest());
  EXPECT_EQ(first->Count<CCRoundPrepareResponse>(), 0u) << "the opponent is not ready";
  second->SendToServer(CCRoundPrepareRequest());
  EXPECT_EQ(first->Last<CCRoundPrepareResponse>().turn(), kOwnTurn);

  const auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  EXPECT_EQ(second->Last<CCPvpNewShootResponse>().request().shoot_status().strength(), kStrength);
  first->SendToServer(Result(shot, /*isOwnShot=*/true));
  EXPECT_EQ(first->Count<CCRoundResultResponse>(), 0u) << "the opponent hasn't reported a result yet";
  constexpr int kOtherCue = 3;
  first->account->player.mutable_asset_data()->set_cue_id(kOtherCue);
  second->SendToServer(Result(shot, /*isOwnShot=*/false));
  const auto firstsRound = LastRound(*first), secondsRound = LastRound(*second);
  constexpr int kResultFinal = 1;
  EXPECT_EQ(firstsRound.rrr_state(), kResultFinal);
  EXPECT_NE(firstsRound.sync_data().turn(), secondsRound.sync_data().turn());
  EXPECT_EQ(firstsRound.sync_data().shoot_status().target_pocket_id(), -1) << "no pocket is called yet";
  EXPECT_FALSE(firstsRound.sync_data().shoot_status().has_shooted());
  EXPECT_EQ(firstsRound.sync_data().self_player_status().once_game_statis().shoot_cnt(), 1);
  EXPECT_EQ(secondsRound.sync_data().oppo_player_status().once_game_statis().shoot_cnt(), 1);
  EXPECT_EQ(secondsRound.sync_data().oppo_player_status().cue_id(), kOtherCue)
      << "the player has changed the cue after the shot";
}

TEST_F(RoomTest, AnInvalidShotIsRejectedWithTheCurrentTable) {
  Prepare();
  const auto refused = [](TestClient& client, const CCNewShootRequest& shot) {
    client.SendToServer(shot);
    const auto answer = client.Last<CCNewShootResponse>();
    return answer.result() == kTableDiffers && answer.sync_data().ball_pos_size() == kBalls;
  };
  auto moved = Shot(FirstTable(*first));
  moved.mutable_shoot_status()->mutable_balls(8)->set_pos_x(10);
  EXPECT_TRUE(refused(*first, moved)) << "a ball has moved";
  EXPECT_TRUE(refused(*second, Shot(FirstTable(*second)))) << "it is the opponent's turn";
  auto cueBall = Shot(FirstTable(*first));
  cueBall.mutable_shoot_status()->mutable_balls(0)->set_pos_y(50);
  EXPECT_FALSE(refused(*first, cueBall)) << "the cue ball is in hand, so it may be anywhere";
  EXPECT_TRUE(refused(*first, cueBall)) << "a round has only one shot";
  EXPECT_EQ(second->Count<CCPvpNewShootResponse>(), 1u);
}

TEST_F(RoomTest, OnlyThePlayerWhoseTurnItIsCanMoveTheCueAndABallInHand) {
  Prepare();
  const auto isSent = [](TestClient& from, TestClient& to, int type) {
    const size_t before = to.Count<CCPVPResponse>();
    CCPVPRequest movement;
    movement.set_user_id(kIgnored);
    movement.set_type(type);
    from.SendToServer(movement);
    const size_t sent = to.Count<CCPVPResponse>() - before;
    EXPECT_LE(sent, 1u) << "a movement must be sent only once";
    return sent > 0;
  };
  EXPECT_TRUE(isSent(*first, *second, Var::TYPE_ADJUST_ANGLE));
  EXPECT_TRUE(isSent(*first, *second, Var::TYPE_FREEBALL_MOVE));
  EXPECT_FALSE(isSent(*second, *first, Var::TYPE_ADJUST_ANGLE));
  EXPECT_FALSE(isSent(*second, *first, Var::TYPE_PICKPOCKET_END));
  EXPECT_TRUE(isSent(*second, *first, Var::TYPE_QUICK_ADJUST_ANGLE))
      << "the game of the player who doesn't shoot sends the cue's first angle";

  const auto shot = Shot(FirstTable(*first));  // a legal break, so there is no ball in hand any more
  first->SendToServer(shot);
  first->SendToServer(Result(shot, /*isOwnShot=*/true));
  second->SendToServer(Result(shot, /*isOwnShot=*/false));
  ASSERT_EQ(LastRound(*first).sync_data().camp(), pool::PoolRule::CAMP_STATE_OPEN);
  ASSERT_EQ(LastRound(*first).sync_data().free_ball_state(), -1) << "there is no ball in hand";
  Prepare();
  auto &shooter = LastRound(*first).sync_data().turn() == kOwnTurn ? *first : *second,
       &watcher = &shooter == first.get() ? *second : *first;
  EXPECT_FALSE(isSent(shooter, watcher, Var::TYPE_FREEBALL_MOVE));
  EXPECT_EQ(shooter.Last<CCFreeballMoveResponse>().balls_size(), kBalls)
      << "the server sends the correct positions";
}

TEST_F(RoomTest, ACancelledMatchCostsNothing) {
  server->Execute("match off");
  for (const auto& client : {first, second}) {
    EXPECT_EQ(client->Last<CCEnforceGameOverResponse>().player().coin(), kStartCoins);
    EXPECT_EQ(client->Count<CCWinResponse>(), 0u);
  }
}

TEST_F(RoomTest, AVipCardGivesMoreExperience) {
  Prepare();
  GiveVipPoints(*first->account, 70000);  // the top card: 30 % more experience
  const int64_t before = first->account->player.exp();
  server->Execute("match win", first->account->Id());
  EXPECT_EQ(MatchResult(*first).reward_exp(), 20) << "experience for a win in this mode";
  EXPECT_EQ(MatchResult(*first).exp_add(), 6) << "30 % of 20";
  EXPECT_EQ(MatchResult(*first).player().exp(), before + 20 + 6);
}

/// The random scripts of tests/play/online/storm end with these commands. So the commands must be able to
/// fail.
TEST_F(RoomTest, TheCommandsForRandomTestsFindFaults) {
  const std::string id = first->account->Id();
  const auto succeeds = [&](const char* command) {
    try {
      return server->Execute(command, id), true;
    } catch (const Command::Error&) {
      return false;
    }
  };
  Prepare();
  EXPECT_FALSE(succeeds("fees")) << "the match is still running";
  server->Execute("match lose", id);
  EXPECT_TRUE(succeeds("fees"));
  CCReMatchRequest rematch;
  rematch.set_user_id(kIgnored);
  rematch.set_oppo_id(kIgnored);
  for (const auto& client : {first, second}) client->SendToServer(rematch);
  EXPECT_FALSE(succeeds("fees")) << "the rematch is running";
  CCQuitRoomRequest quit;
  quit.set_contest_type(kMode);
  first->SendToServer(quit);
  EXPECT_TRUE(succeeds("fees")) << "the player has requested the rematch, but left before it";
  BeginMatch();
  Prepare();
  BeginMatch();  // while the first match is running
  Prepare();
  server->Execute("match lose", id);
  EXPECT_FALSE(succeeds("fees")) << "the player has paid for a match that was not played";

  EXPECT_TRUE(succeeds("accounts 0")) << "no game has confirmed its account yet";
  CCLoginConfirmRequest confirmation;
  confirmation.set_user_id(id);
  confirmation.set_token(first->account->token);
  first->SendToServer(confirmation);
  EXPECT_TRUE(succeeds("accounts 1"));
  EXPECT_FALSE(succeeds("accounts 2"));

  // This command fails if the game has sent the same request twice in quick succession.
  const std::string command = fmt::format("once {}", CodeOf<CCLoginConfirmRequest>);
  first->LogIn(first->Last<CCLoginResponse>());
  // The command must ignore the heartbeat after the login: its time comes from the device's clock, which may
  // be far ahead.
  first->lastMessageTime = 60'000'000'000'000;
  CCHeartbeatRequest heartbeat;
  heartbeat.set_request_time(first->lastMessageTime);
  first->SendToServer(heartbeat);
  for (const int64_t sentAt : {1000, 6000, 6100}) {  // ms; the check begins 5 s after the first request
    EXPECT_TRUE(succeeds(command.c_str())) << sentAt;
    first->lastMessageTime = sentAt;
    first->SendToServer(confirmation);
  }
  EXPECT_FALSE(succeeds(command.c_str())) << "the game has sent the message twice within 0.1 s";
}

/// When the results differ, the server decides. A player who reports three wrong results loses.
TEST_F(RoomTest, AFalseResultIsRejected) {
  Prepare();
  CCRoundResultRequest falseResult;
  *falseResult.mutable_rrs()->mutable_balls() = FirstTable(*first).ball_pos();
  falseResult.mutable_rrs()->set_turn(kOwnTurn);
  falseResult.mutable_rrs()->set_win(0);  // "I have won"
  first->SendToServer(falseResult);
  EXPECT_EQ(first->Count<CCWinResponse>(), 0u);
  const auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  EXPECT_EQ(first->Last<CCNewShootResponse>().result(), kTableDiffers)
      << "the player has already reported a result";

  PassTime(31);  // the turn takes 30 s
  for (int round = 0; round < 3; ++round) {
    SCOPED_TRACE(round);
    EXPECT_EQ(first->Count<CCWinResponse>(), 0u);
    first->SendToServer(falseResult);
    CCRoundResultRequest timeOut;
    *timeOut.mutable_rrs()->mutable_balls() = FirstTable(*first).ball_pos();
    timeOut.mutable_rrs()->set_turn(round % 2 ? kOpponentsTurn : kOwnTurn);  // after each round, it changes
    timeOut.mutable_rrs()->set_win(-1);                                      // the match continues
    second->SendToServer(timeOut);
    Prepare();
  }
  EXPECT_FALSE(MatchResult(*first).is_win());
  EXPECT_TRUE(MatchResult(*second).is_win());
}

TEST_F(RoomTest, AMatchContinuesAfterALostConnection) {
  Prepare();
  CCPVPRequest view;
  view.set_user_id(kIgnored);
  view.set_type(Var::TYPE_SWITCHVIEW_BTN);
  view.mutable_data()->set_view_state(Var::VIEW_STATE_3D);
  first->SendToServer(view);
  const auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  constexpr int kCanContinue = 0, kNoMatch = 1;         // CCCurPlayGameState::state
  constexpr int kReconnecting = 2;                      // CCOppoNetStateResponse
  constexpr int kResultMissing = 1, kResultStored = 2;  // `confirm_state`
  const auto logInAgain = [](TestClient& client, const CCLoginResponse& login) {
    return client.LogIn(login).other().cur_play_game_state();
  };
  const auto login = second->Last<CCLoginResponse>();
  second->Close();
  EXPECT_EQ(first->Last<CCWaitOppoResponse>().offline_end_time() - server->Now(), 40 * ServerClock::kSecond);
  EXPECT_EQ(first->Last<CCOppoNetStateResponse>().oppo_net_state(), kReconnecting);
  PassTime(20);
  auto state = logInAgain(*second, login);
  EXPECT_EQ(state.state(), kCanContinue);
  EXPECT_EQ(state.pvp_state().syncdata().view_state(), Var::VIEW_STATE_3D) << "both players have the 3D view";
  EXPECT_TRUE(state.pvp_state().syncdata().shoot_status().has_shooted());
  EXPECT_EQ(state.pvp_state().syncdata().self_player_status().rrs().confirm_state(), kResultMissing);
  EXPECT_EQ(first->Last<CCWaitOppoResponse>().offline_end_time(), -1) << "the opponent is connected again";

  const auto result = Result(shot, /*isOwnShot=*/false);
  second->SendToServer(result);
  second->Close();
  state = logInAgain(*second, login);
  const auto& storedResult = state.pvp_state().syncdata().self_player_status().rrs();
  EXPECT_EQ(storedResult.confirm_state(), kResultStored);
  EXPECT_EQ(storedResult.turn(), result.rrs().turn());
  EXPECT_EQ(storedResult.balls(8).pos_x(), result.rrs().balls(8).pos_x());

  second->Close();
  PassTime(41);  // the opponent waits 40 s
  EXPECT_TRUE(MatchResult(*first).is_win());
  EXPECT_EQ(MatchResult(*first).game_over_reason(), Room::kDisconnected);
  state = logInAgain(*second, login);
  EXPECT_EQ(state.state(), kNoMatch);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), Var::PLAY_GAME_STATE_LOSE);
}

TEST_F(RoomTest, AShotAfterHandingBackTheTurnCounts) {
  Prepare();
  auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  for (const auto& client : {first, second}) {
    auto result = Result(shot, /*isOwnShot=*/client == first);
    // The next player may hand back the turn.
    result.mutable_rrs()->set_pushout_state(pool::PoolRule::PUSH_OUT_GIVEUP);
    client->SendToServer(result);
  }
  Prepare();
  TestClient& next = LastRound(*first).sync_data().turn() == kOwnTurn ? *first : *second;
  CCPVPRequest back;
  back.set_user_id(kIgnored);
  back.set_type(Var::TYPE_GIVEUPSTROKE);
  // The player hands back the turn, but shoots nevertheless. This happens when the connection is lost in
  // between. The server must then wait for both results, as after every shot.
  next.SendToServer(back);
  shot = Shot(LastRound(next).sync_data());
  next.SendToServer(shot);
  next.SendToServer(Result(shot, /*isOwnShot=*/true));
  EXPECT_EQ(next.Count<CCRoundResultResponse>(), 1u) << "the opponent hasn't reported a result yet";
}

TEST_F(RoomTest, AComputerJoinsEightSecondsAfterTheLastSearch) {
  const auto waiting = std::make_shared<TestClient>(*server);
  waiting->LogIn();
  const auto plays = [&] { return Room::Of(*waiting->account) != nullptr; };
  for (int search = 0; search < 2; ++search) {
    Search(*waiting);
    PassTime(5);
    EXPECT_FALSE(plays());
  }
  PassTime(4);
  EXPECT_TRUE(plays());
}

TEST_F(RoomTest, ANewSearchDoesNotEndWithTheOldOne) {
  const auto waiting = std::make_shared<TestClient>(*server),
             newcomer = std::make_shared<TestClient>(*server);
  server->Execute("opponent nobody");  // no bot or computer joins
  waiting->LogIn();
  Search(*waiting);
  PassTime(14);  // the server asks whether the player still waits, and gets no answer
  Search(*waiting);
  PassTime(10);  // now the old search has ended
  EXPECT_EQ(waiting->Count<CCMatchConfirmResponse>(), 2u) << "the server asks once in each search";
  newcomer->LogIn();
  Search(*newcomer);
  EXPECT_TRUE(Room::Of(*waiting->account));
}

TEST_F(RoomTest, ARematchNeedsBothPlayersAndTheirFees) {
  const auto& mode = *VsModeData::GetVsModeDataById(kMode);
  CCLeaveRoomRequest leave;
  leave.set_user_id(kIgnored);
  second->SendToServer(leave);
  EXPECT_EQ(MatchResult(*first).game_over_reason(), Room::kGaveUp);
  EXPECT_EQ(MatchResult(*first).player().coin(),
            kStartCoins - mode.m_EntryFee + mode.m_Reward + MatchResult(*first).lv_up_bonus().num());

  CCReMatchRequest rematch;
  rematch.set_user_id(kIgnored);
  rematch.set_oppo_id(kIgnored);
  first->SendToServer(rematch);
  EXPECT_EQ(second->Count<CCReMatchResponse>(), 1u);
  EXPECT_EQ(first->Count<CCNewMatchResponse>(), 1u);
  second->SendToServer(rematch);
  EXPECT_EQ(first->Count<CCNewMatchResponse>(), 2u);
  EXPECT_EQ(FirstTable(*first).self_player_status().score(), 1);
  EXPECT_EQ(second->account->player.coin(), kStartCoins - 2 * mode.m_EntryFee);

  server->Execute("match win", first->account->Id());
  second->account->player.set_coin(mode.m_EntryFee - 1);  // too little for another match
  first->SendToServer(rematch);
  second->SendToServer(rematch);
  EXPECT_EQ(first->Count<CCNewMatchResponse>(), 2u);
  EXPECT_EQ(first->received[Room::kRematchRefused].size(), 1u);

  // A player who loses the connection after a match also leaves the room. The server must still answer this
  // player's request for a rematch.
  first->Close();
  first->LogIn(first->Last<CCLoginResponse>());
  first->SendToServer(rematch);
  EXPECT_EQ(first->received[Room::kRematchRefused].size(), 2u);
}

}  // namespace
