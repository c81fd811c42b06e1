#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/play/AchievementData.h"
#include "engine/io/Files.h"
#include "server/core/TestClient.h"
#include "support/Folder.h"

namespace {

/// The player's record: achievements, profile, ranking, account and credit.
class PlayerTest : public testing::Test {
 protected:
  PlayerTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    server.emplace();
    client = std::make_shared<TestClient>(*server);
    login = client->LogIn();
  }
  const CCPlayer& Player() const { return client->account->player; }

  Folder folder;
  std::optional<TestServer> server;
  std::shared_ptr<TestClient> client;
  CCLoginResponse login;
};

TEST_F(PlayerTest, AnAchievementIsPaidOnce) {
  const auto upload = [&](int num, int state, int id = 0) {
    CCUploadTaskDataRequest request;
    request.set_user_id(kIgnored);
    request.set_type(Var::TASK_TYPE_ACH);
    request.mutable_item()->set_id(id);
    request.mutable_item()->set_num(num);
    request.mutable_item()->set_state(state);
    client->SendToServer(request);
  };
  const auto claim = [&](int state, int id = 0) {
    CCGetTaskRewardRequest request;
    request.set_user_id(kIgnored);
    request.set_type(Var::TASK_TYPE_ACH);
    request.mutable_item()->set_id(id);
    request.mutable_item()->set_num(1000);  // the server must ignore this number
    request.mutable_item()->set_state(state);
    client->SendToServer(request);
    return client->Last<CCGetTaskRewardResponse>().result();
  };
  const int64_t before = Player().coin();
  EXPECT_EQ(claim(3), Var::RESULT_ERR_OWNED) << "nothing has been done yet";
  upload(12, 1);
  EXPECT_EQ(claim(3), Var::RESULT_OK);
  EXPECT_EQ(Player().coin(), before + 500);
  upload(13, 1);  // sent before the answer arrived
  EXPECT_EQ(claim(3), Var::RESULT_ERR_OWNED);
  EXPECT_EQ(claim(6), Var::RESULT_ERR_OWNED) << "the second tier isn't reached yet";
  EXPECT_EQ(Player().coin(), before + 500);
  const auto last = client->Last<CCGetTaskRewardResponse>();
  EXPECT_EQ(last.player().task_data().ach_data().items(0).state(), 3) << "a refusal contains the real state";

  upload(3, 1, AchievementData::WIN_STREAK);
  upload(0, 1, AchievementData::WIN_STREAK);
  EXPECT_EQ(claim(3, AchievementData::WIN_STREAK), Var::RESULT_OK)
      << "the wins in a row were reached before the loss";
  EXPECT_EQ(claim(6, AchievementData::WIN_STREAK), Var::RESULT_ERR_OWNED);
}

TEST_F(PlayerTest, APlayerCanUseOnlyOwnedAvatarsAndChangeTheCountryOnce) {
  const auto choose = [&](int type, int value) {
    CCComUpdateRequest request;
    request.set_type(type);
    request.set_value(value);
    client->SendToServer(request);
    return client->Last<CCComUpdateResponse>().result();
  };
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_REGION, 73), 0);
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_REGION, 194), 1);
  EXPECT_EQ(Player().region(), 73);
  EXPECT_TRUE(Player().other_data().f_changeregion());
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_ICON_FRAME, 5), 1);

  CCUpdatePlayerRequest avatar;
  avatar.set_user_id(kIgnored);
  client->account->Give(Var::ITEM_TYPE_ICON, 2, 1);
  for (const int id : {2, 3}) {
    avatar.set_index(id);
    client->SendToServer(13, avatar);
    EXPECT_EQ(Player().icon_id(), 2) << "the player owns only this avatar";
  }
  CCChangeUserNameRequest name;
  name.set_user_id(kIgnored);
  for (const char* newName : {"Wilma", "", "  "}) {
    name.set_user_name(newName);
    client->SendToServer(name);
    EXPECT_EQ(Player().name(), "Wilma");
  }
}

TEST_F(PlayerTest, TheFirstThreePlayersOfAWeekGetAPrizeOnce) {
  const auto claim = [&](int type) {
    CCGetWeekRankRewardRequest request;
    request.set_user_id(kIgnored);
    request.set_type(type);
    client->SendToServer(request);
    return client->Last<CCGetWeekRankRewardResponse>();
  };
  server->Execute("winnings 9000000", Player().id());
  EXPECT_EQ(claim(Var::TYPE_LEAGUE_LV).result(), Var::RESULT_ERR_OWNED) << "the week isn't over";
  server->JumpAhead(7 * ServerClock::kDay);
  client->LogIn(login);
  server->Execute("winnings 5", Player().id());
  EXPECT_EQ(Player().other_data().last_weekly_winnings(), 9000000);

  CCRankRequset request;
  request.set_user_id(kIgnored);
  client->SendToServer(request);
  const auto ranks = client->Last<CCRankResponse>();
  const auto& league = ranks.last_week_rank().leaguelv_items();
  ASSERT_EQ(league.size(), 50);
  EXPECT_EQ(league[0].weekly_winnings(), 9000000);
  for (int i = 1; i < league.size(); ++i)
    EXPECT_LE(league[i].weekly_winnings(), league[i - 1].weekly_winnings());
  for (const auto& item : ranks.cur_week_rank().world_items()) {
    CCGetPlayerDataRequeset recordRequest;
    recordRequest.set_user_id(item.user_id());
    recordRequest.set_type(2);
    client->SendToServer(recordRequest);
    const auto record = client->Last<CCGetPlayerDataResponse>().player();
    EXPECT_EQ(record.name(), item.name());
    EXPECT_TRUE(record.has_statis_data() && record.has_asset_data() && record.has_setting_data())
        << item.name();
  }

  const int64_t coins = Player().coin();
  const auto prize = claim(Var::TYPE_LEAGUE_LV);
  EXPECT_EQ(prize.result(), Var::RESULT_OK);
  EXPECT_EQ(Player().coin(), coins + prize.item().num());
  EXPECT_EQ(claim(Var::TYPE_LEAGUE_LV).result(), Var::RESULT_ERR_OWNED);
  EXPECT_EQ(Player().other_data().prized_state(), Var::TYPE_LEAGUE_LV);
  server->JumpAhead(14 * ServerClock::kDay);
  EXPECT_EQ(server->Find(ranks.last_week_rank().leaguelv_items(0).user_id())
                ->player.other_data()
                .last_weekly_winnings(),
            -1)
      << "after a week without a match";
}

TEST_F(PlayerTest, ADeletedAccountCanBeRecoveredForAWeek) {
  const auto link = [&](TestClient& player, const char* token) {
    CCFacebookLinkRequest request;
    request.set_facebook_id("77");
    request.set_facebook_token(token);
    player.SendToServer(request);
    return player.Last<CCFacebookLinkResponse>();
  };
  EXPECT_EQ(link(*client, "").result(), Var::RESULT_ERR_FACEBOOK_AUTH_FAILED);
  EXPECT_TRUE(link(*client, "t").isreward());
  EXPECT_EQ(link(*client, "t").result(), Var::RESULT_OK_FACEBOOK_ALREADY_LINKED);

  const auto other = std::make_shared<TestClient>(*server);
  other->LogIn();
  EXPECT_FALSE(link(*other, "t").is_deleting());
  client->SendToServer(CCDeleteAccountRequest());
  const auto record = link(*other, "t");
  EXPECT_EQ(record.result(), Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN);
  EXPECT_EQ(record.player().id(), Player().id());
  EXPECT_EQ(record.player().token(), client->account->token);
  EXPECT_TRUE(record.is_deleting());
  EXPECT_GT(record.deleting_left_mills(), 6 * ServerClock::kDay);

  client->LogIn(login);  // comes back, and deletes the account again
  server->JumpAhead(8 * ServerClock::kDay);
  ASSERT_TRUE(server->Find(login.player().id()));
  client->LogIn(login);
  client->SendToServer(CCDeleteAccountRequest());
  server->JumpAhead(8 * ServerClock::kDay);
  EXPECT_FALSE(server->Find(login.player().id()));
  EXPECT_EQ(link(*other, "t").result(), Var::RESULT_OK);
}

TEST_F(PlayerTest, OnlyTheLikedPlayerIsNotified) {
  const auto other = std::make_shared<TestClient>(*server);
  const std::string id = other->LogIn().player().id();
  CCEvaluatePlayerRequest like;
  like.set_uid(Player().id());
  like.set_tgt_id(id);
  like.set_type(1);
  client->SendToServer(like);
  EXPECT_EQ(client->Count<CCEvaluatePlayerResponse>(), 0u);
  const auto message = other->Last<CCEvaluatePlayerResponse>();
  EXPECT_GT(message.credit(), 60);
  EXPECT_EQ(message.prs_reward().result(), 0);
  ASSERT_EQ(message.prs_reward().items_size(), 1);
  EXPECT_EQ(message.prs_reward().items(0).type(), Var::ITEM_TYPE_HAMPER_COIN);
}
}  // namespace
