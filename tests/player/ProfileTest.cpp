/*
 * Checks the player's screens and the data behind them: profile, country, achievements, ranking,
 * Facebook link, reports and credit. Server answers are built as protobuf messages and passed to
 * NetMgr's message handling; the tests then read the result from GameData, from an open dialog or
 * from a counter in a listener. Tests that open a dialog call LoadTypes first, then let `stage`
 * run frames so that delays and animations take place. GameData, NetMgr and the dialog managers
 * are singletons that the tests share, so the fixture restarts and reloads the game data before
 * each test.
 */
#include <gtest/gtest.h>

#include "core/CoreTypes.h"
#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/downloads/VersionMgr.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/CountryData.h"
#include "data/tables/play/League.h"
#include "dialogs/DialogTypes.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "engine/io/Files.h"
#include "net/NetMgr.h"
#include "player/PlayerTypes.h"
#include "player/account/FacebookAccount.h"
#include "player/achievements/AchGroupCtr.h"
#include "player/profile/AvatarIconItemDlgCtr.h"
#include "player/profile/ChangeNameDlgCtr.h"
#include "player/profile/CountryDlgs.h"
#include "player/profile/CreditModule.h"
#include "player/profile/CreditView.h"
#include "player/profile/ProfileBody.h"
#include "player/ranking/RankGroupCtr.h"
#include "proto/poolproto.h"
#include "ui/Screens.h"
#include "ui/UIMsgBox.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr int kRewardReady = 1;  // `state` of an achievement: the first reward can be collected

class ProfileTest : public Screens {
 protected:
  ProfileTest() {
    GameData::Restart();
    GameData::Load();
  }
  /// Receives the record of a player who has `coins` coins, and a cue whose id is the same number.
  static void ReceiveProfile(int type, const std::string& id, int coins) {
    // The answer is serialized and goes through the same Handle as a real message, so parsing and
    // the choice of the handler by `api` are tested too. Because `coins` is also the id of the
    // cue, a test can tell from either value whose record was stored.
    CCGetPlayerDataResponse answer;
    answer.mutable_status()->set_status(Var::STATUS_OK);
    answer.set_type(type);
    answer.mutable_player()->set_id(id);
    answer.mutable_player()->set_coin(coins);
    answer.mutable_player()->mutable_asset_data()->add_cues()->set_id(coins);
    NetMessage message;
    message.api = CodeOf<CCGetPlayerDataResponse>;
    message.content = answer.SerializeAsString();
    NetMgr::Instance().messages.Handle(message);
  }
  // Call this before opening a dialog. Each group of types is looked up by one of its members and
  // added if that is missing, so an earlier test in the same process doesn't cause a second
  // registration. The dialogs are loaded after the types.
  void LoadTypes() {
    if (!types().find("DoTweenAnimationPanel")) addCoreTypes(types());
    if (!types().find("DlgQueue")) addDialogTypes();
    if (!types().find("ConfirmCountryDlgCtr")) addPlayerTypes();
    LoadDialogs();
  }
};

// An answer counts if its player id is the one that the game now waits for. Here B's record with
// 20 coins is stored first, then A's with 10 arrives and must change neither the coins nor the
// cues. The opponent's record is kept elsewhere and has its own id: C's answer doesn't match D, so
// the opponent's coins stay 0.
TEST_F(ProfileTest, ALateAnswerDoesNotFillAnotherPlayersProfile) {
  constexpr int kOpponent = NetMgr::kOpponent, kOther = NetMgr::kOther;
  GameData& data = GameData::Instance();
  data.netData.otherPlayerData.id = "B";
  data.poolData.opponentData.id = "D";
  ReceiveProfile(kOther, "B", 20);
  ReceiveProfile(kOther, "A", 10);  // was requested first
  ReceiveProfile(kOpponent, "C", 30);
  EXPECT_EQ(data.netData.otherPlayerData.coin, 20);
  EXPECT_TRUE(data.netData.otherPlayerAssetData.IsOwnCue(20));
  EXPECT_FALSE(data.netData.otherPlayerAssetData.IsOwnCue(10));
  EXPECT_EQ(data.poolData.opponentData.coin, 0);
}

TEST_F(ProfileTest, ANameFromOutsideIsFilteredAndShortened) {
  // Replacement works by character, not by byte: "ë" takes two bytes in UTF-8 but gives one "#",
  // and three kana with three bytes each give "###". The 20 letters are cut to the first 14.
  const std::pair<const char*, const char*> names[] = {{"Ida 7", "Ida 7"},
                                                       {"Zoë", "Zo#"},
                                                       {"はるか", "###"},
                                                       {"ABCDEFGHIJKLMNOPQRST", "ABCDEFGHIJKLMN"},
                                                       {"", ""}};
  for (const auto& [name, expected] : names)
    EXPECT_EQ(ChangeNameDlgCtr::FilterUnavailableChar(name), expected);
}

TEST_F(ProfileTest, TheNameOfNoCueCoversItsMatches) {
  LoadTypes();
  ProfileBody& profile = *instantiate("menu/ProfileBody", &UIMgr2D::Instance().node())->get<ProfileBody>();
  const Node& name = *profile.cueLevel->node().parent();  // the row with the cue's name and level
  PlayerData player;
  AssetData assets;
  // Names differ in width, so the check runs for every cue in the table. The label with the level
  // stands in the row of the name, and a long name may push it towards the number of matches.
  for (const CueData& cue : CueData::Datas()) {
    player.cue_id = cue.m_Id;
    assets.AddCue(cue);
    DD_Cue& owned = *assets.Get_DDCue(cue.m_Id);
    // A count with five digits makes the text of the matches wide, which is the harder case for
    // the layout.
    owned.use_times = owned.win_times = 12345;
    profile.Show(player, assets);
    stage.steps(2);
    // The two labels have different parents, so their positions are converted to the space of the
    // name's row before they are compared.
    const auto xInName = [&](const Label& label) { return name.toLocal(label.node().worldPosition()).x; };
    // These rects are relative to their own labels. Below, the level's right edge must lie left of
    // the matches' left edge. The offset of the matches is divided by the row's scale to get the
    // row's units: at a scale of 0.5, an offset of -10 would count as -20.
    const Rect level = profile.cueLevel->localRect(), matches = profile.cueTimes->localRect();
    EXPECT_LT(xInName(*profile.cueLevel) + level.x + level.w,
              xInName(*profile.cueTimes) + matches.x / name.scale().x)
        << cue.m_name;
  }
}

TEST_F(ProfileTest, OtherIsTheLastCountry) {
  const auto countries = ChangeCountryDlgCtr::Sorted();
  // This must be an ASSERT: with an empty list, back() would be invalid and the unsigned `size() -
  // 2` below would wrap around to a huge number.
  ASSERT_GT(countries.size(), 200u);
  EXPECT_EQ(countries.back()->m_CountryENName, "Other");
  // Index of the last country before "Other". With 201 countries it is 199, so the loop ends with
  // the pair 198 and 199 and leaves out "Other", which needn't follow the alphabet.
  const size_t lastNamed = countries.size() - 2;
  for (size_t i = 0; i < lastNamed; ++i)
    EXPECT_LE(countries[i]->m_CountryENName, countries[i + 1]->m_CountryENName);
}

// The answer itself says what was changed. The request attached to it is about an icon frame,
// while the answer's type and value name a region, and the region must still be stored.
TEST_F(ProfileTest, AnAnswerWithTheWrongRequestStillSetsTheCountry) {
  LoadTypes();
  const CountryData &from = *CountryData::Datas().At(2), &to = *CountryData::Datas().At(5);
  DlgPanelCtr::Open<ConfirmCountryDlgCtr>(from, to, 0.4f);
  CCComUpdateRequest frameRequest;
  frameRequest.set_type(Var::COM_REQUEST_TYPE_UPDATE_ICON_FRAME);
  frameRequest.set_value(1);
  CCComUpdateResponse countryAnswer;
  countryAnswer.set_result(Var::RESULT_OK);
  countryAnswer.set_type(Var::COM_REQUEST_TYPE_UPDATE_REGION);
  countryAnswer.set_value(to.m_Id);
  NetMessage message;
  message.api = CodeOf<CCComUpdateResponse>;
  message.content = countryAnswer.SerializeAsString();
  message.answeredRequest = std::make_shared<PendingRequest>(
      PendingRequest{.api = CodeOf<CCComUpdateRequest>, .body = frameRequest.SerializeAsString()});
  NetMgr::Instance().messages.Handle(message);
  EXPECT_EQ(GameData::Instance().playerData.region, to.m_Id);
}

TEST_F(ProfileTest, OpenListsShowANewlyDownloadedTable) {
  LoadTypes();
  const Ref<AvatarIconItemDlgCtr> pictures = DlgPanelCtr::Open<AvatarIconItemDlgCtr>(0.5f);
  const Ref<AchGroupCtr> awards = DlgPanelCtr::Open<AchGroupCtr>(0.5f);
  AchievementMgr::onClaimed.Invoke(0, /*paid=*/true);  // starts the animation of a star
  // The claim for row 0 goes out first, so those for rows 5 and 6 are the waiting ones. After the
  // tables shrink to one row, their indexes lie beyond the end.
  for (const int row : {0, 5, 6}) {
    Achievement::At(row).progress.state = kRewardReady;
    awards->list->onButton(row, "claim");  // one claim is sent, the others wait
  }
  for (const char* table : {"AvatarIcon", "Achievement"}) {
    // A downloaded table with a single row, whose id is 0.
    writeFile(dataFolder() + "/Resources/Config/" + table + ".txt", "new[sp]\n1[sp]\nm_Id,[sp]\n0,[sp]\n");
    GameData::Instance().ReloadData(table);
  }
  // Neither dialog was reopened, so the lists must have reacted to the reload itself.
  EXPECT_EQ(pictures->list->Count(), 1);
  EXPECT_EQ(awards->list->Count(), 1);
  AchievementMgr::onClaimed.Invoke(0, /*paid=*/true);  // must drop the waiting claims, whose rows are gone
}

// The order of events matters: the claim is sent, the dialog opens because no answer comes, the
// reward is confirmed, the table loses row 5, and then the dialog closes. At that point the star's
// turn comes, but its achievement no longer exists. It must give up its place in the queue, or
// later entries would wait behind it.
TEST_F(ProfileTest, AWaitingStarAnimationIsDroppedWithItsAchievement) {
  LoadTypes();
  const Ref<AchGroupCtr> awards = DlgPanelCtr::Open<AchGroupCtr>(0.5f);
  constexpr int kRow = 5;
  Achievement::At(kRow).progress.state = kRewardReady;
  awards->list->onButton(kRow, "claim");
  stage.seconds(1);  // the answer is late, so a dialog waits for it
  const Ref<OperationResponseDlgCtr> dialog = DlgPanelCtr::Instance()->getIfLoaded<OperationResponseDlgCtr>();
  ASSERT_TRUE(dialog && dialog->M_IsVisible());
  // The star's animation waits until the dialog has closed.
  AchievementMgr::onClaimed.Invoke(kRow, /*paid=*/true);
  stage.steps();
  // The new table contains only the first row.
  AchievementData::Datas().Replace({AchievementData::Datas().begin(), AchievementData::Datas().begin() + 1});
  dialog->ForceHide();
  stage.seconds(1);
  EXPECT_FALSE(DlgQueue::IsBusy()) << "the star is still waiting";
}

TEST_F(ProfileTest, ANewWeekIsRequestedAtOnceAndAgainAfterAPause) {
  LoadTypes();
  TimeUtil::UpdateTimeGapMills(1'800'000'000'000);  // any server time: without it, no countdown runs
  CCRankResponse answer;
  answer.set_left_time(2000);  // ms until the week ends
  // `requests` counts what the game has sent, `answers` what the test has answered. The difference
  // is the number of requests that are still open.
  int requests = 0, answers = 0;
  const Alive listener;
  NetMgr::Instance().onRequest.AddListener(listener,
                                           [&](int api) { requests += api == CodeOf<CCRankRequset>; });
  DlgPanelCtr::Open<RankGroupCtr>(0.5f);
  // Answers each request. Only the first answer contains time that is left.
  const auto playSeconds = [&](int seconds) {
    // One step is a sixtieth of a second. Open requests are answered before the step runs. After
    // the first answer, left_time is cleared, so later answers report 0 ms.
    for (int step = 0; step < seconds * 60; ++step, stage.steps())
      for (; answers < requests; ++answers, answer.clear_left_time())
        NetMgr::Instance().messages.Simulate(answer);
  };
  // Opening the dialog sends the first request, and its answer leaves 2 s. The second request
  // follows when they are over, at about 2 s, and its answer has no time left. The pause of 10 s
  // then lasts until about 12 s: at 11 s there are still two requests, at 14 s there are three.
  playSeconds(3);
  EXPECT_EQ(requests, 2);
  playSeconds(8);
  EXPECT_EQ(requests, 2) << "the second answer still contained the old week, so the game must wait 10 s";
  EXPECT_EQ(DlgPanelCtr::Instance()->get<RankGroupCtr>()->own->timeLeft->RemainingMs(), 0);
  playSeconds(3);
  EXPECT_EQ(requests, 3) << "the game must ask for the new week again";
}

TEST_F(ProfileTest, ACancelledFacebookLoginDiscardsThePreviousLogin) {
  LoadTypes();
  Node::create("account").add<FacebookAccount>();
  // A complete login comes first, so that the cancelled one has something to discard. If the old
  // id and token were kept, the next login to the game would link an account that the player has
  // just declined to use.
  Platform::Callback("Callback_FacebookLink", R"({"id": "77", "name": "Ida", "token": "t"})");
  Platform::Callback("Callback_FacebookLoginCancel");
  stage.steps();
  EXPECT_FALSE(NetMgr::Instance().CheckFacebookLoginedAfterLogin()) << "no link may be requested";
}

TEST_F(ProfileTest, LinkingAnAccountMayChangeItsToken) {
  LoadTypes();
  GameData& data = GameData::Instance();
  data.playerData.id = "20002";
  data.playerData.token = "old";
  Node::create("account").add<FacebookAccount>();
  CCFacebookLinkResponse linked;
  linked.set_result(Var::RESULT_OK);
  linked.mutable_player()->set_id("20002");
  // This answer carries no token, so the stored one must stay. The second answer has one, which
  // must replace it.
  NetMgr::Instance().messages.Simulate(linked);
  EXPECT_EQ(data.GetToken(), "old");
  linked.mutable_player()->set_token("new");
  NetMgr::Instance().messages.Simulate(linked);
  EXPECT_EQ(data.GetToken(), "new");
}

TEST_F(ProfileTest, LinkingIsCompletedEvenIfItsDialogIsClosed) {
  LoadTypes();
  Node::create("account").add<FacebookAccount>();
  const Alive listener;
  int connected = 0, logins = 0;
  GlobalEvent::onFacebookConnected.AddListener(listener, [&] { ++connected; });
  GlobalEvent::onLoginSuccess.AddListener(listener, [&] { ++logins; });
  CCFacebookLinkResponse linked;
  linked.set_result(Var::RESULT_OK);
  // The first round runs while logged in, the second after a failed login. Both must report the
  // connection, so `connected` ends at 2, but `logins` at 1.
  for (const LoginState loginState : {LoginState::SUCCESS, LoginState::FAILED}) {
    GameData::Instance().netData.loginState = loginState;
    const int before = connected;
    // HideAllViews closes the dialog at the end of a round, so each round opens it again.
    DlgPanelCtr::Open<OperationResponseDlgCtr>(0.5f, int(Var::OPERATION_FACEBOOK_LINK));
    NetMgr::Instance().messages.Simulate(linked);
    stage.seconds(1);
    EXPECT_EQ(connected, before) << "the dialog is still open";
    UIMgr2D::Instance().HideAllViews();  // the game does this when it leaves the menu
    stage.steps(2);
    EXPECT_EQ(connected, before + 1);
  }
  // Linking ends with `onLoginSuccess`, but only if the game is logged in.
  EXPECT_EQ(logins, 1) << "without a connection, the next login does the rest";
}

TEST_F(ProfileTest, NoDialogWaitsForAnAnswerAfterItsScreenWasClosed) {
  constexpr int kMatches = 29;  // id of an achievement that counts matches
  LoadTypes();
  Node::create("awards").add<AchievementMgr>();
  PoolData::onAchievementProgress.Invoke(kMatches, 1000);  // makes a reward ready
  // Each of these opens a dialog and presses a button that sends a request. No answer ever
  // arrives, and the views are hidden before another frame runs.
  const std::function<void()> openDialogs[] = {
      [] {
        const auto& countries = CountryData::Datas();
        DlgPanelCtr::Open<ConfirmCountryDlgCtr>(*countries.At(2), *countries.At(5), 0.4f)->ok->onClick();
      },
      [] {
        DlgPanelCtr::Open<AchGroupCtr>(0.5f)->list->onButton(AchievementMgr::GetFirstRewardAchId(), "claim");
      }};
  for (const auto& openDialog : openDialogs) {
    openDialog();
    UIMgr2D::Instance().HideAllViews();  // the game does this when it leaves the menu
    stage.seconds(9);                    // a dialog that still waits would open after 0.5 or 8 seconds
    EXPECT_FALSE(DlgPanelCtr::Instance()->isVisible<OperationResponseDlgCtr>());
  }
}

/// The text needs 10 characters.
TEST_F(ProfileTest, AReportThatIsTooShortCanBeExtendedAndSent) {
  LoadTypes();
  const Ref<ReportDlgCtr> report = DlgPanelCtr::Open<ReportDlgCtr>(0.5f, "ida", "Ida");
  stage.seconds(1);
  stage.tap("ReportDlg/Content/other");
  report->detailInput->typed("She swore.");
  report->detailInput->erase();  // leaves 9 characters
  stage.tap("submit");
  stage.seconds(0.4f);
  EXPECT_TRUE(report->IsOpen());
  // The refused report shows a message box on top of the report, which stays open with its text.
  // The box is closed before typing goes on; " Twice." then brings the 9 characters to 16, enough
  // to send.
  DlgPanelCtr::Instance()->get<UIMsgBox>()->Close(/*button=*/0);
  stage.seconds(0.4f);
  report->detailInput->typed(" Twice.");
  stage.tap("submit");
  EXPECT_FALSE(report->IsOpen());
}

TEST_F(ProfileTest, CreditsHaveRatingsAndPlayerLevelsHaveLeagues) {
  // The values lie on both sides of each limit: "Bad" ends at 20, "Normal" at 70 and "Good" at
  // 150. A swap of < and <= would fail here.
  const std::pair<int, std::string> credits[] = {{20, "Bad"},  {21, "Normal"}, {70, "Normal"},
                                                 {71, "Good"}, {150, "Good"},  {151, "Excellent"}};
  for (const auto& [credit, word] : credits) EXPECT_EQ(CreditModule::LevelOf(credit), word) << credit;
  // League 0 ends at level 15, league 2 at 50 and league 5 at 150. League 6 is the last of these
  // and has no upper limit up to the tested 500.
  const std::pair<int, int> levels[] = {{1, 0},  {15, 0},  {16, 1},  {50, 2},
                                        {51, 3}, {150, 5}, {151, 6}, {500, 6}};
  for (const auto& [level, league] : levels) EXPECT_EQ(League::OfLevel(level), league) << level;
}

TEST_F(ProfileTest, MessagesWithoutTheCreditDoNotChangeIt) {
  LoadTypes();
  auto* module = ModuleManager::Instance().CreateModule("CreditModule");
  NetMgr& net = NetMgr::Instance();
  net.SetNetMsgCallback_MenuScene();
  CCGetCreditResponse credit;
  // 100 lies in the range of "Good", from 71 to 150. A credit that is missing from a protobuf
  // message reads as 0, so a handler that took it over unchecked would lose this rating.
  credit.set_credit(100);
  net.messages.Simulate(credit);
  CCWinResponse result;
  result.mutable_status()->set_status(Var::STATUS_OK);
  net.messages.Simulate(result);
  EXPECT_STREQ(CreditModule::GetCreditLevel(), "Good") << "after a match";
  net.messages.Simulate(CCEvaluatePlayerResponse());
  EXPECT_STREQ(CreditModule::GetCreditLevel(), "Good") << "after a like or a report";
  // The module belongs to a singleton and would otherwise outlive this test.
  ModuleManager::Instance().ReleaseModule(module);
}

TEST_F(ProfileTest, VersionsAreComparedByTheirNumbers) {
  // Compared as text, "1.10.0" would come before "1.3.1", since '1' is less than '3'. As numbers,
  // 10 is greater than 3. The version is static, so the old value is kept here and restored at the
  // end; a failed EXPECT doesn't leave the test, so that line is still reached.
  const std::string previousVersion = std::exchange(VersionMgr::SERVER_VERSION, "1.10.0");
  EXPECT_TRUE(VersionMgr::IsServerAtLeast("1.3.1"));
  VersionMgr::SERVER_VERSION = "1.3.0";
  EXPECT_FALSE(VersionMgr::IsServerAtLeast("1.3.1"));
  VersionMgr::SERVER_VERSION = previousVersion;
}
}  // namespace
