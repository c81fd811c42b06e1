#include <filesystem>

#include "core/time/TimeUtil.h"
#include "data/records/SettingData.h"
#include "net/DealMgr.h"
#include "net/Line.h"

using namespace com::halvorine::proto;

namespace {

using Codes = std::vector<int>;

TEST_F(Line, TheNextStartUsesTheAccountOfTheFirstLogin) {
  bool online = false;
  net->StartLogin([&] { online = true; });
  ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  EXPECT_EQ(Player().id, "10001");
  EXPECT_EQ(Player().name, "guest10001");
  EXPECT_EQ(Player().coin, 500);
  EXPECT_EQ(Player().lv, 1);
  ASSERT_TRUE(Until([&] { return Count(67) > 0; }));
  EXPECT_EQ(Asked(), (Codes{1, 500, 47, 55, 56, 67}));

  EXPECT_FALSE(online) << "the overlay must not disappear at once";
  Pass(2.5);
  EXPECT_TRUE(online);
  EXPECT_FALSE(net->IsNetState_Handling());

  net = std::make_unique<Net>();
  GameData::Restart();
  serverSocket.InvokeAndWait([&] { received.clear(); });
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(Player().id, "10001");
  ASSERT_TRUE(Until([&] { return Count(67) > 0; }));
  EXPECT_EQ(Asked(), (Codes{1, 47, 55, 56, 67}));
  CCLoginRequest login;
  login.ParseFromString(received[0].body);
  EXPECT_EQ(login.type(), 0);
}

TEST_F(Line, TheMenuLogsInAgainOnTheSameConnection) {
  std::shared_ptr<const CCLoginResponseOther> other;
  net->Connect([&](auto& info) { other = info; });
  ASSERT_TRUE(Until([&] { return other != nullptr; }));
  EXPECT_FALSE(net->IsLoginSuccessed());
  net->Connect([&](auto&) { FAIL() << "the first login is still running"; });
  net->DropConnectedCallback();
  EXPECT_EQ(Count(1), 1);
  Data().loginState = LoginState::NONE;
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(Count(1), 2);
  size_t lines = 0;
  serverSocket.InvokeAndWait([&] { lines = serverSocket.Clients().size(); });
  EXPECT_EQ(lines, 1u);
}

/// Downloads make no progress here, because this test doesn't step the loop.
TEST_F(Line, AFileServerThatHangsDoesNotBlockTheLogin) {
  serverSocket.InvokeAndWait([&] {
    server->on<LoggedIn>([](LoggedIn& login) {
      auto& other = *login.answer.mutable_other();
      other.set_upgrade_tip_state(Var::UPGRADE_FEATURE_TIP);
      for (auto* file : {other.add_file_items(), other.mutable_upgrade_rs_file_item()}) {
        file->set_name("Exp.txt");
        file->set_md5("0");
        file->set_url("https://localhost/Exp.txt");
      }
    });
  });
  net->StartLogin([] {});
  ASSERT_TRUE(Until([&] { return Data().loginState == LoginState::RUNNING && Player().id == "10001"; }));
  Pass(20);
  EXPECT_TRUE(net->IsLoginSuccessed());
}

TEST_F(Line, RequestsMadeOfflineAreSentFirstAndInOrder) {
  net->LoginSuccessRequest("a");
  net->UpgradeCueRequest(2);
  net->GetMailsRequest();
  ASSERT_TRUE(LogIn());
  ASSERT_TRUE(Until([&] { return Count(67) > 0; }));
  EXPECT_EQ(Asked(), (Codes{55, 79, 56, 1, 500, 47, 55, 56, 67}));
}

/// Two logins of a new player would create two accounts, and coins could go to the one that the game doesn't
/// know.
TEST_F(Line, ALoginFromALostConnectionIsNotSentOnTheNext) {
  ASSERT_TRUE(LogIn());
  Cut();
  ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  Data().loginState = LoginState::NONE;
  net->Login();
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(Count(1), 2);
}

/// The old token is no longer valid.
TEST_F(Line, ANewTokenForAKnownAccountIsStoredAtOnce) {
  ASSERT_TRUE(LogIn());
  for (const int state : {Var::TOKEN_STATE_NEW, Var::TOKEN_STATE_NEW_CHECK}) {
    const std::string id = Player().id, token = "token " + std::to_string(state);
    net = std::make_unique<Net>();
    GameData::Restart();
    serverSocket.InvokeAndWait([&] {
      received.clear();
      server->intercept = [](auto&, int code, auto&) { return code == 1; };
    });
    bool loading = false;
    net->Connect([&](auto&) { loading = true; });
    ASSERT_TRUE(Until([&] { return Count(1) == 1; }));
    CCLoginResponse answer;
    answer.mutable_status()->set_status(1);
    answer.set_old_user(true);
    answer.set_token(token);
    answer.set_token_state(state);
    answer.mutable_player()->set_id(id);
    Push(101, answer);
    ASSERT_TRUE(Until([&] { return loading; }));
    GameData::Restart();
    EXPECT_EQ(GameData::Instance().GetUUID(), id);
    EXPECT_EQ(GameData::Instance().GetToken(), token);
  }
}

/// On the same connection, the game waits for the answer to the first login, even if the player has continued
/// offline.
TEST_F(Line, ASlowLoginIsRepeatedOnlyOnANewConnection) {
  Order("silent");
  net->Connect([](auto&) {});
  ASSERT_TRUE(Until([&] { return Count(1) == 1; }));
  net->DropConnectedCallback();
  Data().loginState = LoginState::FAILED;
  net->StartReconnect(false, {});
  net->GetMailsRequest();
  ASSERT_TRUE(Until([&] { return Count(56) == 1; }));
  EXPECT_EQ(Count(1), 1);

  Pass(Var::TIMEOUT_RECONNECT + 1);
  EXPECT_FALSE(net->IsNetState_Handling());
  // On a busy machine, a heartbeat may have failed: then a new connection sends a login, which must stay
  // unanswered.
  ASSERT_TRUE(Until([&] { return Data().connectState == ConnectState::SUCCESS; }));
  net->GetMailsRequest();
  ASSERT_TRUE(Until([&] { return Count(56) == 2; }));
  Order("behave");
  loop().clock.real += Var::TIMEOUT_LOGIN + 1;
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(Player().id, "10001");
}

/// Its answer would say that there is no match, and the player would be taken away from the table.
TEST_F(Line, ALoginThatIsOlderThanTheMatchIsRepeated) {
  Order("silent");
  net->Connect({});
  ASSERT_TRUE(Until([&] { return Count(1) == 1; }));
  Order("behave");
  Data().OnNewMatch(false);
  EXPECT_TRUE(LogIn());
}

TEST_F(Line, ALateLoginAnswerDoesNotSetTheClockBack) {
  ASSERT_TRUE(LogIn());
  const int64_t gap = TimeUtil::TIMEGAPMILLS;
  const auto again = [&](float way) {
    Cut();
    ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
    Order("late 101 1s");
    const int before = Count(1);
    net->StartReconnect(false, {});
    ASSERT_TRUE(Until([&] { return Count(1) > before; }));
    Pass(way);
    ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  };
  again(12);
  EXPECT_EQ(TimeUtil::TIMEGAPMILLS, gap);
  again(0);
  EXPECT_LT(TimeUtil::TIMEGAPMILLS, gap - 5000) << "the server's clock is behind the game's estimate";
}

/// Otherwise the account would be lost at the next start.
TEST_F(Line, ANewAccountIsConfirmedOnceItIsSaved) {
  const std::string inTheWay = folder.path.string() + "/preferences.json.new";
  ASSERT_TRUE(makeFolders(inTheWay));
  int told = 0;
  const Alive owner;
  GameData::onSaveStateChanged.AddListener(owner, [&] { ++told; });
  ASSERT_TRUE(LogIn());
  ASSERT_TRUE(Until([&] { return Count(67) > 0; }));
  GameData::Instance().Save();
  EXPECT_EQ(told, 1);
  Cut();
  ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  Pass(2);
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(Count(500), 0);
  std::filesystem::remove(inTheWay);
  EXPECT_TRUE(GameData::Instance().Save());
  EXPECT_TRUE(Until([&] { return Count(500) == 1; }));
}

/// Otherwise the copy that is closed last would overwrite the other's account, even if it was never online.
TEST_F(Line, TwoCopiesStartedTogetherShareOneAccount) {
  ASSERT_TRUE(LogIn());
  const std::string first = Player().id;
  const auto saved = readFile(dataFolder() + "/preferences.json");
  ASSERT_TRUE(saved);
  for (const bool hasLine : {false, true}) {
    net = std::make_unique<Net>();
    removeFile(dataFolder() + "/preferences.json");
    GameData::Restart();
    GameData::Load();  // started before the first copy had its account
    writeFile(dataFolder() + "/preferences.json", *saved);
    if (hasLine) {
      ASSERT_TRUE(LogIn());
    }
    GameData::Instance().Save();
    GameData::Restart();
    EXPECT_EQ(GameData::Instance().GetUUID(), first);
  }
}

TEST_F(Line, ChangesMadeOfflineAreSentAfterTheLogin) {
  ASSERT_TRUE(LogIn());
  bool& accepts = GameData::Instance().settingData.AllowAddAsFriend;
  net->ChangeSetting();
  ASSERT_TRUE(Until([&] { return Count(92) == 1; }));
  Cut();
  ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  Pass(2);
  accepts = false;
  net->ChangeSetting();
  net->ChangeNameRequest("Ida");
  Pass(120);
  ASSERT_TRUE(LogIn());
  const auto isKnownAs = [&](const char* name) {
    bool is = false;
    serverSocket.InvokeAndWait([&] { is = server->Find(Player().id)->player.name() == name; });
    return is;
  };
  EXPECT_TRUE(Until([&] { return isKnownAs("Ida"); }));
  EXPECT_EQ(Player().name, "Ida") << "the record of that login has replaced the new name";
  EXPECT_FALSE(accepts);
  EXPECT_TRUE(Until([&] { return Count(92) > 1; }));

  // Lost with the connection, and again with the next one.
  constexpr int kName = 15;
  const auto lose = [&](int lost) {
    serverSocket.InvokeAndWait(
        [&] { server->intercept = [lost](auto&, int code, auto&) { return code == lost; }; });
  };
  lose(kName);
  int said = Count(kName);
  net->ChangeNameRequest("Jon");
  for (const int lost : {kName, 0}) {
    ASSERT_TRUE(Until([&] { return Count(kName) > said; }));
    Cut();
    ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
    Pass(40);
    lose(lost);
    said = Count(kName);
    ASSERT_TRUE(LogIn());
  }
  EXPECT_TRUE(Until([&] { return isKnownAs("Jon"); }));
  EXPECT_TRUE(Until([&] { return Player().name == "Jon"; }));
}

TEST_F(Line, ALateRecordDoesNotUndoANewName) {
  ASSERT_TRUE(LogIn());
  net->GetPlayerData(Player().id, 0, "");
  net->ChangeNameRequest("Ida");
  EXPECT_TRUE(Until([&] { return Player().name == "Ida"; }));
  net->OpenBox(0);  // its answer contains the record, too
  net->ChangeNameRequest("Jon");
  EXPECT_TRUE(Until([&] { return Player().name == "Jon"; }));
}

TEST_F(Line, APaidRequestIsRepeatedOnlyAfterItsAnswer) {
  ASSERT_TRUE(LogIn());
  int answers = 0;
  const Alive owner;
  net->messages.On(305, owner, [&](const NetMessage&) { ++answers; });
  for (const int box : {0, 0, 1, 0}) net->OpenBox(box);
  ASSERT_TRUE(Until([&] { return answers == 2; }));
  net->OpenBox(0);
  ASSERT_TRUE(Until([&] { return answers == 3; }));
  EXPECT_EQ(Count(35), 3);

  serverSocket.InvokeAndWait([&] {
    server->intercept = [](auto&, int code, auto&) { return code == 35; };
  });  // the request gets lost
  net->OpenBox(0);
  ASSERT_TRUE(Until([&] { return Count(35) == 4; }));
  Cut();
  ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  Pass(2);
  ASSERT_TRUE(LogIn());
  net->OpenBox(0);
  EXPECT_TRUE(Until([&] { return Count(35) == 5; }));
  loop().clock.real += DealMgr::ANSWER_TIMEOUT;  // even with a connection, the game must not wait for ever
  net->OpenBox(0);
  EXPECT_TRUE(Until([&] { return Count(35) == 6; }));
}

TEST_F(Line, ALostConnectionIsReportedOnceAndRestored) {
  ASSERT_TRUE(LogIn());
  Pass(3);
  ASSERT_TRUE(net->M_IsConnected());
  int lost = 0;
  const Alive owner;
  net->onDisConnect.AddListener(owner, [&] { ++lost; });
  Cut();
  ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  Pass(5);
  EXPECT_EQ(lost, 1);
  EXPECT_FALSE(net->IsLoginSuccessed());

  bool back = false;
  net->StartReconnect(false, [&] { back = true; });
  ASSERT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
  Pass(2);
  EXPECT_TRUE(back);
  EXPECT_TRUE(net->M_IsConnected());
  EXPECT_EQ(lost, 1);

  // Then the connection returns only for a moment.
  const auto lose = [&] {
    Cut();
    ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
    Pass(2);
  };
  lose();
  EXPECT_EQ(lost, 2);
  ASSERT_TRUE(LogIn());
  net->StopReconnect();  // the reconnection has succeeded
  lose();
  EXPECT_EQ(lost, 3);
}

/// However the server fails, the player sees the dialog, and the game no longer waits.
TEST_F(Line, EveryLoginFailureOpensTheConnectDialog) {
  const struct {
    const char* what;
    std::function<void()> prepare;
    float seconds;  // until the dialog
    int logins;
    const char* why = "Unable to connect to the server, please check the network!";
  } cases[] = {
      {"no server address", [&] { GoTo("", 5678); }, 2.5, 0},
      {"nobody listens", [&] { GoTo("127.0.0.1", 1); }, 10, 0},
      {"it refuses the login",
       [&] {
         GoTo("127.0.0.1", serverSocket.Port());
         Order("refuse");
       },
       10, 4},
      {"it does not accept who plays here", [&] { Order("stranger"); }, 3, 1,
       "User information is not correct!"},
      {"it never answers", [&] { Order("silent"); }, 31, 1},
  };
  const Alive owner;
  int dialogs = 0;
  std::string told;
  net->onLoginFailed.AddListener(owner, [&](const std::string& text) {
    told = text;
    ++dialogs;
  });
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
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
    EXPECT_EQ(told, test.why);
    EXPECT_LE(passed, test.seconds + 2) << "each of four answers may be noticed two checks late";
    EXPECT_FALSE(net->IsNetState_Handling());
    EXPECT_EQ(Count(1), test.logins);
  }
}

/// While the player is asked whether to try again, the opponent must not wait for them.
TEST_F(Line, AFailedReturnToAMatchClosesTheConnection) {
  ASSERT_TRUE(LogIn());
  Cut();
  ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  Order("silent");
  const Alive owner;
  bool failed = false;
  net->onMatchReconnectFailed.AddListener(owner, [&] { failed = true; });
  net->StartReconnect(true, {});
  ASSERT_TRUE(Until([&] { return net->CheckNetConnect(); }));
  Pass(Var::TIMEOUT_LOGIN + 1);
  EXPECT_TRUE(failed);
  EXPECT_TRUE(Until([&] {
    bool alone = false;
    serverSocket.InvokeAndWait([&] { alone = serverSocket.Clients().empty(); });
    return alone;
  }));
  Order("behave");
  net->StartReconnect(true, {});
  EXPECT_TRUE(Until([&] { return net->IsLoginSuccessed(); }));
}

/// The next account would take the message for its own.
TEST_F(Line, MessagesReceivedBeforeHangUpAreDropped) {
  ASSERT_TRUE(LogIn());
  const Alive owner;
  int letters = 0;
  net->messages.On<CCNewMailsResponse>(owner, [&](auto&) { ++letters; });
  Push(CodeOf<CCNewMailsResponse>, CCNewMailsResponse());
  std::this_thread::sleep_for(std::chrono::milliseconds(50));  // it has arrived and waits for the next step
  net->HangUp();
  ASSERT_TRUE(LogIn());
  EXPECT_EQ(letters, 0);
}

TEST_F(Line, TheHeartbeatMeasuresTheConnection) {
  ASSERT_TRUE(LogIn());
  auto& quality = net->M_NetQualityMgr();
  EXPECT_EQ(quality.M_NetQualityState(), NetQualityState::BAD) << "until the first answer";
  const std::pair<int, NetQualityState> delays[] = {{0, NetQualityState::BEST},
                                                    {300, NetQualityState::BEST},
                                                    {301, NetQualityState::GOOD},
                                                    {1000, NetQualityState::GOOD},
                                                    {1001, NetQualityState::BAD}};
  for (const auto& [ms, state] : delays) {
    quality.OnReceiveHeartbeat(TimeUtil::CurrentTimeMills() - ms);
    EXPECT_EQ(quality.M_NetQualityState(), state) << ms << " ms";
  }
  serverSocket.InvokeAndWait([&] { server->intercept = [](auto&, int code, auto&) { return code == 23; }; });
  Pass(7.5);
  EXPECT_EQ(quality.M_NetQualityState(), NetQualityState::BAD);
  EXPECT_TRUE(net->IsConnected());
  Pass(14);
  EXPECT_EQ(quality.M_NetQualityState(), NetQualityState::WORST);
  EXPECT_FALSE(net->IsConnected()) << "the socket is still open, but the server doesn't answer";
  EXPECT_TRUE(Until([&] { return Count(23) >= 3; }));
}

TEST_F(Line, InvalidFramesFromTheServerAreHarmless) {
  ASSERT_TRUE(LogIn());
  const auto send = [&](const std::string& bytes) {
    serverSocket.InvokeAndWait([&] { (*serverSocket.Clients().begin())->SendBytes(bytes); });
  };
  int heard = 0;
  const Alive owner;
  net->messages.On(301, owner, [&](const NetMessage&) { ++heard; });
  const std::string hello{0, 0, 0, 4, 0, 0, 1, 45};        // 301
  send(std::string{0, 0, 0, 3} + hello);                   // shorter than a code
  send(std::string{0, 0, 0, 4, 0, 2, 0, 0} + hello);       // no such code
  send(std::string{0, 0, 0, 5, 0, 0, 0, 101, 9} + hello);  // no valid login answer
  serverSocket.InvokeAndWait([&] {  // without a pause, so that no answer comes between the bytes
    for (const char byte : hello) (*serverSocket.Clients().begin())->SendBytes({byte});
  });
  ASSERT_TRUE(Until([&] { return heard == 4; }));
  EXPECT_TRUE(net->IsLoginSuccessed());
  send({127, -1, -1, -1});  // announces 2 GB
  EXPECT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
}

/// It would replace the account and the only copy of a guest's token.
TEST_F(Line, AnUnrequestedLoginAnswerChangesNothing) {
  ASSERT_TRUE(LogIn());
  const std::string id = Player().id, token = Player().token;
  CCLoginResponse other;
  other.mutable_status()->set_status(1);
  other.set_old_user(true);
  other.set_token("another");
  other.set_token_state(Var::TOKEN_STATE_NEW);
  other.mutable_player()->set_id("666");
  int heard = 0;
  const Alive owner;
  net->messages.On(101, owner, [&](const NetMessage&) { ++heard; });
  Push(101, other);
  ASSERT_TRUE(Until([&] { return heard == 1; }));
  EXPECT_EQ(Player().id, id);
  EXPECT_EQ(Player().token, token);
  EXPECT_EQ(GameData::Instance().GetUUID(), id);
}

TEST_F(Line, AWrongLoginAnswerDoesNotReplaceTheAccount) {
  ASSERT_TRUE(LogIn());
  const std::string id = Player().id, token = GameData::Instance().GetToken();
  for (const int state :
       {int(Var::TOKEN_STATE_VALID), int(Var::TOKEN_STATE_NEW), int(Var::TOKEN_STATE_INVALID)}) {
    serverSocket.InvokeAndWait([&] {
      server->intercept = [state](Client& client, int code, auto&) {
        if (code != 1) return false;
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
    EXPECT_EQ(net->IsRefused(), state == Var::TOKEN_STATE_INVALID);
    EXPECT_EQ(Player().id, id);
    GameData::Restart();
    EXPECT_EQ(GameData::Instance().GetUUID(), id);
    EXPECT_EQ(GameData::Instance().GetToken(), token);
  }
}

TEST_F(Line, AFloodOfMessagesNeitherFreezesTheGameNorFillsItsMemory) {
  ASSERT_TRUE(LogIn());
  const Alive owner;
  int heard = 0;
  net->messages.On(301, owner, [&](const NetMessage&) {
    ++heard;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  });
  constexpr int kMessages = 400, kSize = 100'000;  // 40 MB
  std::string flood;
  for (int i = 0; i < kMessages; ++i)
    flood += std::string{0, 1, char(0x86), char(0xA0 + 4), 0, 0, 1, 45} + std::string(kSize, 'x');
  std::atomic<bool> sent = false;
  std::thread talking([&] {
    // Blocks while the game doesn't read from its socket.
    serverSocket.InvokeAndWait([&] { (*serverSocket.Clients().begin())->SendBytes(flood); });
    sent = true;
  });
  int most = 0;  // messages in one step
  EXPECT_TRUE(Until([&] {
    const int before = heard;
    Step(0);
    most = std::max(most, heard - before);
    EXPECT_FALSE(sent && heard < kMessages / 4) << "30 MB are waiting in the game's queue";
    return heard == kMessages;
  })) << heard;
  net->Close();  // otherwise a server that is still sending would wait for ever
  talking.join();
  EXPECT_LT(most, kMessages / 10);
}

TEST_F(Line, SceneHandlersRunLastAndAHandlerMayChangeTheScene) {
  std::string order;
  const Alive owner;
  const auto add = [&](NetScene scene, const char* name) {
    net->messages.On(
        501, owner, [&order, name](const NetMessage&) { order += name; }, scene);
  };
  add(NetScene::Menu, "menu ");
  add(NetScene::Play, "play ");
  add(NetScene::Any, "first ");
  net->messages.On(501, owner, [&](const NetMessage&) { net->SetNetMsgCallback_PlayScene(); });
  {
    const Alive gone;
    net->messages.On(501, gone, [&](const NetMessage&) { order += "gone "; });
  }
  net->SetNetMsgCallback_MenuScene();
  NetMessage message;
  message.api = 501;
  net->messages.Handle(message);
  EXPECT_EQ(order, "first play ");
}

}  // namespace
