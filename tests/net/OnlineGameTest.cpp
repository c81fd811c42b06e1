#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/VsModeData.h"
#include "net/Connection.h"
#include "net/Frame.h"

using namespace com::halvorine::proto;

namespace {

constexpr int kMode = 1;        // id of an 8-ball mode
constexpr int kCue = 1;         // id of the cue that the player buys
constexpr auto kIgnored = "x";  // for required fields that the server doesn't read

/// A player with 20,000 coins who is online in the menu.
class OnlineGame : public Connection {
 protected:
  OnlineGame() {
    net->SetNetMsgCallback_MenuScene();
    EXPECT_TRUE(LogIn());
    RunServerCommand("coins 19500");  // a new player has 500
    EXPECT_TRUE(Until([&] { return Player().coin == 20000; }));
  }

  void BuyCue() {
    net->BuyItem(kCue, Var::ITEM_TYPE_CUE, /*num=*/1, /*package_name=*/"", /*product_id=*/"", /*token=*/"",
                 /*payload=*/"");
  }
  /// Waits for the next answer of type M and returns it. The player's data is up to date then.
  template <class M>
  M WaitForAnswer() {
    M answer;
    bool hasArrived = false;
    const Alive listener;
    net->messages.On<M>(listener, [&](const M& message) {
      answer = message;
      hasArrived = true;
    });
    EXPECT_TRUE(Until([&] { return hasArrived; }));
    return answer;
  }
};

TEST_F(OnlineGame, APurchaseAddsTheItemAndTakesTheCoins) {
  auto& data = GameData::Instance();
  const auto* cue = CueData::GetCueDataById(kCue);
  const auto buy = [&] {
    BuyCue();
    return WaitForAnswer<CCBuyItemResponse>().result();
  };
  EXPECT_EQ(buy(), Var::RESULT_OK);
  EXPECT_EQ(Player().coin, 20000 - cue->m_Price);
  EXPECT_TRUE(data.assetData.IsOwnCue(kCue));
  EXPECT_EQ(buy(), Var::RESULT_ERR_OWNED);
  EXPECT_EQ(Player().coin, 20000 - cue->m_Price);

  net->OpenBox(0);  // a new player has two boxes
  const auto box = WaitForAnswer<CCOpenBoxResponse>();
  EXPECT_EQ(data.assetData.GetBoxNum(0), 1);
  EXPECT_EQ(data.assetData.GetFragmentNum(box.item().id()), 1);
}

/// The server handles the purchase, but its answer is lost.
TEST_F(OnlineGame, AConnectionLostAfterARequestLosesOnlyTheAnswer) {
  // The connection is lost for 5 s as soon as the purchase has arrived.
  RunServerCommand("cut 5s after " + std::to_string(CodeOf<CCBuyItemRequest>));
  BuyCue();
  ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  EXPECT_FALSE(GameData::Instance().assetData.IsOwnCue(kCue));
  serverSocket.InvokeAndWait([&] { EXPECT_TRUE(server->Find(Player().id)->Cue(kCue)); });
}

TEST_F(OnlineGame, ASearchDoesNotWaitForAServerThatNeverAnswersAboutItsRooms) {
  GameData::Instance().poolData.SetVsModeData(VsModeData::GetVsModeDataById(kMode));
  // After a cancellation, the next search waits for the answer to a request about the rooms. But if the
  // server has never answered such a request, the search must not wait.
  Data().roomMgrData = {};
  RunServerCommand("late " + std::to_string(CodeOf<CCRoomMgrStateResponse>) + " 600s");
  net->MatchQuit();
  net->Match();
  EXPECT_TRUE(Until([this] { return RequestCount<CCMatchRequest>() == 1; }));
}

TEST_F(OnlineGame, AMatchIsFoundPlayedInterruptedAndWon) {
  auto& data = GameData::Instance();
  const auto* mode = VsModeData::GetVsModeDataById(kMode);
  data.poolData.SetVsModeData(mode);
  data.poolData.isNetVs = true;
  bool found = false, resumed = false;
  const Alive listener;
  net->onMatchFound.AddListener(listener, [&] { found = true; });
  net->onResumeGame.AddListener(listener, [&] { resumed = true; });

  net->Match();
  ASSERT_TRUE(Until([&] { return found; }));
  EXPECT_EQ(data.netData.matchState, MatchState::SUCCESS);
  EXPECT_EQ(data.poolData.balls.size(), 16u);
  EXPECT_EQ(data.poolData.roundTime, 30);
  EXPECT_TRUE(data.poolData.isOpponentAI);
  EXPECT_EQ(Player().coin, 20000 - mode->m_EntryFee);

  net->SetNetMsgCallback_PlayScene();
  net->RoundPrepareRequest();
  const auto round = WaitForAnswer<CCRoundPrepareResponse>();
  EXPECT_EQ(round.turn() == 1, data.poolData.isFirst);
  EXPECT_NEAR(double(round.round_end_time() - TimeUtil::CurrentTimeMills_Server()), 30000, 5000);

  // A shot at the long rail with a false result: the server calculates the shot itself.
  net->NewShootRequest(/*cueId=*/0, /*aimAngle=*/90, /*aimPx=*/0, /*aimPy=*/0, /*strength=*/300,
                       data.poolData.balls, /*targetPocketId=*/-1, /*isAi=*/false);
  EXPECT_EQ(WaitForAnswer<CCNewShootResponse>().result(), 0);
  CCRoundResultStatus falseResult;
  for (const BallState& ball : data.poolData.balls) ball.CopyTo(*falseResult.add_balls());
  falseResult.set_turn(1);  // the player continues
  falseResult.set_win(0);   // 0: the sender, who is the player, has won
  falseResult.mutable_pot_status()->set_pot(7);
  net->RoundResultRequest(falseResult);
  CCRoundResultResponse roundResult;
  constexpr int kFinal = 1;
  while (roundResult.rrr_state() != kFinal) roundResult = WaitForAnswer<CCRoundResultResponse>();
  EXPECT_EQ(roundResult.sync_data().game_state(), SyncData::kRunning);
  EXPECT_EQ(roundResult.sync_data().turn(), 2) << "the turn must pass to the opponent";
  EXPECT_EQ(roundResult.sync_data().camp(), 0) << "the break must be repeated";
  EXPECT_FALSE(data.netData.winData.isValid);

  LoseConnection();
  net->Connect();
  ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  EXPECT_TRUE(data.netData.playGameStateData.IsPvpOk());
  EXPECT_EQ(data.netData.playGameStateData.ccsyncdata->turn(), 2);

  // A player who has gone to the offline menu meanwhile must be led back to the match.
  LoseConnection();
  data.netData.playOnOffline = true;
  net->StartReconnect(/*inPvp=*/false, {});
  ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  StepFor(2);  // longer than the minimum time of a reconnection
  EXPECT_TRUE(resumed);

  // The match ends before the player returns to it: the result waits for them.
  net->SetNetMsgCallback_MenuScene();
  RunServerCommand("match win");
  const WinData& result = data.netData.outPlayWinData;
  ASSERT_TRUE(Until([&] { return result.isValid; }));
  EXPECT_TRUE(result.isWin);
  EXPECT_EQ(Player().coin, 20000 - mode->m_EntryFee + mode->m_Reward + result.levelUpBonusItemNum);
}

/// The server announces a match again in the answer to a login on the same connection, or by a message that
/// the match continues.
TEST_F(OnlineGame, AMatchThatIsAnnouncedAgainIsNotANewMatch) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(kMode));
  const auto enterTable = [&] {
    data.netData.matchState = MatchState::NONE;
    net->Match();
    ASSERT_TRUE(Until([&] { return data.netData.MatchSuccess(); }));
    net->SetNetMsgCallback_PlayScene();
    data.netData.OnTableEntered();
  };
  enterTable();
  // The result must arrive after the answer to the login.
  RunServerCommand("late " + std::to_string(CodeOf<CCWinResponse>) + " 1s");
  RunServerCommand("match win");
  net->StartReconnect(/*inPvp=*/false, {});
  ASSERT_TRUE(Until([&] { return RequestCount<CCLoginRequest>() == 2 && net->IsLoginSuccessed(); }));
  EXPECT_TRUE(Until([&] { return data.netData.winData.isValid || data.netData.outPlayWinData.isValid; }));
  EXPECT_TRUE(data.netData.winData.isValid) << "the result must belong to the open table";

  enterTable();
  CCNewMatchResponse again;
  again.mutable_opponent_info()->set_id("opponent");
  again.mutable_cur_play_game_state()->mutable_pvp_state()->mutable_syncdata();
  SendToGame(again);
  RunServerCommand("match win");
  EXPECT_TRUE(Until([&] { return data.netData.winData.isValid || data.netData.outPlayWinData.isValid; }));
  EXPECT_TRUE(data.netData.winData.isValid);
}

TEST_F(OnlineGame, ATournamentTakesThreeWinsAndPaysTheChampion) {
  auto& data = GameData::Instance();
  const auto* mode = VsModeData::GetVsModeDataById(Var::TYPE_8BALL_TOUR_START_ID);
  data.poolData.SetVsModeData(mode);
  data.poolData.isNetVs = true;
  // "10001" is the id of the game's player.
  serverSocket.InvokeAndWait([&] { server->Find("10001")->player.set_coin(1000000); });
  int matches = 0;
  const Alive listener;
  net->messages.On(CodeOf<CCNewMatchResponse>, listener, [&](const NetMessage&) { ++matches; });
  net->Match();
  for (int round = 1; round <= 3; ++round) {
    SCOPED_TRACE(round);
    ASSERT_TRUE(Until([&] { return matches == round; }));
    EXPECT_TRUE(data.poolData.isTour);
    EXPECT_EQ(data.netData.tourData.GetValidPlayerCount(), 8);
    // Rooms 4 and 6 belong to the second round and to the final.
    EXPECT_EQ(data.netData.tourData.IsPlayerInRoom(4, Player().id), round > 1);
    EXPECT_EQ(data.netData.tourData.IsPlayerInRoom(6, Player().id), round > 2);
    RunServerCommand("match win");
    const auto win = WaitForAnswer<CCWinResponse>();
    EXPECT_EQ(win.is_tour_champion(), round == 3);
    EXPECT_EQ(win.reward_coin(), round == 3 ? mode->m_Reward : 0);
  }
}

/// The second player is only a connection that sends and reads frames.
TEST_F(OnlineGame, TwoPlayersAreMatchedAndReceiveEachOthersMoves) {
  auto& data = GameData::Instance();
  data.poolData.SetVsModeData(VsModeData::GetVsModeDataById(kMode));
  data.poolData.isNetVs = true;
  serverSocket.InvokeAndWait(
      [&] { server->clock.pauseFactor = 1; });  // otherwise a computer opponent would join first

  NetSocketMgr secondPlayer;
  const auto send = [&]<class M>(const M& message) {
    secondPlayer.Send(PackRequest(CodeOf<M>, 0, message.SerializeAsString()));
  };
  // The codes of the server's messages, as other games know them.
  constexpr int kLoginAnswer = 101, kNewMatch = 388, kRoundPrepared = 386, kOpponentsShot = 2384;
  // Returns the next message with this code, and drops all messages before it.
  const auto receive = [&](int code) {
    std::optional<NetMessage> message;
    Until([&] { return (message = secondPlayer.OnMessage()) && message->api == code; });
    return message.value_or(NetMessage());
  };
  secondPlayer.Connect({.host = "127.0.0.1", .port = serverSocket.Port(), .ssl = false, .dns = ""});
  CCLoginRequest login;
  login.set_user_id(Var::INVALID_UID);
  login.set_type(1);  // creates an account
  send(login);
  receive(kLoginAnswer);
  // The second player has won a match before. So the game's player breaks, who has never won.
  serverSocket.InvokeAndWait([&] { server->Find("10002")->player.mutable_statis_data()->set_win_8(1); });
  CCMatchRequest match;
  match.set_user_id(kIgnored);
  match.set_contest_type(kMode);
  send(match);
  ASSERT_TRUE(Until([&] { return RequestCount<CCMatchRequest>() == 1; }));
  net->Match();
  ASSERT_TRUE(Until([&] { return data.netData.MatchSuccess(); }));
  EXPECT_FALSE(data.poolData.isOpponentAI);
  EXPECT_EQ(data.poolData.opponentData.id, "10002");
  const auto secondPlayersMatch = receive(kNewMatch).As<CCNewMatchResponse>();
  EXPECT_TRUE(data.poolData.isFirst);
  EXPECT_EQ(secondPlayersMatch.sync_data().turn(), 2);
  EXPECT_EQ(secondPlayersMatch.sync_data().ball_pos(5).pos_x(), data.poolData.balls[5].pos_x);

  send(CCRoundPrepareRequest());
  net->RoundPrepareRequest();
  receive(kRoundPrepared);
  net->NewShootRequest(/*cueId=*/0, /*aimAngle=*/45, /*aimPx=*/0, /*aimPy=*/0, /*strength=*/900,
                       data.poolData.balls, /*targetPocketId=*/-1, /*isAi=*/false);
  EXPECT_EQ(receive(kOpponentsShot).As<CCPvpNewShootResponse>().request().shoot_status().aim_angle(), 45);
  net->SetNetMsgCallback_PlayScene();
  data.netData.OnTableEntered();
  CCLeaveRoomRequest leave;
  leave.set_user_id(kIgnored);
  send(leave);
  ASSERT_TRUE(Until([&] { return data.netData.winData.isValid; }));
  EXPECT_TRUE(data.poolData.opponentLeft);
  EXPECT_TRUE(data.netData.winData.isWin);
}

/// The player left the last tournament after the server had found the opponent for the next round. Between
/// two rounds (TOURSTATE_PAUSE), the game keeps such an opponent until `StartNextRound`.
TEST_F(OnlineGame, ANewTournamentForgetsTheOpponentOfTheLast) {
  auto& pool = GameData::Instance().poolData;
  for (const auto& [opponent, state] :
       {std::pair("old", PoolData::TOURSTATE_PAUSE), std::pair("new", PoolData::TOURSTATE_PREPARE)}) {
    pool.tourState = state;
    CCNewMatchResponse found;
    found.set_result(Var::RESULT_OK);
    found.set_room_type(Var::TYPE_8BALL_TOUR_START_ID);
    found.mutable_opponent_info()->set_id(opponent);
    net->messages.Simulate(found);
  }
  net->StartNextRound();
  EXPECT_EQ(pool.opponentData.id, "new");
}

/// The account was deleted or changed before the message arrived.
TEST_F(OnlineGame, AMatchFoundForAnotherAccountDoesNotBegin) {
  for (const std::string& accountId : {std::string("somebody"), Player().id}) {
    CCNewMatchResponse found;
    found.set_result(Var::RESULT_OK);
    found.set_room_type(kMode);
    found.mutable_opponent_info()->set_id("opponent");
    serverSocket.InvokeAndWait([&] { *found.mutable_self_info() = server->Find(Player().id)->player; });
    found.mutable_self_info()->set_id(accountId);
    SendToGame(found);
    WaitForAnswer<CCNewMatchResponse>();
    EXPECT_EQ(GameData::Instance().netData.MatchSuccess(), accountId == Player().id);
  }
}

TEST_F(OnlineGame, AFrozenAccountShowsHowLongItIsFrozen) {
  // In a notice, "[D|...]" is a duration and "[P|...]" the time when the freeze ends, both in ms. The game
  // doesn't show a notice that it can't read.
  const struct {
    const char *notice, *text;
    bool frozen;
  } cases[] = {
      {"", "", false},
      {"Be fair.", "Be fair.", true},
      {"Frozen for [D|7200000].", "Frozen for 2 hours.", true},
      {"Frozen for [D|1500].", "", true},  // less than two seconds: not shown
      {"Frozen until [P|soon].", "", true},
      {"Frozen [ab].", "Frozen [ab].", true},  // too short for a time: ordinary text
      {"Frozen [X|1].", "", true},
  };
  std::string text;
  const Alive listener;
  net->onShowMessageBox.AddListener(listener, [&](auto&, const std::string& shown, auto&) { text = shown; });
  for (const auto& test : cases) {
    text.clear();
    CCCheckAccountFreezeResponse answer;
    answer.set_des(test.notice);
    SendToGame(answer);
    WaitForAnswer<CCCheckAccountFreezeResponse>();
    EXPECT_EQ(text, test.text) << test.notice;
    EXPECT_EQ(net->IsFreezed, test.frozen) << test.notice;
  }
}

}  // namespace
