#include <gtest/gtest.h>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "engine/play/Stage.h"
#include "net/NetMgr.h"
#include "player/achievements/AchievementMgr.h"
#include "proto/poolproto.h"

namespace {
constexpr int kStreak = AchievementData::WIN_STREAK, kOneShot = AchievementData::ONE_SHOT;
constexpr int kShots = 7;     // id of an achievement whose first tier needs 100 shots
constexpr int kMatches = 29;  // id of an achievement whose tiers need 5, 25 and 120 matches
constexpr int kUnknown = 1234;
/// Values of `state`. While a tier is counted, its reward isn't ready. Only the server uses kReward1Paid,
/// which means the same as kTier2.
constexpr int kTier1 = 0, kReward1Ready = 1, kReward1Paid = 2, kTier2 = 3, kReward2Ready = 4, kTier3 = 6;

class AchievementsTest : public testing::Test {
 protected:
  AchievementsTest() {
    GameData::Restart();
    GameData::Load();
    Node::create("awards").add<AchievementMgr>();
  }
  /// In the game's table, the id of an achievement is also its index.
  static DD_Ach Progress(int id) { return Achievement::At(id).progress; }
  /// Receives the server's record with a login.
  static void ReceiveProgress(int id, int state, int num) {
    CCPlayer player;
    auto& item = *player.mutable_task_data()->mutable_ach_data()->add_items();
    item.set_id(id);
    item.set_state(state);
    item.set_num(num);
    GameData::Instance().poolData.UpdateSelfData_Ach(player);
  }

  Stage stage;
};

TEST_F(AchievementsTest, EachAchievementIsCountedByItsRule) {
  const struct {
    int id;
    std::vector<int> reports;
    int num, state;  // after the reports
  } cases[] = {
      {kShots, {60, 39}, 99, kTier1},           // one shot is missing
      {kShots, {1}, 100, kReward1Ready},        // the tier is reached
      {kShots, {5000}, 5100, kReward1Ready},    // one tier at a time
      {kStreak, {1, 1, 0, 1}, 1, kTier1},       // a lost match ends the streak
      {kOneShot, {1, 3, 2}, 3, kReward1Ready},  // the best shot counts
  };
  for (const auto& [id, reports, num, state] : cases) {
    for (const int report : reports) PoolData::onAchievementProgress.Invoke(id, report);
    EXPECT_EQ(Progress(id).num, num) << id;
    EXPECT_EQ(Progress(id).state, state) << id;
  }
  PoolData::onAchievementProgress.Invoke(kUnknown, 1);
  EXPECT_FALSE(GameData::Instance().achData.achs.contains(AchData::Key(kUnknown)))
      << "an unknown id must do nothing";
  // After a reward, the next tier is complete at once if the number is high enough.
  Achievement::At(kShots).Reward();
  EXPECT_EQ(Progress(kShots).state, kReward2Ready);
  Achievement::At(kOneShot).Reward();
  EXPECT_EQ(Progress(kOneShot).state, kReward2Ready) << "the best shot must count in full for the next tier";
  EXPECT_EQ(Achievement::At(kShots).CurNum(), 5000);  // 5100, without the 100 shots of the first tier
  // The first tier needs two cues. They don't count again for the next tier.
  constexpr int kCues = AchievementData::OWN_CUES;
  PoolData::onAchievementProgress.Invoke(kCues, 3);
  Achievement::At(kCues).Reward();
  EXPECT_EQ(Achievement::At(kCues).CurNum(), 1);
  EXPECT_EQ(Progress(kCues).state, kTier2);
}

TEST_F(AchievementsTest, ALoginKeepsHigherProgress) {
  PoolData::onAchievementProgress.Invoke(kMatches, 7);
  PoolData::onAchievementProgress.Invoke(kStreak, 1);
  ReceiveProgress(kMatches, kTier1, /*num=*/3);
  EXPECT_EQ(Progress(kMatches).num, 7) << "offline matches must count";
  EXPECT_EQ(Progress(kMatches).state, kReward1Ready);
  ReceiveProgress(kMatches, kReward1Paid, /*num=*/5);
  EXPECT_FALSE(Achievement::At(kMatches).IsUnLocked())
      << "a reward that was collected must not be ready again";
  ReceiveProgress(kMatches, kTier2, /*num=*/5);
  EXPECT_EQ(Progress(kMatches).num, 7);
  EXPECT_EQ(Progress(kMatches).state, kTier2)
      << "the next tier must begin, even if the answer with the reward was lost";
  ReceiveProgress(kStreak, kTier1, /*num=*/0);
  EXPECT_EQ(Progress(kStreak).num, 0) << "the server knows every match of a streak, so its number counts";

  GlobalEvent::onAccountChanged.Invoke();
  EXPECT_EQ(Progress(kMatches).num, 0);
  EXPECT_EQ(Progress(kMatches).state, kTier1) << "another account must start without progress";
}

/// The connection is lost at the end of each match. So the server's record doesn't contain the match.
TEST_F(AchievementsTest, AWinStreakIncludesAMatchThatTheServerDoesNotKnow) {
  PoolData& match = GameData::Instance().poolData;
  ReceiveProgress(kStreak, kTier1, /*num=*/2);
  match.CountResult(/*isWin=*/true, /*isChampion=*/false);
  ReceiveProgress(kStreak, kTier1, /*num=*/2);
  EXPECT_EQ(Progress(kStreak).num, 3);
  EXPECT_EQ(Progress(kStreak).state, kReward1Ready);
  EXPECT_TRUE(GameData::Instance().achData.TakePendingUploads().contains(kStreak));
  match.CountResult(/*isWin=*/false, /*isChampion=*/false);
  ReceiveProgress(kStreak, kReward1Ready, /*num=*/3);
  EXPECT_EQ(Progress(kStreak).num, 0) << "the lost match must end the streak";
}

/// Without this report, the server refuses the reward for progress that only the game knows.
TEST_F(AchievementsTest, ACueFromALoginIsReportedToTheServer) {
  const Alive listener;
  std::vector<int> requests;
  NetMgr::Instance().onRequest.AddListener(listener, [&](int api) { requests.push_back(api); });
  auto& loginState = GameData::Instance().netData.loginState;
  loginState = LoginState::RUNNING;
  CCPlayer player;
  player.set_id("7");
  for (const int cue : {0, 3}) player.mutable_asset_data()->add_cues()->set_id(cue);
  GameData::Instance().poolData.UpdateSelfData_Create(player);
  EXPECT_EQ(Progress(AchievementData::OWN_CUES).num, 1);
  EXPECT_TRUE(requests.empty()) << "the report must wait for the end of the login";
  loginState = LoginState::SUCCESS;
  GlobalEvent::onLoginSuccess.Invoke();
  EXPECT_EQ(requests, (std::vector{CodeOf<CCUploadTaskDataRequest>}));
}

TEST_F(AchievementsTest, OnlyARewardedClaimStartsTheNextTier) {
  // `num`: the matches that the server knows. `requestedState`: the state after the reward, from the request.
  const auto answer = [&](int result, int num, NetScene scene = NetScene::Menu, int requestedState = kTier1) {
    CCGetTaskRewardResponse claim;
    claim.set_type(Var::TASK_TYPE_ACH);
    claim.set_result(result);
    claim.mutable_request_item()->set_id(kMatches);
    auto& known = *claim.mutable_player()->mutable_task_data()->mutable_ach_data()->add_items();
    claim.mutable_player()->set_id("7");
    known.set_id(kMatches);
    known.set_num(num);
    // After a refusal, the game takes over this state. After a payment, only `requestedState` counts.
    known.set_state(requestedState == kTier1 ? kTier1 : kReward2Ready);
    CCGetTaskRewardRequest request;
    request.set_user_id("7");
    request.mutable_item()->set_id(kMatches);
    request.mutable_item()->set_state(requestedState);
    NetMessage message;
    message.api = CodeOf<CCGetTaskRewardResponse>;
    message.content = claim.SerializeAsString();
    message.answeredRequest = std::make_shared<PendingRequest>(
        PendingRequest{.api = CodeOf<CCGetTaskRewardRequest>, .body = request.SerializeAsString()});
    NetMgr::Instance().messages.SetScene(scene);
    NetMgr::Instance().messages.Handle(message);
  };
  PoolData::onAchievementProgress.Invoke(kMatches, 7);
  answer(Var::RESULT_ERR_OWNED, /*num=*/3);
  EXPECT_EQ(Progress(kMatches).state, kTier1) << "the server knows of only three matches";
  EXPECT_EQ(Progress(kMatches).num, 3);
  PoolData::onAchievementProgress.Invoke(kMatches, 2);  // now 5, the target of the first tier
  EXPECT_EQ(Progress(kMatches).state, kReward1Ready);
  // A match has begun before the answer arrives.
  answer(Var::RESULT_OK, /*num=*/5, NetScene::Play, /*requestedState=*/kTier2);
  EXPECT_EQ(Progress(kMatches).state, kTier2);
  PoolData::onAchievementProgress.Invoke(kMatches, 1000);
  EXPECT_EQ(Progress(kMatches).state, kReward2Ready);
  answer(Var::RESULT_OK, /*num=*/5, NetScene::Menu, /*requestedState=*/kTier2);
  EXPECT_EQ(Progress(kMatches).state, kReward2Ready)
      << "the late answer for the first tier must not complete the second";
  answer(Var::RESULT_OK, /*num=*/1005, NetScene::Menu, /*requestedState=*/kTier3);
  EXPECT_GE(Progress(kMatches).state, kTier3);
}
}  // namespace
