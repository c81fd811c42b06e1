/*
 * Checks what players do with their own account and with each other: achievements, looks, weekly
 * ranks, linking and deleting, and judging. Requests go through a guest, and the tests then look
 * both at the answer and at the account on the server. Time is moved with Later, after which the
 * guest logs in again with the fixture's first login to go on as the same player. Refusals matter
 * as much as successes here, since many rewards may be had only once.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/play/AchievementData.h"
#include "engine/io/Files.h"
#include "server/house/Guest.h"
#include "support/Folder.h"

namespace {

/// What players may change about themselves, and what they get for it.
class PlayerTest : public testing::Test {
 protected:
  // The server is optional so that it can be built here, after the tables are loaded. It must
  // exist before the guest, which keeps a reference to it.
  PlayerTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    server.emplace();
    guest = std::make_shared<Guest>(*server);
    login = guest->LogIn();
  }
  // Looks the account up through the guest each time, so it shows the server's present state and
  // not a copy from the login.
  const CCPlayer& Player() const { return guest->account->player; }

  Folder folder;
  std::optional<TestServer> server;
  std::shared_ptr<Guest> guest;
  CCLoginResponse login;
};

TEST_F(PlayerTest, AnAchievementIsPaidOnce) {
  // Reports progress as the game does, with a state that the game claims and the server has to
  // judge for itself.
  const auto upload = [&](int num, int state, int id = 0) {
    CCUploadTaskDataRequest request;
    request.set_user_id("-");
    request.set_type(Var::TASK_TYPE_ACH);
    request.mutable_item()->set_id(id);
    request.mutable_item()->set_num(num);
    request.mutable_item()->set_state(state);
    guest->SendToServer(request);
  };
  // The state names the tier that is wanted: 3 for the first, 6 for the second.
  const auto claim = [&](int state, int id = 0) {
    CCGetTaskRewardRequest request;
    request.set_user_id("-");
    request.set_type(Var::TASK_TYPE_ACH);
    request.mutable_item()->set_id(id);
    request.mutable_item()->set_num(1000);  // the server must ignore this number
    request.mutable_item()->set_state(state);
    guest->SendToServer(request);
    return guest->Last<CCGetTaskRewardResponse>().result();
  };
  const int64_t before = Player().coin();
  EXPECT_EQ(claim(3), Var::RESULT_ERR_OWNED) << "nothing has been done yet";
  upload(12, 1);
  EXPECT_EQ(claim(3), Var::RESULT_OK);
  // The server's own 500 is paid, not the 1000 that the request carries.
  EXPECT_EQ(Player().coin(), before + 500);
  // This late upload still says state 1. If the server took that over, the first tier could be
  // claimed again.
  upload(13, 1);  // sent before the answer arrived
  EXPECT_EQ(claim(3), Var::RESULT_ERR_OWNED);
  EXPECT_EQ(claim(6), Var::RESULT_ERR_OWNED) << "the second tier wants 90 more";
  EXPECT_EQ(Player().coin(), before + 500);
  const auto last = guest->Last<CCGetTaskRewardResponse>();
  EXPECT_EQ(last.player().task_data().ach_data().items(0).state(), 3) << "a refusal tells the truth";

  upload(3, 1, AchievementData::WIN_STREAK);
  // The 0 of a broken streak must not wipe out the 3 reached before, or the claim below would
  // fail.
  upload(0, 1, AchievementData::WIN_STREAK);
  EXPECT_EQ(claim(3, AchievementData::WIN_STREAK), Var::RESULT_OK) << "they were won, whatever came next";
  // The three wins pay for the first tier only.
  EXPECT_EQ(claim(6, AchievementData::WIN_STREAK), Var::RESULT_ERR_OWNED);
}

TEST_F(PlayerTest, WearsOnlyWhatIsOwnedAndMovesToAnotherCountryOnce) {
  const auto choose = [&](int type, int value) {
    CCComUpdateRequest request;
    request.set_type(type);
    request.set_value(value);
    guest->SendToServer(request);
    return guest->Last<CCComUpdateResponse>().result();
  };
  // A result of 0 means done, 1 refused. The first move uses up the only change of region, so 73
  // stays.
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_REGION, 73), 0);
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_REGION, 194), 1);
  EXPECT_EQ(Player().region(), 73);
  EXPECT_TRUE(Player().other_data().f_changeregion());
  EXPECT_EQ(choose(Var::COM_REQUEST_TYPE_UPDATE_ICON_FRAME, 5), 1);

  CCUpdatePlayerRequest avatar;
  avatar.set_user_id("-");
  guest->account->Give(Var::ITEM_TYPE_ICON, 2, 1);
  // Icon 2 was given just above and is put on; 3 isn't owned, so the request leaves 2 in place.
  for (const int id : {2, 3}) {
    avatar.set_index(id);
    // Sent with its code, because this message type is used under several.
    guest->SendToServer(13, avatar);
    EXPECT_EQ(Player().icon_id(), 2) << "only the fox is owned";
  }
  CCChangeUserNameRequest name;
  name.set_user_id("-");
  // The empty and the blank name are ignored, so the name stays as the first wish has set it.
  for (const char* wish : {"Wilma", "", "  "}) {
    name.set_user_name(wish);
    guest->SendToServer(name);
    EXPECT_EQ(Player().name(), "Wilma");
  }
}

TEST_F(PlayerTest, TheFirstThreeOfAWeekAreRewardedOnce) {
  const auto claim = [&](int type) {
    CCGetWeekRankRewardRequest request;
    request.set_user_id("-");
    request.set_type(type);
    guest->SendToServer(request);
    return guest->Last<CCGetWeekRankRewardResponse>();
  };
  server->Execute("winnings 9000000", Player().id());
  EXPECT_EQ(claim(Var::TYPE_LEAGUE_LV).result(), Var::RESULT_ERR_OWNED) << "the week still runs";
  // Seven days cross the start of a week exactly once, whatever weekday the test runs on.
  server->Later(7 * ServerClock::kDay);
  guest->LogIn(login);
  // Winnings of the new week must leave last week's sum alone.
  server->Execute("winnings 5", Player().id());
  EXPECT_EQ(Player().other_data().last_weekly_winnings(), 9000000);

  CCRankRequset ask;
  ask.set_user_id("-");
  guest->SendToServer(ask);
  const auto ranks = guest->Last<CCRankResponse>();
  const auto& league = ranks.last_week_rank().leaguelv_items();
  // Fatal, because the first entry is read next.
  ASSERT_EQ(league.size(), 50);
  EXPECT_EQ(league[0].weekly_winnings(), 9000000);
  for (int i = 1; i < league.size(); ++i)
    EXPECT_LE(league[i].weekly_winnings(), league[i - 1].weekly_winnings());
  // Everyone in the world list must also have a profile to visit, under the same name and with all
  // its parts.
  for (const auto& item : ranks.cur_week_rank().world_items()) {
    CCGetPlayerDataRequeset who;
    who.set_user_id(item.user_id());
    who.set_type(2);
    guest->SendToServer(who);
    const auto found = guest->Last<CCGetPlayerDataResponse>().player();
    EXPECT_EQ(found.name(), item.name());
    EXPECT_TRUE(found.has_statis_data() && found.has_asset_data() && found.has_setting_data()) << item.name();
  }

  const int64_t coins = Player().coin();
  const auto prize = claim(Var::TYPE_LEAGUE_LV);
  EXPECT_EQ(prize.result(), Var::RESULT_OK);
  // The amount in the answer and the one booked have to agree.
  EXPECT_EQ(Player().coin(), coins + prize.item().num());
  EXPECT_EQ(claim(Var::TYPE_LEAGUE_LV).result(), Var::RESULT_ERR_OWNED);
  EXPECT_EQ(Player().other_data().prized_state(), Var::TYPE_LEAGUE_LV);
  // After one week the 5 from above would count as last week's winnings. The second week passes
  // without any, which is told apart as -1.
  server->Later(14 * ServerClock::kDay);
  EXPECT_EQ(server->Find(ranks.last_week_rank().leaguelv_items(0).user_id())
                ->player.other_data()
                .last_weekly_winnings(),
            -1)
      << "a week without a match";
}

TEST_F(PlayerTest, ALinkedAccountIsFoundAgainForAWeek) {
  // All links use the same id, so a second player meets the account that is already linked to it.
  const auto link = [&](Guest& who, const char* token) {
    CCFacebookLinkRequest request;
    request.set_facebook_id("77");
    request.set_facebook_token(token);
    who.SendToServer(request);
    return who.Last<CCFacebookLinkResponse>();
  };
  EXPECT_EQ(link(*guest, "").result(), Var::RESULT_ERR_FACEBOOK_AUTH_FAILED);
  EXPECT_TRUE(link(*guest, "t").isreward());
  EXPECT_EQ(link(*guest, "t").result(), Var::RESULT_OK_FACEBOOK_ALREADY_LINKED);

  const auto other = std::make_shared<Guest>(*server);
  other->LogIn();
  EXPECT_FALSE(link(*other, "t").is_deleting());
  guest->SendToServer(CCDeleteAccountRequest());
  const auto found = link(*other, "t");
  EXPECT_EQ(found.result(), Var::RESULT_OK_FACEBOOK_ALREADY_TAKEN);
  // The answer hands over the id and token of the linked account, with which the other game could
  // log in as that player.
  EXPECT_EQ(found.player().id(), Player().id());
  EXPECT_EQ(found.player().token(), guest->account->token);
  EXPECT_TRUE(found.is_deleting());
  // Just under a week is left, so the test asks for more than six days and allows for the time
  // that has passed since the request.
  EXPECT_GT(found.deleting_left_mills(), 6 * ServerClock::kDay);

  guest->LogIn(login);  // comes back, and deletes the account again
  // Eight days are longer than the wait. That the account is still there shows that the login has
  // called the deletion off.
  server->Later(8 * ServerClock::kDay);
  ASSERT_TRUE(server->Find(login.player().id()));
  guest->LogIn(login);
  guest->SendToServer(CCDeleteAccountRequest());
  // This time nobody logs in during the wait, so the account goes.
  server->Later(8 * ServerClock::kDay);
  EXPECT_FALSE(server->Find(login.player().id()));
  // With the account its link is gone too, and the id can be linked to another player.
  EXPECT_EQ(link(*other, "t").result(), Var::RESULT_OK);
}

TEST_F(PlayerTest, WhoIsJudgedHearsOfItAndNobodyElse) {
  const auto other = std::make_shared<Guest>(*server);
  // The id is all that is needed of this login; the guest stays connected and can be told.
  const std::string id = other->LogIn().player().id();
  CCEvaluatePlayerRequest like;
  like.set_uid(Player().id());
  like.set_tgt_id(id);
  like.set_type(1);
  guest->SendToServer(like);
  // Asking the map for a code that was never heard makes an empty list, so this holds without an
  // entry too.
  EXPECT_TRUE(guest->heard[381].empty());
  const auto told = other->Last<CCEvaluatePlayerResponse>();
  EXPECT_GT(told.credit(), 60);
  EXPECT_EQ(told.prs_reward().result(), 0);
  // Fatal, because the single item is read next.
  ASSERT_EQ(told.prs_reward().items_size(), 1);
  EXPECT_EQ(told.prs_reward().items(0).type(), Var::ITEM_TYPE_HAMPER_COIN);
}
}  // namespace
