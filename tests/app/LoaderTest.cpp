/*
 * Runs the game from the scene `scene/Start` and checks where loading, logins, account changes,
 * challenges and offline starts lead. A test first gives the server its behaviour if it needs a
 * special one, then creates the scene, and then steps `stage` until a condition holds or the time
 * is up. The game's side is seen through the loader, the game manager and the menu. The server's
 * side is seen through the requests that the helpers of `Connection` count and list.
 */
#include "app/AppTypes.h"
#include "app/PreLoadingCtr.h"
#include "core/module/GlobalEvent.h"
#include "data/downloads/ResourcesCtr.h"
#include "data/match/PoolData.h"
#include "data/records/SettingData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "menu/MenuPanelCtr.h"
#include "net/Connection.h"
#include "player/friends/FriendMgr.h"
#include "social/friends/Challenges.h"
#include "support/Packed.h"
#include "ui/GameMgr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
/// The whole game without graphics, and a server to log in to.
class LoaderTest : public Connection {
 protected:
  LoaderTest() {
    net.reset();  // the game creates its `NetMgr` itself
    // The registry of types is global and may be filled already by an earlier test in the same
    // process, so one known type is looked up first.
    if (!types().find("PreLoadingCtr")) addAllTypes();
    NetMgr::Instance().pausePerStepMs = 1;                   // gives the server time to answer
    GameData::Instance().settingData.isTutorialOver = true;  // otherwise the menu waits for the tutorial
  }
  ~LoaderTest() override {
    // Scenes, network and resources are reached through global functions and outlive the fixture,
    // so the next test would otherwise meet what this one has left.
    scenes().clear();
    NetMgr::Instance().Close();
    ResourcesCtr::Instance().Release();
  }

  // Returns null once the loader has left the scenes. `IsOfflineOffered` and `InfoText` use the
  // result directly, so they may be called only while the loader exists.
  PreLoadingCtr* Loader() { return scenes().first<PreLoadingCtr>(); }
  bool IsOfflineOffered() { return Loader()->offlineBtn->activeInTree(); }
  std::string InfoText() { return Loader()->view->infoLabel->text; }
  // The order of the parts matters: the game manager is asked only when the loader is gone,
  // because && stops at the first false part.
  bool IsInMenu() {
    return !Loader() && GameMgr::Instance().IsInMenu() && GameMgr::Instance().M_CurSceneCtr();
  }
  /// Steps until the condition is true. Returns false if that takes longer than `seconds` of game time.
  template <class Condition>
  bool StepUntil(float seconds, Condition condition) {
    // A second counts as 60 steps, so `StepUntil(2, ...)` makes at most 120. The condition is
    // evaluated before each step and may act itself, as the back key test does.
    for (int i = 0; i < int(seconds * 60); ++i) {
      if (condition()) return true;
      stage.steps();
    }
    // The last step may have made the condition true, and the loop has not looked since.
    return condition();
  }

  // As a member it is destroyed after the destructor's body, so it still exists while the scenes
  // are cleared.
  Stage stage;
};

TEST_F(LoaderTest, LogsInAndEntersTheMenu) {
  instantiate("scene/Start");
  EXPECT_TRUE(StepUntil(30, [this] { return IsInMenu(); }));
  // A separate wait, so that a failure tells whether the menu or the login is missing.
  EXPECT_TRUE(StepUntil(30, [] { return NetMgr::Instance().IsLoginSuccessed(); }))
      << "the login is not complete in the menu";
}

TEST_F(LoaderTest, TheBackKeyIsIgnoredWhileInputIsDisabled) {
  instantiate("scene/Start");
  ASSERT_TRUE(StepUntil(30, [this] { return IsInMenu() && NetMgr::Instance().IsLoginSuccessed(); }));
  stage.seconds(2);  // until the connecting overlay has closed, which enables the input again
  const auto backKeyOpensExitDialog = [] {  // the first calls may close dialogs that greet the player
    Platform::onBack.Invoke();
    return UIMgr2D::Instance().dlgPanelCtr->isVisible<ExitDlgCtr>();
  };
  GameMgr::Instance().M_UIEventEnable(false);
  // The condition presses the key before every step and once at the end: 3 s give 180 + 1 presses,
  // and none may open the dialog.
  EXPECT_FALSE(StepUntil(3, backKeyOpensExitDialog));
  GameMgr::Instance().M_UIEventEnable(true);
  EXPECT_TRUE(StepUntil(20, backKeyOpensExitDialog));
}

TEST_F(LoaderTest, AfterAnOfflineAccountChangeTheMenuShowsTheOfflineModes) {
  instantiate("scene/Start");
  ASSERT_TRUE(StepUntil(30, [this] { return IsInMenu() && NetMgr::Instance().IsLoginSuccessed(); }));
  // Both changes come before the restart, so the restart already finds no connection and
  // permission to play offline.
  CutConnection();
  Data().playOnOffline = true;
  GameMgr::Instance().RestartGameWhenChangeAccount();
  stage.steps(5);
  auto& cards = *MenuPanelCtr::Instance().mainGroupCtr->mainGroupDragCtr;
  EXPECT_EQ(cards.GetScrollItem(cards.M_CurSelectedId())->id, MainGroupBtn::VSOFFLINE_8BALL);
}

TEST_F(LoaderTest, AnswersForThePreviousAccountAreDropped) {
  instantiate("scene/Start");
  ASSERT_TRUE(StepUntil(30, [this] { return IsInMenu() && NetMgr::Instance().IsLoginSuccessed(); }));
  bool wasReceived = false;
  // Declared after `wasReceived`, so it is destroyed first; the handler below refers to that
  // variable.
  const Alive owner;
  NetMgr::Instance().messages.On(CodeOf<CCOpenBoxResponse>, owner,
                                 [&](const NetMessage&) { wasReceived = true; });
  // Delays the answer, so that it arrives after the account change.
  RunServerCommand("late " + std::to_string(CodeOf<CCOpenBoxResponse>) + " 0.7s");
  NetMgr::Instance().OpenBox(/*id=*/0);
  // The request must have reached the server before the account changes, or there would be no late
  // answer to drop.
  ASSERT_TRUE(StepUntil(10, [this] { return RequestCount<CCOpenBoxRequest>() == 1; }));
  // Waits for the old account's list, so that its request is already part of `oldLists` and can't
  // be taken for one of the new account.
  ASSERT_TRUE(StepUntil(10, [] { return FriendMgr::Instance().HasFriendList(); }));
  const int oldLogins = RequestCount<CCLoginRequest>(), oldLists = RequestCount<CCGetFriendsRequest>();
  GameMgr::Instance().RestartGameWhenChangeAccount();
  // Success means that the full 20 s pass, far more than the delay of 0.7 s. The new login happens
  // in the same time, so the checks below need no waiting.
  EXPECT_FALSE(StepUntil(20, [&] { return wasReceived; }));
  EXPECT_TRUE(NetMgr::Instance().IsLoginSuccessed());
  EXPECT_EQ(RequestCount<CCLoginRequest>(), oldLogins + 1);
  EXPECT_EQ(RequestCount<CCGetFriendsRequest>(), oldLists + 1)
      << "the friends of the new account must be requested once";
  // Searching backwards finds the last login, and the range from `rbegin()` up to it holds just
  // the requests sent after it. For login, freeze check, login, friends, only the friends request
  // is in the range, and the test fails although an earlier freeze check exists.
  const auto requests = RequestCodes();
  const auto lastLogin = std::find(requests.rbegin(), requests.rend(), CodeOf<CCLoginRequest>);
  EXPECT_TRUE(std::count(requests.rbegin(), lastLogin, CodeOf<CCCheckAccountFreezeRequest>))
      << "the game has not asked whether the new account is frozen";
}

TEST_F(LoaderTest, EveryLoginReturnsToTheRunningMatch) {
  instantiate("scene/Start");
  ASSERT_TRUE(StepUntil(30, [this] { return IsInMenu() && NetMgr::Instance().IsLoginSuccessed(); }));
  GameMgr& game = GameMgr::Instance();
  const auto isInMatch = [&] { return game.IsInPlay(); };
  RunServerCommand("opponent ai");
  constexpr int kFirstRoom = 1;
  // `Match` takes no arguments, so the room has to be set beforehand.
  GameData::Instance().poolData.SetVsModeData(VsModeData::GetVsModeDataById(kFirstRoom));
  NetMgr::Instance().Match();
  ASSERT_TRUE(StepUntil(30, isInMatch));

  game.RestartGameWhenChangeAccount();
  EXPECT_TRUE(StepUntil(30, isInMatch)) << "the login after an account change doesn't return to the match";
  game.EnterScene_Menu();
  Data().loginState = LoginState::NONE;  // as after a lost connection, so `OnPlayMode` logs in first
  constexpr int kEightBall = 0;
  MenuPanelCtr::Instance().OnPlayMode(kEightBall);
  EXPECT_TRUE(StepUntil(30, isInMatch)) << "the login after a lost connection doesn't return to the match";
  // Counts over the whole test: the one request comes from `Match` above, and neither of the two
  // returns may add another.
  EXPECT_EQ(RequestCount<CCMatchRequest>(), 1) << "the player has paid for a second match";
}

TEST_F(LoaderTest, TwoFriendsWhoChallengeEachOtherCanPlay) {
  instantiate("scene/Start");
  ASSERT_TRUE(StepUntil(30, [this] { return IsInMenu() && FriendMgr::Instance().HasFriendList(); }));
  // The test server drops the second of two challenges. Another server may deliver both, as this test does.
  DropRequests(CodeOf<CCFriendMatchRequest>);
  constexpr int kFirstRoom = 1;
  const Friend opponent = FriendMgr::Instance().Friends().front();
  Challenges::Instance().SendChallenge(opponent, *VsModeData::GetVsModeDataById(kFirstRoom));
  // The test now plays the friend's part. The friend's own challenge arrives first, then the
  // friend's acceptance of ours, and only then does the player confirm, so the answer is sent when
  // the friend has already agreed.
  CCFriendMatchRequest challenge;
  challenge.set_friend_id(opponent->UserId);
  challenge.set_contest_type(kFirstRoom);
  NetMgr::Instance().messages.Simulate(challenge);
  CCFriendMatchResponse acceptance;
  acceptance.set_friend_id(opponent->UserId);
  acceptance.set_contest_type(kFirstRoom);
  NetMgr::Instance().messages.Simulate(acceptance);
  Challenges::Instance().Confirm();

  std::vector<int> answers;
  const auto hasAnswered = [&] {
    answers.clear();
    // `received` belongs to the server's side, so it is read in a call made there. Waiting for
    // that call keeps the captured references valid and makes `answers` complete before it is
    // tested.
    serverSocket.InvokeAndWait([&] {
      for (const auto& message : received)
        if (message.code == CodeOf<CCFriendMatchResponse>)
          answers.push_back(Decode<CCFriendMatchResponse>(message.body)->result());
    });
    return !answers.empty();
  };
  EXPECT_TRUE(StepUntil(10, hasAnswered));
  // Comparing the whole list also notices a refusal that was sent along with the right answer.
  EXPECT_EQ(answers, std::vector<int>{Var::FRIEND_MATCH_RESULT_OK})
      << "the friend, who already waits for the match, must not get a refusal";
}

TEST_F(LoaderTest, PackagesThatNeverArriveDoNotBlockTheStart) {
  // The server never answers a login. So the test itself announces a package, which then never arrives.
  RunServerCommand("silent");
  instantiate("scene/Start");
  stage.steps(5);
  CompressedAssetFileInfo package;
  package.Size = 1000;
  ResourcesCtr::Instance().onDownloadListReady.Invoke({package});
  // Nobody presses the offline button and the package never comes, so the game has to give up
  // waiting by itself.
  EXPECT_TRUE(StepUntil(25, [this] { return !Loader(); }));
}

TEST_F(LoaderTest, OfflinePlayIsOfferedWhenTheServerDoesNotAnswer) {
  RunServerCommand("silent");
  instantiate("scene/Start");
  stage.seconds(14);  // the offline button appears after 15 s
  EXPECT_FALSE(IsOfflineOffered());
  // 14 s + 2 s = 16 s, so the two checks enclose the moment at which the button appears.
  stage.seconds(2);
  ASSERT_TRUE(IsOfflineOffered());
  Loader()->OnOffline();
  stage.steps(5);
  // The answer to the login comes when the player has already chosen to play offline. The game
  // must accept it without starting its loading again.
  CCLoginResponse lateAnswer;
  lateAnswer.mutable_status()->set_status(Var::STATUS_OK);
  lateAnswer.set_old_user(true);
  lateAnswer.set_version_state(Var::VERSION_STATE_VALID);
  lateAnswer.mutable_player()->set_id("7");
  SendToGame(lateAnswer);
  EXPECT_TRUE(StepUntil(30, [this] { return IsInMenu(); }));
  // Each load of the game scene would bring its own `UIMgr2D`, so a second one reveals a second
  // load.
  EXPECT_EQ(scenes().all<UIMgr2D>().size(), 1u) << "the late login has loaded the game scene again";
  EXPECT_TRUE(StepUntil(10, [this] { return RequestCount<CCCheckAccountFreezeRequest>() == 1; }))
      << "the game has not asked whether the account is frozen";
  // The first freeze check is still unanswered, so every further login must repeat it: 2 requests
  // after the first round, 3 after the second.
  for (int moreLogins : {1, 2}) {
    GlobalEvent::onLoginSuccess.Invoke();
    EXPECT_TRUE(StepUntil(10, [&] { return RequestCount<CCCheckAccountFreezeRequest>() == 1 + moreLogins; }))
        << "the game must ask again until the server has answered";
  }
}

TEST_F(LoaderTest, OfflinePlayIsOfferedAtOnceWithoutAServer) {
  SetServerAddress("", 0);
  instantiate("scene/Start");
  // Two steps instead of 15 s: without an address there is nothing to wait for.
  stage.steps(2);
  EXPECT_TRUE(IsOfflineOffered());
}

TEST_F(LoaderTest, AnOfflineStartLoadsDownloadedCueImages) {
  constexpr int kCue = 10005;
  auto& resources = ResourcesCtr::Instance();
  // If the atlas were there already, the last check would prove nothing.
  ASSERT_FALSE(resources.CueAtlas(kCue));
  const std::string atlas = "PromotCueAtlas_10000_10010";  // contains the cues 10000 to 10010
  // Puts the file where an unpacked download lies, before the game starts. An atlas without pages
  // is enough, because only its presence is tested.
  writeFile(AtlasFileInfo({atlas}).DecompressPath(),
            Bundled(atlas + ".atlas", R"({"pages": [], "sprites": {}})"));
  SetServerAddress("", 0);
  instantiate("scene/Start");
  stage.steps(2);
  Loader()->OnOffline();
  // No step lies between, so the atlases must be loaded by the time `OnOffline` returns.
  EXPECT_TRUE(resources.CueAtlas(kCue));
}

TEST_F(LoaderTest, ShowsTheDownloadProgress) {
  SetServerAddress("", 0);  // the test itself reports the downloads
  instantiate("scene/Start");
  stage.steps(2);
  auto& resources = ResourcesCtr::Instance();
  const auto file = [](int64_t size) {
    CompressedAssetFileInfo file;
    file.Size = size;
    return file;
  };
  constexpr int64_t kMB = 1 << 20;
  // The total is the sum of the sizes, 3 MB + 1 MB = 4.0. The files carry nothing but a size, so
  // the progress can only come from adding sizes up.
  resources.onDownloadListReady.Invoke({file(3 * kMB), file(1 * kMB)});
  EXPECT_EQ(InfoText(), "Downloading: 0.0/4.0MB");
  resources.onFileDownloaded.Invoke(file(1 * kMB));
  EXPECT_EQ(InfoText(), "Downloading: 1.0/4.0MB");
  stage.seconds(2);  // no file arrives, so the text must stay
  EXPECT_EQ(InfoText(), "Downloading: 1.0/4.0MB");
  resources.onFileDownloaded.Invoke(file(3 * kMB));
  // With 1 MB + 3 MB all is there, and the text may take some steps to change.
  EXPECT_TRUE(StepUntil(2, [this] { return InfoText() == "Loading..."; }));
  EXPECT_TRUE(StepUntil(10, [this] { return IsInMenu(); }));
}

TEST_F(LoaderTest, PackagesWithoutASizeShowNoProgress) {
  SetServerAddress("", 0);  // the test itself reports the download
  instantiate("scene/Start");
  stage.steps(2);
  // The list is not empty, but its package has no size set, so a text like "0.0/0.0MB" must not
  // appear.
  ResourcesCtr::Instance().onDownloadListReady.Invoke({CompressedAssetFileInfo()});
  EXPECT_EQ(InfoText(), "Loading...");
}
}  // namespace
