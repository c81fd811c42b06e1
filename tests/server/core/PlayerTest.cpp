/*
 * Tests what the server stores about a player and how it answers requests that repeat, arrive late
 * or ask for too much. The fixture loads the game data, starts a server and logs in one client;
 * some tests add a second client to the same server. Most checks send a request, read the last
 * answer of that type, and compare it with the account on the server. Jumps of the server's clock
 * replace waiting for the end of a week or of a deletion period, so the order of jumps and logins
 * matters.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/play/AchievementData.h"
#include "net/ApiCode.h"
#include "server/core/TestClient.h"

namespace {

/// The player's record: achievements, profile, ranking, account and credit.
class PlayerTest : public testing::Test {
 protected:
  PlayerTest() {
    GameData::Restart();
    GameData::Load();
    server.emplace();
    client = std::make_shared<TestClient>(*server);
    login = client->LogIn();
  }
  const CCPlayer& Player() const { return client->account->player; }

  // Optional, so that the constructor can create the server after the game data is loaded, not
  // before its body runs.
  std::optional<TestServer> server;
  std::shared_ptr<TestClient> client;
  // A copy of the first login's answer. Tests pass it to `LogIn` to return to the same account,
  // and its player ID stays readable after the account is deleted.
  CCLoginResponse login;
};

TEST_F(PlayerTest, AnAchievementIsPaidOnce) {
  constexpr int kPlayMatches = 0;  // an achievement; its first tier needs 10 matches
  // Values of `state`: 3 for each tier whose reward was collected.
  constexpr int kNoTier = 0, kFirstTier = 3, kSecondTier = 6;
  constexpr int kCollectable = 1;  // added to `state` while a reward can be collected
  // Each upload has the state 0 + 1 = 1, as if no reward had been collected. So the server has to
  // remember by itself which tiers it has paid.
  const auto upload = [&](int num, int id) {
    CCUploadTaskDataRequest request;
    request.set_user_id(kIgnored);
    request.set_type(Var::TASK_TYPE_ACH);
    request.mutable_item()->set_id(id);
    request.mutable_item()->set_num(num);
    request.mutable_item()->set_state(kNoTier + kCollectable);
    client->SendToServer(request);
  };
  const auto claim = [&](int tier, int id) {
    CCGetTaskRewardRequest request;
    request.set_user_id(kIgnored);
    request.set_type(Var::TASK_TYPE_ACH);
    request.mutable_item()->set_id(id);
    request.mutable_item()->set_num(1000);  // the server must ignore this number
    request.mutable_item()->set_state(tier);
    client->SendToServer(request);
    return client->Last<CCGetTaskRewardResponse>().result();
  };
  const int64_t before = Player().coin();
  EXPECT_EQ(claim(kFirstTier, kPlayMatches), Var::RESULT_ERR_OWNED) << "nothing has been done yet";
  upload(12, kPlayMatches);
  EXPECT_EQ(claim(kFirstTier, kPlayMatches), Var::RESULT_OK);
  EXPECT_EQ(Player().coin(), before + 500) << "the reward of the first tier";
  upload(13, kPlayMatches);  // a late upload: its `state` doesn't contain the collected reward yet
  // If the server adopted the uploaded state 1, it would forget the collected tier and pay the 500
  // coins again.
  EXPECT_EQ(claim(kFirstTier, kPlayMatches), Var::RESULT_ERR_OWNED);
  EXPECT_EQ(claim(kSecondTier, kPlayMatches), Var::RESULT_ERR_OWNED) << "the second tier isn't reached yet";
  EXPECT_EQ(Player().coin(), before + 500);
  // This is the answer to the claim of the second tier. Its state is 3, not 3 + 1 = 4, because 13
  // matches don't make the next reward collectable.
  const auto last = client->Last<CCGetTaskRewardResponse>();
  EXPECT_EQ(last.player().task_data().ach_data().items(0).state(), kFirstTier)
      << "a refusal contains the real state";

  upload(3, AchievementData::WIN_STREAK);
  // The 0 stands for a lost match. It must not replace the 3 wins stored before it, or the claim
  // below would fail.
  upload(0, AchievementData::WIN_STREAK);
  EXPECT_EQ(claim(kFirstTier, AchievementData::WIN_STREAK), Var::RESULT_OK)
      << "the wins in a row were reached before the loss";
  EXPECT_EQ(claim(kSecondTier, AchievementData::WIN_STREAK), Var::RESULT_ERR_OWNED);
}

TEST_F(PlayerTest, APlayerCanUseOnlyOwnedAvatarsAndChangeTheCountryOnce) {
  constexpr int kChanged = 0, kRefused = 1;
  constexpr int kCountry = 73, kOtherCountry = 194, kMissingFrame = 5;
  const auto choose = [&](int type, int value) {
    CCComUpdateRequest request;
    request.set_type(type);
    request.set_value(value);
    client->SendToServer(request);
    return client->Last<CCComUpdateResponse>().result();
  };
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_REGION, kCountry), kChanged);
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_REGION, kOtherCountry), kRefused);
  EXPECT_EQ(Player().region(), kCountry);
  EXPECT_TRUE(Player().other_data().f_changeregion());
  // Unlike the second change of the country, this is refused because the player doesn't own the
  // frame.
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_ICON_FRAME, kMissingFrame), kRefused);

  CCUpdatePlayerRequest avatar;
  avatar.set_user_id(kIgnored);
  constexpr int kOwnedAvatar = 2, kOtherAvatar = 3;
  client->account->Give(Var::ITEM_TYPE_ICON, kOwnedAvatar, 1);
  // The owned avatar must come first: it sets the icon to 2, and the request for 3 must then leave
  // it unchanged.
  for (const int id : {kOwnedAvatar, kOtherAvatar}) {
    avatar.set_index(id);
    client->SendToServer(ApiCode::API_CHANGE_ICON_REQUEST, avatar);
    EXPECT_EQ(Player().icon_id(), kOwnedAvatar) << "the player owns only this avatar";
  }
  CCChangeUserNameRequest name;
  name.set_user_id(kIgnored);
  // Only the first name is valid. The empty one and the one of spaces must leave "Wilma" in place.
  for (const char* newName : {"Wilma", "", "  "}) {
    name.set_user_name(newName);
    client->SendToServer(name);
    EXPECT_EQ(Player().name(), "Wilma");
  }
}

TEST_F(PlayerTest, TheFirstThreePlayersOfAWeekGetAPrizeOnce) {
  // Returns the whole answer, because the test needs the amount of the prize as well as the
  // result.
  const auto claim = [&](int type) {
    CCGetWeekRankRewardRequest request;
    request.set_user_id(kIgnored);
    request.set_type(type);
    client->SendToServer(request);
    return client->Last<CCGetWeekRankRewardResponse>();
  };
  constexpr int kWinnings = 9000000;  // more than any other player's
  server->Execute(fmt::format("winnings {}", kWinnings), Player().id());
  EXPECT_EQ(claim(Var::TYPE_LEAGUE_LV).result(), Var::RESULT_ERR_OWNED) << "the week isn't over";
  server->JumpAhead(7 * ServerClock::kDay);
  client->LogIn(login);
  // These 5 belong to the new week. The check below fails if they are added to last week's total
  // or replace it.
  server->Execute("winnings 5", Player().id());  // in the new week
  EXPECT_EQ(Player().other_data().last_weekly_winnings(), kWinnings);

  CCRankRequset request;
  request.set_user_id(kIgnored);
  client->SendToServer(request);
  const auto ranks = client->Last<CCRankResponse>();
  const auto& league = ranks.last_week_rank().leaguelv_items();
  // Stops the test if the size is wrong, because the next lines access the items by index.
  ASSERT_EQ(league.size(), 50);
  EXPECT_EQ(league[0].weekly_winnings(), kWinnings);
  for (int i = 1; i < league.size(); ++i)
    EXPECT_LE(league[i].weekly_winnings(), league[i - 1].weekly_winnings());
  // Each player in the current world ranking must have a complete record under the same name, so
  // that the game can open the profile from the list.
  for (const auto& item : ranks.cur_week_rank().world_items()) {
    CCGetPlayerDataRequeset recordRequest;
    recordRequest.set_user_id(item.user_id());
    recordRequest.set_type(2);  // another player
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
  // Two weeks, not one: after 7 days, the last week would be the one with the winnings of 5. After
  // 14 days, a whole week without a match lies in between, which is stored as -1 instead of 0.
  server->JumpAhead(14 * ServerClock::kDay);
  EXPECT_EQ(Player().other_data().last_weekly_winnings(), -1) << "the player had no match in the last week";
}

TEST_F(PlayerTest, ADeletedAccountCanBeRecoveredForAWeek) {
  // Both clients use the same Facebook ID, so they compete for one link. The token is the only
  // input that differs.
  const auto link = [&](TestClient& player, const char* token) {
    CCFacebookLinkRequest request;
    request.set_facebook_id("77");
    request.set_facebook_token(token);
    player.SendToServer(request);
    return player.Last<CCFacebookLinkResponse>();
  };
  EXPECT_EQ(link(*client, "").result(), Var::RESULT_ERR_FACEBOOK_AUTH_FAILED);
  // The first link of the account brings a reward. The repeated request below only reports that
  // the link exists.
  EXPECT_TRUE(link(*client, "t").isreward());
  EXPECT_EQ(link(*client, "t").result(), Var::RESULT_OK_FACEBOOK_ALREADY_LINKED);

  const auto other = std::make_shared<TestClient>(*server);
  other->LogIn();
  EXPECT_FALSE(link(*other, "t").is_deleting());
  client->SendToServer(CCDeleteAccountRequest());
  // The ID still belongs to the first account although its deletion has begun. The answer contains
  // that account's record and token, with which the game can log in to it, and `other` stays
  // unlinked.
  const auto record = link(*other, "t");
  EXPECT_EQ(record.result(), Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN);
  EXPECT_EQ(record.player().id(), Player().id());
  EXPECT_EQ(record.player().token(), client->account->token);
  EXPECT_TRUE(record.is_deleting());
  // A little of the week may have passed already, so the test only requires more than 6 days, in
  // milliseconds.
  EXPECT_GT(record.deleting_left_mills(), 6 * ServerClock::kDay);

  client->LogIn(login);  // this stops the deletion
  // 8 days are longer than the deletion period. The account would be gone if the login hadn't
  // stopped the deletion.
  server->JumpAhead(8 * ServerClock::kDay);
  ASSERT_TRUE(server->Find(login.player().id()));
  client->LogIn(login);
  client->SendToServer(CCDeleteAccountRequest());
  // The same jump as before, but without a login after the request, so this time the account is
  // deleted.
  server->JumpAhead(8 * ServerClock::kDay);
  EXPECT_FALSE(server->Find(login.player().id()));
  // The deletion has also released the Facebook ID, so the second account can now take it.
  EXPECT_EQ(link(*other, "t").result(), Var::RESULT_OK);
}

TEST_F(PlayerTest, OnlyTheLikedPlayerIsNotified) {
  const auto other = std::make_shared<TestClient>(*server);
  const std::string id = other->LogIn().player().id();
  CCEvaluatePlayerRequest like;
  like.set_uid(Player().id());
  like.set_tgt_id(id);
  constexpr int kLike = 1, kInitialCredit = 60;
  like.set_type(kLike);
  client->SendToServer(like);
  // The player who sends the like gets no answer. The message goes to the other client, which
  // hasn't requested anything.
  EXPECT_EQ(client->Count<CCEvaluatePlayerResponse>(), 0u);
  const auto message = other->Last<CCEvaluatePlayerResponse>();
  EXPECT_GT(message.credit(), kInitialCredit);
  EXPECT_EQ(message.prs_reward().result(), Var::RESULT_OK);
  // Stops the test if there is no item, because the next line reads the first one.
  ASSERT_EQ(message.prs_reward().items_size(), 1);
  EXPECT_EQ(message.prs_reward().items(0).type(), Var::ITEM_TYPE_HAMPER_COIN);
}
}  // namespace
