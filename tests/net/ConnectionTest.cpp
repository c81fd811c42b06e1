#include <filesystem>

#include "core/time/TimeUtil.h"
#include "data/records/SettingData.h"
#include "engine/io/Files.h"
#include "net/Connection.h"
#include "net/DealMgr.h"

using namespace com::halvorine::proto;

namespace {

using Codes = std::vector<int>;
// The codes of requests, as the server knows them.
constexpr int kLogin = 1, kConfirmAccount = 500, kLoginSuccess = 55, kRooms = 47, kMails = 56,
              kFriendRequests = 67, kUpgradeCue = 79, kName = 15;

/// Returns the answer to a login that gives this account a new token.
CCLoginResponse NewToken(const std::string& id, const std::string& token, int state) {
  CCLoginResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  answer.set_old_user(true);
  answer.set_token(token);
  answer.set_token_state(state);
  answer.mutable_player()->set_id(id);
  return answer;
}

TEST_F(Connection, TheNextStartUsesTheAccountOfTheFirstLogin) {
  bool isCallbackDone = false;
  net->StartLogin([&] { isCallbackDone = true; });
  ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  EXPECT_EQ(Player().id, "10001");
  EXPECT_EQ(Player().name, "guest10001");
  EXPECT_EQ(Player().coin, 500);
  EXPECT_EQ(Player().lv, 1);
  ASSERT_TRUE(Until([&] { return RequestCount<CCGetFriendAddRequestsRequest>() > 0; }));
  EXPECT_EQ(RequestCodes(), (Codes{kLogin, kConfirmAccount, kRooms, kLoginSuccess, kMails, kFriendRequests}));

  EXPECT_FALSE(isCallbackDone) << "the overlay must not disappear at once";
  StepFor(2.5);  // longer than the overlay's minimum time
  EXPECT_TRUE(isCallbackDone);
  EXPECT_FALSE(net->IsNetState_Handling());

  net = std::make_unique<Net>();
  GameData::Restart();
  serverSocket.InvokeAndWait([&] { received.clear(); });
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(Player().id, "10001");
  ASSERT_TRUE(Until([&] { return RequestCount<CCGetFriendAddRequestsRequest>() > 0; }));
  EXPECT_EQ(RequestCodes(), (Codes{kLogin, kRooms, kLoginSuccess, kMails, kFriendRequests}));
  CCLoginRequest login;
  login.ParseFromString(received[0].body);
  EXPECT_EQ(login.type(), 0) << "1 would create another account";
}

TEST_F(Connection, TheMenuLogsInAgainOnTheSameConnection) {
  std::shared_ptr<const CCLoginResponseOther> loginInfo;
  net->Connect([&](auto& info) { loginInfo = info; });
  ASSERT_TRUE(Until([&] { return loginInfo != nullptr; }));
  EXPECT_FALSE(net->IsLoginSuccessed());
  // The first login counts as running until the loading screen has finished. So this call sends no login.
  net->Connect([](auto&) {});
  net->DropConnectedCallback();
  EXPECT_EQ(RequestCount<CCLoginRequest>(), 1);
  Data().loginState = LoginState::NONE;  // the loading screen has finished, and the menu opens
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(RequestCount<CCLoginRequest>(), 2);
  size_t connections = 0;
  serverSocket.InvokeAndWait([&] { connections = serverSocket.Clients().size(); });
  EXPECT_EQ(connections, 1u);
}

/// From now on, each login makes the game download a table and the image of an update. `Step` runs only
/// NetMgr, not the game's loop. So these downloads make no progress, as if the file server hung.
void OfferFiles(TestServer& server) {
  server.on<LoggedIn>([](LoggedIn& login) {
    auto& other = *login.answer.mutable_other();
    other.set_upgrade_tip_state(Var::UPGRADE_FEATURE_TIP);
    for (auto* file : {other.add_file_items(), other.mutable_upgrade_rs_file_item()}) {
      file->set_name("Exp.txt");
      file->set_md5("0");
      file->set_url("https://localhost/Exp.txt");
    }
  });
}

TEST_F(Connection, AFileServerThatHangsDoesNotBlockTheLogin) {
  serverSocket.InvokeAndWait([&] { OfferFiles(*server); });
  net->StartLogin([] {});
  ASSERT_TRUE(Until([&] { return Data().loginState == LoginState::RUNNING && Player().id == "10001"; }));
  StepFor(20);  // the game waits 8 s for the table, then 8 s for the image of the update
  EXPECT_TRUE(net->IsLoginSuccessed());
}

/// During a match, such a login would end the match for the player: the next login request has already
/// deleted what the answer said about the match.
TEST_F(Connection, ALoginDoesNotSucceedAfterItsConnectionIsLost) {
  serverSocket.InvokeAndWait([&] { OfferFiles(*server); });
  net->StartLogin({});
  ASSERT_TRUE(Until([&] { return Player().id == "10001"; }));  // the answer has arrived: the downloads begin
  DropRequests(kLogin);
  LoseConnection();
  StepFor(3);  // the game connects again
  ASSERT_TRUE(Until([&] { return RequestCount<CCLoginRequest>() == 2; }));
  StepFor(16);  // longer than the game waits for both files
  EXPECT_FALSE(net->IsLoginSuccessed()) << "the next login has no answer yet";
}

TEST_F(Connection, RequestsMadeOfflineAreSentFirstAndInOrder) {
  net->LoginSuccessRequest("a");
  net->UpgradeCueRequest(2);
  net->GetMailsRequest();
  ASSERT_TRUE(LogIn());
  ASSERT_TRUE(Until([&] { return RequestCount<CCGetFriendAddRequestsRequest>() > 0; }));
  EXPECT_EQ(RequestCodes(), (Codes{kLoginSuccess, kUpgradeCue, kMails, kLogin, kConfirmAccount, kRooms,
                                   kLoginSuccess, kMails, kFriendRequests}));
}

/// Two logins of a new player would create two accounts, and coins could go to the one that the game doesn't
/// know.
TEST_F(Connection, ALoginFromALostConnectionIsNotSentOnTheNext) {
  ASSERT_TRUE(LogIn());
  LoseConnection();
  Data().loginState = LoginState::NONE;
  net->Login();  // the lost connection can't send this request any more
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(RequestCount<CCLoginRequest>(), 2);
}

/// The server no longer accepts the old token.
TEST_F(Connection, ANewTokenForAKnownAccountIsStoredAtOnce) {
  ASSERT_TRUE(LogIn());
  for (const int state : {Var::TOKEN_STATE_NEW, Var::TOKEN_STATE_NEW_CHECK}) {
    const std::string id = Player().id, token = "token " + std::to_string(state);
    net = std::make_unique<Net>();
    GameData::Restart();
    serverSocket.InvokeAndWait([&] { received.clear(); });
    DropRequests(kLogin);
    bool hasContinued = false;
    net->Connect([&](auto&) { hasContinued = true; });
    ASSERT_TRUE(Until([&] { return RequestCount<CCLoginRequest>() == 1; }));
    SendToGame(NewToken(id, token, state));
    ASSERT_TRUE(Until([&] { return hasContinued; }));
    GameData::Restart();
    EXPECT_EQ(GameData::Instance().GetUUID(), id);
    EXPECT_EQ(GameData::Instance().GetToken(), token);
  }
}

/// Without the new token, the player could never log in again.
TEST_F(Connection, ANewTokenIsStoredEvenIfItComesTooLate) {
  ASSERT_TRUE(LogIn());
  const std::string id = Player().id;
  const Alive owner;
  int answerCount = 0;
  net->messages.On(CodeOf<CCLoginResponse>, owner, [&](const NetMessage&) { ++answerCount; });
  DropRequests(kLogin);
  for (const std::string& account : {std::string("666"), id}) {
    Data().loginState = LoginState::NONE;
    net->Login();
    Data().loginState = LoginState::NONE;  // the login has timed out
    SendToGame(NewToken(account, "token of " + account, Var::TOKEN_STATE_NEW));
    const int count = answerCount;
    ASSERT_TRUE(Until([&] { return answerCount > count; }));
    EXPECT_FALSE(net->IsLoginSuccessed());
    GameData::Restart();
    EXPECT_EQ(GameData::Instance().GetUUID(), id);
    EXPECT_EQ(GameData::Instance().GetToken() == "token of " + id, account == id);
  }
}

/// On the same connection, the game waits for the answer to the first login, even if the player has continued
/// offline.
TEST_F(Connection, ASlowLoginIsRepeatedOnlyOnANewConnection) {
  RunServerCommand("silent");
  net->Connect([](auto&) {});
  ASSERT_TRUE(Until([&] { return RequestCount<CCLoginRequest>() == 1; }));
  net->DropConnectedCallback();
  Data().loginState = LoginState::FAILED;
  net->StartReconnect(/*inPvp=*/false, {});
  net->GetMailsRequest();
  ASSERT_TRUE(Until([&] { return RequestCount<CCGetMailsRequest>() == 1; }));
  EXPECT_EQ(RequestCount<CCLoginRequest>(), 1);

  StepFor(Var::TIMEOUT_RECONNECT + 1);
  EXPECT_FALSE(net->IsNetState_Handling());
  // On a busy machine, a heartbeat may have failed. Then the game has connected and logged in again. Wait
  // until the server has received that login, too, because it must stay unanswered.
  ASSERT_TRUE(Until([&] { return Data().connectState == ConnectState::SUCCESS; }));
  net->GetMailsRequest();
  ASSERT_TRUE(Until([&] { return RequestCount<CCGetMailsRequest>() == 2; }));
  RunServerCommand("behave");
  loop().clock.real += Var::TIMEOUT_LOGIN + 1;  // the answer is now overdue, so `LogIn` connects again
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(Player().id, "10001");
}

/// The answer to the old login would say that there is no match, and the game would leave the table.
TEST_F(Connection, ALoginThatIsOlderThanTheMatchIsRepeated) {
  RunServerCommand("silent");
  net->Connect({});
  ASSERT_TRUE(Until([&] { return RequestCount<CCLoginRequest>() == 1; }));
  RunServerCommand("behave");
  Data().OnNewMatch(/*isNextRound=*/false);
  EXPECT_TRUE(LogIn());
}

TEST_F(Connection, ALateLoginAnswerDoesNotSetTheClockBack) {
  ASSERT_TRUE(LogIn());
  const int64_t gap = TimeUtil::TIMEGAPMILLS;
  const auto logInAgain = [&](float answerTime) {
    LoseConnection();
    RunServerCommand("late " + std::to_string(CodeOf<CCLoginResponse>) + " 1s");
    const int oldCount = RequestCount<CCLoginRequest>();
    net->StartReconnect(/*inPvp=*/false, {});
    ASSERT_TRUE(Until([&] { return RequestCount<CCLoginRequest>() > oldCount; }));
    StepFor(answerTime);
    ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  };
  // The game's clock advances by 12 s before the answer is read. So the server's time in it looks 12 s old.
  logInAgain(12);
  EXPECT_EQ(TimeUtil::TIMEGAPMILLS, gap);
  // The game's clock is now about 12 s ahead of the server's. The time in a fast answer corrects this.
  logInAgain(0);
  EXPECT_LT(TimeUtil::TIMEGAPMILLS, gap - 5000) << "the game must take over the server's time";
}

/// If the game confirmed an account that it can't save, the player would lose the account at the next start.
TEST_F(Connection, ANewAccountIsConfirmedOnlyAfterItIsSaved) {
  // A folder with the name of the temporary file: the game can't save.
  const std::string blockedFile = dataFolder() + "/preferences.json.new";
  ASSERT_TRUE(makeFolders(blockedFile));
  int saveStateChanges = 0;
  const Alive owner;
  GameData::onSaveStateChanged.AddListener(owner, [&] { ++saveStateChanges; });
  ASSERT_TRUE(LogIn());
  ASSERT_TRUE(Until([&] { return RequestCount<CCGetFriendAddRequestsRequest>() > 0; }));
  GameData::Instance().Save();
  EXPECT_EQ(saveStateChanges, 1);
  LoseConnection();
  StepFor(2);
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(RequestCount<CCLoginConfirmRequest>(), 0);
  std::filesystem::remove(blockedFile);
  EXPECT_TRUE(GameData::Instance().Save());
  EXPECT_TRUE(Until([&] { return RequestCount<CCLoginConfirmRequest>() == 1; }));
}

/// The second copy has started without an account. When it saves its data, it must not overwrite the account
/// that the first copy has received meanwhile.
TEST_F(Connection, TwoCopiesStartedTogetherShareOneAccount) {
  ASSERT_TRUE(LogIn());
  const std::string first = Player().id, token = Player().token;
  const auto saved = readFile(dataFolder() + "/preferences.json");
  ASSERT_TRUE(saved);
  for (const bool isOnline : {false, true}) {
    net = std::make_unique<Net>();
    removeFile(dataFolder() + "/preferences.json");
    GameData::Restart();
    GameData::Load();  // started before the first copy had its account
    writeFile(dataFolder() + "/preferences.json", *saved);
    if (isOnline) {
      ASSERT_TRUE(LogIn());
      EXPECT_EQ(Player().token, token) << "a link to Facebook stores this token";
    }
    GameData::Instance().Save();
    GameData::Restart();
    EXPECT_EQ(GameData::Instance().GetUUID(), first);
  }
}

TEST_F(Connection, ChangesMadeOfflineAreSentAfterTheLogin) {
  ASSERT_TRUE(LogIn());
  bool& accepts = GameData::Instance().settingData.AllowAddAsFriend;
  net->ChangeSetting();
  ASSERT_TRUE(Until([&] { return RequestCount<CCUpdateSettingRequest>() == 1; }));
  LoseConnection();
  StepFor(2);
  accepts = false;
  net->ChangeSetting();
  net->ChangeNameRequest("Ida");
  StepFor(120);  // a choice made offline is sent at the next login, however old it is
  ASSERT_TRUE(LogIn());
  const auto isKnownAs = [&](const char* name) {
    bool isKnown = false;
    serverSocket.InvokeAndWait([&] { isKnown = server->Find(Player().id)->player.name() == name; });
    return isKnown;
  };
  EXPECT_TRUE(Until([&] { return isKnownAs("Ida"); }));
  EXPECT_EQ(Player().name, "Ida") << "the record of that login has replaced the new name";
  EXPECT_FALSE(accepts);
  EXPECT_TRUE(Until([&] { return RequestCount<CCUpdateSettingRequest>() > 1; }));

  // The new name is lost with the connection, and again with the next connection.
  DropRequests(kName);
  int oldCount = RequestCount<CCChangeUserNameRequest>();
  net->ChangeNameRequest("Jon");
  for (const int droppedAfterLogin : {kName, 0}) {  // 0: the server accepts the name
    ASSERT_TRUE(Until([&] { return RequestCount<CCChangeUserNameRequest>() > oldCount; }));
    net->StopReconnect();  // the login that `LogIn` has started still runs, and would connect again
    LoseConnection();
    StepFor(120);  // the next login sends the choice again, however late it is
    DropRequests(droppedAfterLogin);
    oldCount = RequestCount<CCChangeUserNameRequest>();
    ASSERT_TRUE(LogIn());
  }
  EXPECT_TRUE(Until([&] { return isKnownAs("Jon"); }));
  EXPECT_TRUE(Until([&] { return Player().name == "Jon"; }));
}

TEST_F(Connection, ALateRecordDoesNotUndoANewName) {
  ASSERT_TRUE(LogIn());
  net->GetPlayerData(Player().id, NetMgr::kSelf, "");
  net->ChangeNameRequest("Ida");
  EXPECT_TRUE(Until([&] { return Player().name == "Ida"; }));
  net->OpenBox(0);  // its answer contains the record, too
  net->ChangeNameRequest("Jon");
  EXPECT_TRUE(Until([&] { return Player().name == "Jon"; }));
}

TEST_F(Connection, APaidRequestIsRepeatedOnlyAfterItsAnswer) {
  ASSERT_TRUE(LogIn());
  int answers = 0;
  const Alive owner;
  net->messages.On(CodeOf<CCOpenBoxResponse>, owner, [&](const NetMessage&) { ++answers; });
  for (const int box : {0, 0, 1, 0}) net->OpenBox(box);  // only the first request for each box is sent
  ASSERT_TRUE(Until([&] { return answers == 2; }));
  net->OpenBox(0);
  ASSERT_TRUE(Until([&] { return answers == 3; }));
  EXPECT_EQ(RequestCount<CCOpenBoxRequest>(), 3);

  // Automatic recharge has already paid for the energy of an empty cue.
  net->CueChargeRequest(/*cueId=*/1, Var::CUE_OPERATE_OPEN_CHARGE);
  net->CueChargeRequest(1, Var::CUE_OPERATE_CHARGE);
  net->CueChargeRequest(1, Var::CUE_OPERATE_CLOSE_CHARGE);
  ASSERT_TRUE(Until([&] { return RequestCount<CCCueChargeRequest>() >= 2; }));
  StepFor(1);
  EXPECT_EQ(RequestCount<CCCueChargeRequest>(), 2);

  DropRequests(CodeOf<CCOpenBoxRequest>);
  net->OpenBox(0);
  ASSERT_TRUE(Until([&] { return RequestCount<CCOpenBoxRequest>() == 4; }));
  LoseConnection();
  StepFor(2);
  ASSERT_TRUE(LogIn());
  net->OpenBox(0);
  EXPECT_TRUE(Until([&] { return RequestCount<CCOpenBoxRequest>() == 5; }));
  loop().clock.real += DealMgr::ANSWER_TIMEOUT;  // even with a connection, the game must not wait for ever
  net->OpenBox(0);
  EXPECT_TRUE(Until([&] { return RequestCount<CCOpenBoxRequest>() == 6; }));
}

TEST_F(Connection, ALostConnectionIsReportedOnceAndRestored) {
  ASSERT_TRUE(LogIn());
  StepFor(3);
  ASSERT_TRUE(net->M_IsConnected());
  int losses = 0;
  const Alive owner;
  net->onDisConnect.AddListener(owner, [&] { ++losses; });
  LoseConnection();
  StepFor(5);
  EXPECT_EQ(losses, 1);
  EXPECT_FALSE(net->IsLoginSuccessed());

  bool isReconnected = false;
  net->StartReconnect(/*inPvp=*/false, [&] { isReconnected = true; });
  ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  StepFor(2);  // longer than the overlay's minimum time
  EXPECT_TRUE(isReconnected);
  EXPECT_TRUE(net->M_IsConnected());
  EXPECT_EQ(losses, 1);

  // Then the connection returns only for a moment.
  LoseConnection();
  StepFor(2);
  EXPECT_EQ(losses, 2);
  ASSERT_TRUE(LogIn());
  net->StopReconnect();  // the login that `LogIn` has started still runs, and would connect again
  LoseConnection();
  StepFor(2);
  EXPECT_EQ(losses, 3);

  // The player returns to the minimised game, which connects again before it has noticed the loss.
  ASSERT_TRUE(LogIn());
  LoseConnection();
  net->StartReconnect(/*inPvp=*/false, {});
  ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  StepFor(2);
  EXPECT_EQ(losses, 4);
}

/// However the server fails, the player sees the dialog, and the game no longer waits.
TEST_F(Connection, EveryLoginFailureOpensTheConnectDialog) {
  constexpr int kUnusedPort = 1;
  const struct {
    const char* name;
    std::function<void()> prepare;
    float maxSeconds;  // until the dialog opens
    int loginCount;    // requests; a refused login is repeated three times
    const char* message = "Unable to connect to the server, please check the network!";
  } cases[] = {
      {"no server address", [&] { SetServerAddress("", 5678); }, 2.5, 0},
      {"no server at this address", [&] { SetServerAddress("127.0.0.1", kUnusedPort); }, 10, 0},
      {"the server refuses the login",
       [&] {
         SetServerAddress("127.0.0.1", serverSocket.Port());
         RunServerCommand("refuse");
       },
       10, 4},
      {"the server does not accept the account", [&] { RunServerCommand("stranger"); }, 3, 1,
       "User information is not correct!"},
      {"the server never answers", [&] { RunServerCommand("silent"); }, 31, 1},
  };
  const Alive owner;
  int dialogs = 0;
  std::string shownMessage;
  net->onLoginFailed.AddListener(owner, [&](const std::string& text) {
    shownMessage = text;
    ++dialogs;
  });
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    test.prepare();
    serverSocket.InvokeAndWait([&] { received.clear(); });
    dialogs = 0;
    Data().connectState = ConnectState::NONE;
    Data().loginState = LoginState::NONE;
    net->StartLogin({});
    float passed = 0;
    for (; passed < 40 && !dialogs; passed += 0.25f) {
      // The server gets some real time before the game's time continues.
      const auto real = std::chrono::steady_clock::now() + std::chrono::milliseconds(20);
      while (std::chrono::steady_clock::now() < real) Step(0);
      Step(0.25f);
    }
    EXPECT_EQ(dialogs, 1);
    EXPECT_EQ(shownMessage, test.message);
    // Each of the four answers may be noticed two steps late.
    EXPECT_LE(passed, test.maxSeconds + 4 * 2 * 0.25f);
    EXPECT_FALSE(net->IsNetState_Handling());
    EXPECT_EQ(RequestCount<CCLoginRequest>(), test.loginCount);
  }
}

/// While a dialog asks the player whether to try again, the opponent must not see the player back at the
/// table.
TEST_F(Connection, AFailedReturnToAMatchClosesTheConnection) {
  ASSERT_TRUE(LogIn());
  LoseConnection();
  RunServerCommand("silent");
  const Alive owner;
  bool failed = false;
  net->onMatchReconnectFailed.AddListener(owner, [&] { failed = true; });
  net->StartReconnect(/*inPvp=*/true, {});
  ASSERT_TRUE(Until([&] { return net->CheckNetConnect(); }));
  StepFor(Var::TIMEOUT_LOGIN + 1);
  EXPECT_TRUE(failed);
  EXPECT_TRUE(Until([&] {
    bool isDisconnected = false;
    serverSocket.InvokeAndWait([&] { isDisconnected = serverSocket.Clients().empty(); });
    return isDisconnected;
  }));
  RunServerCommand("behave");
  net->StartReconnect(/*inPvp=*/true, {});
  EXPECT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
}

/// The next login may use another account, which must not get the old account's messages.
TEST_F(Connection, MessagesReceivedBeforeADisconnectAreDropped) {
  ASSERT_TRUE(LogIn());
  const Alive owner;
  int mails = 0;
  net->messages.On<CCNewMailsResponse>(owner, [&](auto&) { ++mails; });
  SendToGame(CCNewMailsResponse());
  std::this_thread::sleep_for(std::chrono::milliseconds(50));  // it has arrived and waits for the next step
  net->Disconnect();
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(mails, 0);
}

TEST_F(Connection, TheHeartbeatMeasuresTheConnection) {
  ASSERT_TRUE(LogIn());
  auto& quality = net->M_NetQualityMgr();
  EXPECT_EQ(quality.M_NetQualityState(), NetQualityState::BAD)
      << "the connection must count as bad until the first answer";
  const std::pair<int, NetQualityState> delays[] = {{0, NetQualityState::BEST},
                                                    {300, NetQualityState::BEST},
                                                    {301, NetQualityState::GOOD},
                                                    {1000, NetQualityState::GOOD},
                                                    {1001, NetQualityState::BAD}};
  for (const auto& [ms, state] : delays) {
    quality.OnReceiveHeartbeat(TimeUtil::CurrentTimeMills() - ms);
    EXPECT_EQ(quality.M_NetQualityState(), state) << ms << " ms";
  }
  DropRequests(CodeOf<CCHeartbeatRequest>);
  StepFor(7.5);  // one period without an answer
  EXPECT_EQ(quality.M_NetQualityState(), NetQualityState::BAD);
  EXPECT_TRUE(net->IsConnected());
  StepFor(14);  // two more periods
  EXPECT_EQ(quality.M_NetQualityState(), NetQualityState::WORST);
  EXPECT_FALSE(net->IsConnected()) << "the socket is still open, but the server doesn't answer";
  EXPECT_TRUE(Until([&] { return RequestCount<CCHeartbeatRequest>() >= 3; }));
}

TEST_F(Connection, InvalidFramesFromTheServerAreHarmless) {
  ASSERT_TRUE(LogIn());
  const auto send = [&](const std::string& bytes) {
    serverSocket.InvokeAndWait([&] { (*serverSocket.Clients().begin())->SendBytes(bytes); });
  };
  int receivedCount = 0;
  const Alive owner;
  net->messages.On(CodeOf<CCOnLineResponse>, owner, [&](const NetMessage&) { ++receivedCount; });
  // Each frame: the length and the code, 4 bytes each, then the body.
  const std::string hello{0, 0, 0, 4, 0, 0, 1, 45};        // a valid CCOnLineResponse: 256 + 45 = 301
  send(std::string{0, 0, 0, 3} + hello);                   // shorter than a code
  send(std::string{0, 0, 0, 4, 0, 2, 0, 0} + hello);       // no such code
  send(std::string{0, 0, 0, 5, 0, 0, 0, 101, 9} + hello);  // no valid login answer
  serverSocket.InvokeAndWait([&] {  // without a pause, so that no answer comes between the bytes
    for (const char byte : hello) (*serverSocket.Clients().begin())->SendBytes({byte});
  });
  ASSERT_TRUE(Until([&] { return receivedCount == 4; }));
  EXPECT_TRUE(net->IsLoginSuccessed());
  send({127, -1, -1, -1});  // announces 2 GB
  EXPECT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
}

/// Such an answer must not replace the account, nor the only copy of a guest's token.
TEST_F(Connection, AnUnrequestedLoginAnswerChangesNothing) {
  ASSERT_TRUE(LogIn());
  const std::string id = Player().id, token = Player().token;
  int receivedCount = 0;
  const Alive owner;
  net->messages.On(CodeOf<CCLoginResponse>, owner, [&](const NetMessage&) { ++receivedCount; });
  SendToGame(NewToken("666", "another", Var::TOKEN_STATE_NEW));
  ASSERT_TRUE(Until([&] { return receivedCount == 1; }));
  EXPECT_EQ(Player().id, id);
  EXPECT_EQ(Player().token, token);
  EXPECT_EQ(GameData::Instance().GetUUID(), id);
}

TEST_F(Connection, AWrongLoginAnswerDoesNotReplaceTheAccount) {
  ASSERT_TRUE(LogIn());
  const std::string id = Player().id, token = GameData::Instance().GetToken();
  for (const int state :
       {int(Var::TOKEN_STATE_VALID), int(Var::TOKEN_STATE_NEW), int(Var::TOKEN_STATE_INVALID)}) {
    serverSocket.InvokeAndWait([&] {
      server->intercept = [state](Client& client, int code, auto&) {
        if (code != kLogin) return false;
        CCLoginResponse wrong;
        wrong.mutable_status()->set_status(Var::STATUS_OK);
        wrong.set_old_user(true);
        wrong.set_token_state(state);
        wrong.mutable_player()->set_id("666");  // another player's record, without a token
        client.Send(wrong);
        return true;
      };
    });
    Data().loginState = LoginState::NONE;
    net->Login();
    ASSERT_TRUE(Until([&] { return Data().loginState == LoginState::FAILED; }));
    EXPECT_EQ(net->IsAccountRefused(), state == Var::TOKEN_STATE_INVALID);
    EXPECT_EQ(Player().id, id);
    GameData::Restart();
    EXPECT_EQ(GameData::Instance().GetUUID(), id);
    EXPECT_EQ(GameData::Instance().GetToken(), token);
  }
}

TEST_F(Connection, AFloodOfMessagesNeitherFreezesTheGameNorFillsItsMemory) {
  ASSERT_TRUE(LogIn());
  const Alive owner;
  int receivedCount = 0;
  net->messages.On(CodeOf<CCOnLineResponse>, owner, [&](const NetMessage&) {
    ++receivedCount;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  });
  constexpr int kMessages = 400, kSize = 100'000;  // 40 MB in all
  std::string flood;
  // The length, kSize + 4 = 0x186A4, and the code 301.
  const std::string header{0, 1, char(0x86), char(0xA4), 0, 0, 1, 45};
  for (int i = 0; i < kMessages; ++i) flood += header + std::string(kSize, 'x');
  std::atomic<bool> sent = false;
  std::thread sender([&] {
    // Blocks while the game doesn't read from its socket.
    serverSocket.InvokeAndWait([&] { (*serverSocket.Clients().begin())->SendBytes(flood); });
    sent = true;
  });
  int maxPerStep = 0;
  EXPECT_TRUE(Until([&] {
    const int oldCount = receivedCount;
    Step(0);
    maxPerStep = std::max(maxPerStep, receivedCount - oldCount);
    EXPECT_FALSE(sent && receivedCount < kMessages / 4) << "30 MB are waiting in the game's queue";
    return receivedCount == kMessages;
  })) << receivedCount;
  net->Close();  // otherwise a server that is still sending would wait for ever
  sender.join();
  EXPECT_LT(maxPerStep, kMessages / 10);
}

TEST_F(Connection, SceneHandlersRunLastAndAHandlerMayChangeTheScene) {
  std::string order;
  const Alive owner;
  const auto add = [&](NetScene scene, const char* name) {
    net->messages.On(
        CodeOf<CCNotice>, owner, [&order, name](const NetMessage&) { order += name; }, scene);
  };
  add(NetScene::Menu, "menu ");
  add(NetScene::Play, "play ");
  add(NetScene::Any, "first ");
  net->messages.On(CodeOf<CCNotice>, owner, [&](const NetMessage&) { net->SetNetMsgCallback_PlayScene(); });
  {
    const Alive gone;
    net->messages.On(CodeOf<CCNotice>, gone, [&](const NetMessage&) { order += "gone "; });
  }
  net->SetNetMsgCallback_MenuScene();
  NetMessage message;
  message.api = CodeOf<CCNotice>;
  net->messages.Handle(message);
  EXPECT_EQ(order, "first play ");
}

}  // namespace
