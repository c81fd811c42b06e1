#include "server/core/Room.h"

#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/Verify.h"
#include "data/tables/play/VsModeData.h"
#include "engine/io/Files.h"
#include "server/core/Bonus.h"
#include "server/core/TestClient.h"
#include "support/Folder.h"

namespace {

constexpr int kMode = 1;

/// A match between two players. The clock only moves when the test says so.
class RoomTest : public testing::Test {
 protected:
  RoomTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    server.emplace(TestServer::Setup{.folder = {}, .seed = 3});  // with this seed, the break is legal
    server->clock.wallMs = [] { return int64_t(1'700'000'000'000); };
    for (auto* client : {&first, &second}) {
      *client = std::make_shared<TestClient>(*server);
      (*client)->LogIn();
    }
    second->account->player.mutable_statis_data()->set_win_8(5);  // so player `first` breaks
    Search();
  }

  void Search() {
    CCMatchRequest match;
    match.set_user_id(kIgnored);
    match.set_contest_type(kMode);
    first->SendToServer(match);
    second->SendToServer(match);
  }
  void Prepare() {
    for (const auto& client : {first, second}) client->SendToServer(CCRoundPrepareRequest());
  }
  void PassTime(int seconds) { server->clock.Jump(seconds * 1000); }

  static CCNewShootRequest Shot(const CCSyncData& table, float angle = 0.5f, float strength = 6000) {
    CCNewShootRequest request;
    auto& shot = *request.mutable_shoot_status();
    shot.set_aim_angle(angle);
    shot.set_strength(strength);
    shot.set_target_pocket_id(-1);
    *shot.mutable_balls() = table.ball_pos();
    return request;
  }
  /// The result that a game reports after simulating the first shot of the match.
  static CCRoundResultRequest Result(const CCNewShootRequest& shot, bool ownShot) {
    CCVerifyRequestStatus played;
    *played.mutable_shoot_status() = shot.shoot_status();
    played.set_turn(ownShot ? 1 : 2);
    played.set_rule(VsModeData::GetVsModeDataById(kMode)->m_Rule);
    played.set_is_first_shoot(true);
    CCRoundResultRequest request;
    *request.mutable_rrs() = Verify::HandleRequest(played, shot.shoot_status().balls()).rrs();
    return request;
  }
  static CCSyncData FirstTable(TestClient& client) { return client.Last<CCNewMatchResponse>().sync_data(); }
  static CCRoundResultResponse LastRound(TestClient& client) { return client.Last<CCRoundResultResponse>(); }
  static CCWinResponse MatchResult(TestClient& client) { return client.Last<CCWinResponse>(); }

  Folder folder;
  std::optional<TestServer> server;
  std::shared_ptr<TestClient> first, second;
};

TEST_F(RoomTest, BothPlayersSeeTheSameTable) {
  EXPECT_EQ(FirstTable(*first).turn(), 1);
  EXPECT_EQ(FirstTable(*second).turn(), 2);
  EXPECT_EQ(first->account->player.coin(), 500 - VsModeData::GetVsModeDataById(kMode)->m_EntryFee);
  first->SendToServer(CCRoundPrepareRequest());
  EXPECT_EQ(first->Count<CCRoundPrepareResponse>(), 0u) << "the opponent is not ready";
  second->SendToServer(CCRoundPrepareRequest());
  EXPECT_EQ(first->Last<CCRoundPrepareResponse>().turn(), 1);

  const auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  EXPECT_EQ(second->Last<CCPvpNewShootResponse>().request().shoot_status().strength(), 6000);
  first->SendToServer(Result(shot, true));
  EXPECT_EQ(first->Count<CCRoundResultResponse>(), 0u);
  first->account->player.mutable_asset_data()->set_cue_id(3);
  second->SendToServer(Result(shot, false));
  const auto firstsRound = LastRound(*first), secondsRound = LastRound(*second);
  EXPECT_EQ(firstsRound.rrr_state(), 1);
  EXPECT_EQ(firstsRound.sync_data().turn(), 3 - secondsRound.sync_data().turn());
  EXPECT_EQ(firstsRound.sync_data().shoot_status().target_pocket_id(), -1);
  EXPECT_FALSE(firstsRound.sync_data().shoot_status().has_shooted());
  EXPECT_EQ(firstsRound.sync_data().self_player_status().once_game_statis().shoot_cnt(), 1);
  EXPECT_EQ(secondsRound.sync_data().oppo_player_status().once_game_statis().shoot_cnt(), 1);
  EXPECT_EQ(secondsRound.sync_data().oppo_player_status().cue_id(), 3)
      << "the player has changed the cue after the shot";
}

TEST_F(RoomTest, AnInvalidShotIsRejectedWithTheCurrentTable) {
  Prepare();
  const auto refused = [](TestClient& client, const CCNewShootRequest& shot) {
    client.SendToServer(shot);
    const auto answer = client.Last<CCNewShootResponse>();
    return answer.result() == 22 && answer.sync_data().ball_pos_size() == 16;
  };
  auto moved = Shot(FirstTable(*first));
  moved.mutable_shoot_status()->mutable_balls(8)->set_pos_x(10);
  EXPECT_TRUE(refused(*first, moved));
  EXPECT_TRUE(refused(*second, Shot(FirstTable(*second))));
  auto cueBall = Shot(FirstTable(*first));
  cueBall.mutable_shoot_status()->mutable_balls(0)->set_pos_y(50);
  EXPECT_FALSE(refused(*first, cueBall)) << "the cue ball is in hand, so it may be anywhere";
  EXPECT_TRUE(refused(*first, cueBall)) << "a round has only one shot";
  EXPECT_EQ(second->Count<CCPvpNewShootResponse>(), 1u);
}

TEST_F(RoomTest, OnlyThePlayerWhoseTurnItIsCanMoveTheCueAndABallInHand) {
  Prepare();
  const auto movementsSeen = [](TestClient& from, TestClient& by, int type) {
    const size_t before = by.Count<CCPVPResponse>();
    CCPVPRequest movement;
    movement.set_user_id(kIgnored);
    movement.set_type(type);
    from.SendToServer(movement);
    return by.Count<CCPVPResponse>() - before;
  };
  EXPECT_EQ(movementsSeen(*first, *second, 1), 1u);
  EXPECT_EQ(movementsSeen(*first, *second, 22), 1u);
  EXPECT_EQ(movementsSeen(*second, *first, 1), 0u);
  EXPECT_EQ(movementsSeen(*second, *first, 32), 0u);
  EXPECT_EQ(movementsSeen(*second, *first, 10), 1u);

  const auto shot = Shot(FirstTable(*first));  // a legal break, so there is no ball in hand any more
  first->SendToServer(shot);
  first->SendToServer(Result(shot, true));
  second->SendToServer(Result(shot, false));
  ASSERT_EQ(LastRound(*first).sync_data().camp(), 1);
  ASSERT_EQ(LastRound(*first).sync_data().free_ball_state(), -1);
  Prepare();
  auto &next = LastRound(*first).sync_data().turn() == 1 ? *first : *second,
       &watcher = &next == first.get() ? *second : *first;
  EXPECT_EQ(movementsSeen(next, watcher, 22), 0u);
  EXPECT_EQ(next.Last<CCFreeballMoveResponse>().balls_size(), 16);
}

TEST_F(RoomTest, ACancelledMatchCostsNothing) {
  server->Execute("match off");
  for (const auto& client : {first, second}) {
    EXPECT_EQ(client->Last<CCEnforceGameOverResponse>().player().coin(), 500);
    EXPECT_EQ(client->Count<CCWinResponse>(), 0u);
  }
}

TEST_F(RoomTest, AVipCardGivesMoreExperience) {
  Prepare();
  GiveVipPoints(*first->account, 70000);
  const int64_t before = first->account->player.exp();
  server->Execute("match win", first->account->Id());
  EXPECT_EQ(MatchResult(*first).reward_exp(), 20);
  EXPECT_EQ(MatchResult(*first).exp_add(), 6);
  EXPECT_EQ(MatchResult(*first).player().exp(), before + 26);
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
  EXPECT_FALSE(succeeds("fees"));
  CCQuitRoomRequest quit;
  quit.set_contest_type(kMode);
  first->SendToServer(quit);
  EXPECT_TRUE(succeeds("fees")) << "the player has requested the rematch, but left before it";
  Search();
  Prepare();
  Search();  // while the first match is running
  Prepare();
  server->Execute("match lose", id);
  EXPECT_FALSE(succeeds("fees"));

  EXPECT_TRUE(succeeds("accounts 0")) << "no game has confirmed its account yet";
  CCLoginConfirmRequest confirmation;
  confirmation.set_user_id(id);
  confirmation.set_token(first->account->token);
  first->SendToServer(confirmation);
  EXPECT_TRUE(succeeds("accounts 1"));
  EXPECT_FALSE(succeeds("accounts 2"));

  for (const int64_t at : {1000, 6000, 6100}) {
    EXPECT_TRUE(succeeds("once 500")) << at;
    first->lastMessageTime = at;
    first->SendToServer(confirmation);
  }
  EXPECT_FALSE(succeeds("once 500"));
}

/// The server simulates the shot itself. A player who reports three wrong results loses.
TEST_F(RoomTest, AFalseResultIsRejected) {
  Prepare();
  CCRoundResultRequest falseResult;
  *falseResult.mutable_rrs()->mutable_balls() = FirstTable(*first).ball_pos();
  falseResult.mutable_rrs()->set_turn(1);
  falseResult.mutable_rrs()->set_win(0);
  first->SendToServer(falseResult);
  EXPECT_EQ(first->Count<CCWinResponse>(), 0u);
  const auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  EXPECT_EQ(first->Last<CCNewShootResponse>().result(), 22) << "the player has already reported a result";

  PassTime(31);
  for (int round = 0; round < 3; ++round) {
    SCOPED_TRACE(round);
    EXPECT_EQ(first->Count<CCWinResponse>(), 0u);
    first->SendToServer(falseResult);
    CCRoundResultRequest timeOut;
    *timeOut.mutable_rrs()->mutable_balls() = FirstTable(*first).ball_pos();
    timeOut.mutable_rrs()->set_turn(round % 2 ? 2 : 1);
    timeOut.mutable_rrs()->set_win(-1);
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
  view.mutable_data()->set_view_state(1);
  first->SendToServer(view);
  const auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  const auto playing = [](TestClient& client, const CCLoginResponse& as) {
    return client.LogIn(as).other().cur_play_game_state();
  };
  const auto login = second->Last<CCLoginResponse>();
  second->Close();
  EXPECT_EQ(first->Last<CCWaitOppoResponse>().offline_end_time() - server->Now(), 40000);
  EXPECT_EQ(first->Last<CCOppoNetStateResponse>().oppo_net_state(), 2);
  PassTime(20);
  auto state = playing(*second, login);
  EXPECT_EQ(state.state(), 0);
  EXPECT_EQ(state.pvp_state().syncdata().view_state(), 1) << "both players have the 3D view";
  EXPECT_TRUE(state.pvp_state().syncdata().shoot_status().has_shooted());
  EXPECT_EQ(state.pvp_state().syncdata().self_player_status().rrs().confirm_state(), 1);
  EXPECT_EQ(first->Last<CCWaitOppoResponse>().offline_end_time(), -1);

  const auto result = Result(shot, false);
  second->SendToServer(result);
  second->Close();
  state = playing(*second, login);
  const auto& confirmation = state.pvp_state().syncdata().self_player_status().rrs();
  EXPECT_EQ(confirmation.confirm_state(), 2);
  EXPECT_EQ(confirmation.turn(), result.rrs().turn());
  EXPECT_EQ(confirmation.balls(8).pos_x(), result.rrs().balls(8).pos_x());

  second->Close();
  PassTime(41);
  EXPECT_TRUE(MatchResult(*first).is_win());
  EXPECT_EQ(MatchResult(*first).game_over_reason(), Room::kDisconnected);
  state = playing(*second, login);
  EXPECT_EQ(state.state(), 1);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), 3);
}

TEST_F(RoomTest, AShotAfterHandingBackTheTurnCounts) {
  Prepare();
  auto shot = Shot(FirstTable(*first));
  first->SendToServer(shot);
  for (const auto& client : {first, second}) {
    auto result = Result(shot, client == first);
    result.mutable_rrs()->set_pushout_state(3);
    client->SendToServer(result);
  }
  Prepare();
  TestClient& next = LastRound(*first).sync_data().turn() == 1 ? *first : *second;
  CCPVPRequest back;
  back.set_user_id(kIgnored);
  back.set_type(Var::TYPE_GIVEUPSTROKE);
  next.SendToServer(back);  // then the connection is lost
  shot = Shot(LastRound(next).sync_data());
  next.SendToServer(shot);
  next.SendToServer(Result(shot, true));
  EXPECT_EQ(next.Count<CCRoundResultResponse>(), 1u) << "the opponent hasn't reported a result yet";
}

TEST_F(RoomTest, AComputerJoinsEightSecondsAfterTheLastSearch) {
  const auto waiting = std::make_shared<TestClient>(*server);
  waiting->LogIn();
  CCMatchRequest match;
  match.set_user_id(kIgnored);
  match.set_contest_type(kMode);
  const auto plays = [&] { return Room::Of(*waiting->account) != nullptr; };
  for (int search = 0; search < 2; ++search) {
    waiting->SendToServer(match);
    PassTime(5);
    EXPECT_FALSE(plays());
  }
  PassTime(4);
  EXPECT_TRUE(plays());
}

TEST_F(RoomTest, ANewSearchDoesNotEndWithTheOldOne) {
  const auto waiting = std::make_shared<TestClient>(*server),
             newcomer = std::make_shared<TestClient>(*server);
  server->Execute("opponent nobody");
  CCMatchRequest match;
  match.set_user_id(kIgnored);
  match.set_contest_type(kMode);
  waiting->LogIn();
  waiting->SendToServer(match);
  PassTime(14);  // the server asks whether the player still waits, and gets no answer
  waiting->SendToServer(match);
  PassTime(10);
  EXPECT_EQ(waiting->Count<CCMatchConfirmResponse>(), 2u);
  newcomer->LogIn();
  newcomer->SendToServer(match);
  EXPECT_TRUE(Room::Of(*waiting->account));
}

TEST_F(RoomTest, ARematchNeedsBothPlayersAndTheirFees) {
  const auto& mode = *VsModeData::GetVsModeDataById(kMode);
  second->SendToServer([] {
    CCLeaveRoomRequest leave;
    leave.set_user_id(kIgnored);
    return leave;
  }());
  EXPECT_EQ(MatchResult(*first).game_over_reason(), Room::kGaveUp);
  EXPECT_EQ(MatchResult(*first).player().coin(),
            500 - mode.m_EntryFee + mode.m_Reward + MatchResult(*first).lv_up_bonus().num());

  CCReMatchRequest rematch;
  rematch.set_user_id(kIgnored);
  rematch.set_oppo_id(kIgnored);
  first->SendToServer(rematch);
  EXPECT_EQ(second->Count<CCReMatchResponse>(), 1u);
  EXPECT_EQ(first->Count<CCNewMatchResponse>(), 1u);
  second->SendToServer(rematch);
  EXPECT_EQ(first->Count<CCNewMatchResponse>(), 2u);
  EXPECT_EQ(FirstTable(*first).self_player_status().score(), 1);
  EXPECT_EQ(second->account->player.coin(), 500 - 2 * mode.m_EntryFee);

  server->Execute("match win", first->account->Id());
  second->account->player.set_coin(mode.m_EntryFee - 1);
  first->SendToServer(rematch);
  second->SendToServer(rematch);
  EXPECT_EQ(first->Count<CCNewMatchResponse>(), 2u);
  EXPECT_EQ(first->received[108].size(), 1u);

  // The table was lost with the connection. A player who still requests a rematch must get an answer.
  first->Close();
  first->LogIn(first->Last<CCLoginResponse>());
  first->SendToServer(rematch);
  EXPECT_EQ(first->received[108].size(), 2u);
}

}  // namespace
