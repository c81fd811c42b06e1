/*
 * Checks bonuses through logins and messages as well as by direct calls. The fixture loads the
 * game data and holds a folder; tests about stored data pass this folder to two servers in turn,
 * and the first is destroyed before the second starts. A login answer is handed to the next login,
 * so that the same player returns with a new client.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/offers/VipBonusData.h"
#include "server/core/TestClient.h"
#include "support/Folder.h"

namespace {

class BonusTest : public testing::Test {
 protected:
  BonusTest() {
    GameData::Restart();
    GameData::Load();
  }
  TestServer::Setup StoredSetup() const { return {.folder = folder.path / "server"}; }
  static CCGetRewardResponse Collect(TestClient& client, int type, int id = 0) {
    CCGetRewardReqest request;
    request.set_user_id(kIgnored);
    request.set_type(type);
    request.set_id(id);
    client.SendToServer(request);
    return client.Last<CCGetRewardResponse>();
  }
  Folder folder;
};

TEST_F(BonusTest, OneBonusCardCanBeCollectedEachDay) {
  CCLoginResponse login;
  const auto availableCard = [&](TestServer& server) {  // the index of the card that can be collected
    const auto client = std::make_shared<TestClient>(server);
    login = client->LogIn(login);
    const auto& states = login.player().other_data().daily_bouns_states();
    return int(std::find(states.begin(), states.end(), int(Var::DAILYBOUNS_UNREWARD)) - states.begin());
  };
  const auto collect = [&](TestServer& server, int card) {
    const auto client = std::make_shared<TestClient>(server);
    login = client->LogIn(login);
    const auto answer = Collect(*client, Var::REWARD_TYPE_DAILYBOUNS, card);
    // The coins are compared through `login`, so a player in the answer must replace the old copy.
    if (answer.has_player()) *login.mutable_player() = answer.player();
    return answer.result();
  };
  {
    TestServer server(StoredSetup());
    EXPECT_EQ(availableCard(server), 0);
    const auto coins = login.player().coin();
    EXPECT_EQ(collect(server, 1), Var::RESULT_ERR_INVALID);
    EXPECT_EQ(collect(server, 0), Var::RESULT_OK);
    EXPECT_EQ(login.player().coin(), coins + 300) << "the first card gives 300 coins";
    EXPECT_EQ(collect(server, 0), Var::RESULT_ERR_INVALID);
    server.JumpAhead(ServerClock::kDay);
    EXPECT_EQ(availableCard(server), 1);
  }
  TestServer server(StoredSetup());
  // Card 0 was collected on the first server, one day earlier, so this passes only if the second
  // server has read the stored state.
  EXPECT_EQ(collect(server, 1), Var::RESULT_OK);
  server.JumpAhead(ServerClock::kDay);
  EXPECT_EQ(availableCard(server), 2);
  // Card 2 was available but is left, so a day is missed.
  server.JumpAhead(ServerClock::kDay);
  EXPECT_EQ(availableCard(server), 0) << "after a missed day, the cards start again";
  // Each pass collects a card and moves to the next day, so after card 6 the clock is on the day
  // after the full row.
  for (int card = 0; card < 7; ++card) {
    EXPECT_EQ(collect(server, card), Var::RESULT_OK);
    server.JumpAhead(ServerClock::kDay);
  }
  EXPECT_EQ(availableCard(server), 0) << "after the seventh card, the cards start again";
}

TEST_F(BonusTest, TheVipFactorAppliesToCoinsButNotToBoxes) {
  TestServer server;
  const auto client = std::make_shared<TestClient>(server);
  client->LogIn();
  Account& account = *client->account;
  // `GiveVipPoints` counts the thresholds that are reached. Index 1 holds the second one, so
  // exactly that many points give level 2.
  constexpr int kLevel = 2, kPoints = VipBonusData::kPointsForCard[kLevel - 1];
  GiveVipPoints(account, kPoints);
  EXPECT_EQ(account.player.vip_data().lv(), kLevel);
  const float factor = VipBonusData::GetPlayerBonusRatio(Var::VIP_BONUS_ID_DAILY_BONUS, kLevel, kPoints);
  // The amount below depends on this factor: 101 * 1.5 = 151.5, which becomes 152. With another
  // factor the rest would mean nothing, hence `ASSERT`.
  ASSERT_FLOAT_EQ(factor, 1.5f);
  const CCItem coins = GiveBonus(account, Var::VIP_BONUS_ID_DAILY_BONUS, Var::ITEM_TYPE_COIN, 0, 101);
  EXPECT_EQ(coins.num(), 152) << "halves are rounded up";
  EXPECT_EQ(coins.pre_num(), 101);
  EXPECT_FLOAT_EQ(coins.vip_bet(), factor);
  const CCItem box = GiveBonus(account, Var::VIP_BONUS_ID_DAILY_BONUS, Var::ITEM_TYPE_BOX, 1, 1);
  EXPECT_EQ(box.num(), 1);
  EXPECT_EQ(box.vip_bet(), 0);
  // Points add up, so the difference brings the total to exactly 75000. Then 1000000 * 1.7625 =
  // 1762500.
  GiveVipPoints(account, 75000 - kPoints);  // the top card, with a factor of 1.7625
  constexpr int kCoinPacks = 0;             // id of the bonus
  EXPECT_EQ(GiveBonus(account, kCoinPacks, Var::ITEM_TYPE_COIN, 0, 1000000).num(), 1762500);
}

TEST_F(BonusTest, ABonusAtLoginIsGivenOnce) {
  TestServer server;
  const auto login = std::make_shared<TestClient>(server)->LogIn();
  // The fee of a cancelled match, the gift for an update, and a gift with a text.
  for (const char* command : {"gift match", "gift update", "gift server \"New lamps\" \"They shine.\""})
    server.Execute(command, login.player().id());
  const auto first = std::make_shared<TestClient>(server)->LogIn(login);
  const auto& notices = first.other();
  EXPECT_EQ(notices.pvp_back_bonus().result(), Var::RESULT_OK);
  EXPECT_EQ(notices.client_upgrade_bonus().num(), 3) << "an update gives 3 gems";
  EXPECT_EQ(notices.server_upgrade_bonus().title(), "New lamps");
  EXPECT_EQ(first.player().coin(),
            login.player().coin() + notices.pvp_back_bonus().num() + notices.server_upgrade_bonus().num());
  // This repeats the login with the old answer, not with `first`, so the server's own record must
  // show that the gifts were given.
  const auto second = std::make_shared<TestClient>(server)->LogIn(login);
  EXPECT_FALSE(second.other().has_pvp_back_bonus());
  EXPECT_EQ(second.player().coin(), first.player().coin());
}

TEST_F(BonusTest, AfterACancelledMatchTheLoginDoesNotReturnTheFeeAgain) {
  CCLoginResponse login;
  {
    TestServer server(StoredSetup());
    const auto client = std::make_shared<TestClient>(server);
    login = client->LogIn();
    server.Raise(MatchBegun{.account = *client->account, .fee = 500});
    server.Raise(MatchCancelled{*client->account, 500});
    client->SendToServer(CCGetFriendAddRequestsRequest());  // after any message, the server saves its data
  }
  TestServer server(StoredSetup());
  EXPECT_FALSE(std::make_shared<TestClient>(server)->LogIn(login).other().has_pvp_back_bonus())
      << "the fee was already returned when the match was cancelled";
}

}  // namespace
