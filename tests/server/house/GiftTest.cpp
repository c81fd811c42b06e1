/*
 * Follows gifts from the client's side: daily cards, VIP points, login bonuses and the fee of a
 * broken match. Guests log in with an earlier answer to come back as the same player, so a test
 * can compare what one login and the next tell. Where a house has to close and open again, two
 * servers are built one after the other on the folder that Kept names.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/offers/VipBonusData.h"
#include "engine/io/Files.h"
#include "server/house/Guest.h"
#include "support/Folder.h"

namespace {

class GiftTest : public testing::Test {
 protected:
  GiftTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
  }
  TestServer::Setup Kept() const { return {.folder = folder.path / "house"}; }
  static CCGetRewardResponse Collect(Guest& guest, int type, int id = 0) {
    CCGetRewardReqest request;
    request.set_user_id("-");
    request.set_type(type);
    request.set_id(id);
    guest.SendToServer(request);
    return guest.Last<CCGetRewardResponse>();
  }
  Folder folder;
};

TEST_F(GiftTest, TheWeeksCardsComeOneADayAlsoWhenTheHouseWasClosed) {
  CCLoginResponse me;
  // Logs in anew at each call and refreshes `me`. With seven states of which none is open, the
  // index is 7, and 7 % 7 gives 0.
  const auto stand = [&](TestServer& server) {  // the card that can be taken
    const auto guest = std::make_shared<Guest>(server);
    me = guest->LogIn(me);
    const auto& states = me.player().other_data().daily_bouns_states();
    return int(std::find(states.begin(), states.end(), int(Var::DAILYBOUNS_UNREWARD)) - states.begin()) % 7;
  };
  const auto take = [&](TestServer& server, int card) {
    const auto guest = std::make_shared<Guest>(server);
    me = guest->LogIn(me);
    const auto answer = Collect(*guest, Var::REWARD_TYPE_DAILYBOUNS, card);
    // Only the player is replaced: the login's token stays in `me`, and the next LogIn needs it.
    if (answer.has_player()) *me.mutable_player() = answer.player();
    return answer.result();
  };
  {
    TestServer server(Kept());
    EXPECT_EQ(stand(server), 0);
    const auto coins = me.player().coin();
    // A card ahead of its day is refused, and so is card 0 when it is asked for again below.
    EXPECT_EQ(take(server, 1), Var::RESULT_ERR_INVALID);
    EXPECT_EQ(take(server, 0), Var::RESULT_OK);
    EXPECT_EQ(me.player().coin(), coins + 300);
    EXPECT_EQ(take(server, 0), Var::RESULT_ERR_INVALID);
    server.Later(ServerClock::kDay);
    EXPECT_EQ(stand(server), 1);
  }
  // The first server is gone by now. Card 1 can be taken here only if both the player and the
  // clock's jump of a day were kept in the folder.
  TestServer server(Kept());
  EXPECT_EQ(take(server, 1), Var::RESULT_OK);
  server.Later(ServerClock::kDay);
  // Card 2 stands but isn't taken, so one more day sends the row back to card 0.
  EXPECT_EQ(stand(server), 2);
  server.Later(ServerClock::kDay);
  EXPECT_EQ(stand(server), 0) << "a missed day";
  for (int card = 0; card < 7; ++card) {
    EXPECT_EQ(take(server, card), Var::RESULT_OK);
    server.Later(ServerClock::kDay);
  }
  EXPECT_EQ(stand(server), 0) << "after the seventh";
}

TEST_F(GiftTest, TheCardMultipliesWhatCanBeCounted) {
  TestServer server;
  const auto guest = std::make_shared<Guest>(server);
  guest->LogIn();
  Account& account = *guest->account;
  GiftVipPoints(account, 800);
  EXPECT_EQ(account.player.vip_data().lv(), 2);
  const float factor = VipBonusData::GetVipFactor(Var::VIP_BONUS_ID_DAILY_BONUS, 2, 800);
  // Fatal, because the amounts expected below are reckoned with 1.5.
  ASSERT_FLOAT_EQ(factor, 1.5f);
  const CCItem coins = Gift(account, Var::VIP_BONUS_ID_DAILY_BONUS, Var::ITEM_TYPE_COIN, 0, 101);
  EXPECT_EQ(coins.num(), 152) << "a half counts as one";
  EXPECT_EQ(coins.pre_num(), 101);
  EXPECT_FLOAT_EQ(coins.vip_bet(), factor);
  const CCItem box = Gift(account, Var::VIP_BONUS_ID_DAILY_BONUS, Var::ITEM_TYPE_BOX, 1, 1);
  EXPECT_EQ(box.num(), 1);
  EXPECT_EQ(box.vip_bet(), 0);
}

TEST_F(GiftTest, WhatALoginAnnouncesIsGivenOnce) {
  TestServer server;
  // The test keeps only the answer, not the guest. Its id and token are enough for the two later
  // logins.
  const auto me = std::make_shared<Guest>(server)->LogIn();
  for (const char* order : {"gift match", "gift update", "gift server \"New lamps\" \"They shine.\""})
    server.Execute(order, me.player().id());
  const auto first = std::make_shared<Guest>(server)->LogIn(me);
  const auto& told = first.other();
  EXPECT_EQ(told.pvp_back_bonus().result(), Var::RESULT_OK);
  EXPECT_EQ(told.client_upgrade_bonus().num(), 3);
  EXPECT_EQ(told.server_upgrade_bonus().title(), "New lamps");
  // The client upgrade bonus is missing from this sum, so its 3 must not be coins.
  EXPECT_EQ(first.player().coin(),
            me.player().coin() + told.pvp_back_bonus().num() + told.server_upgrade_bonus().num());
  const auto second = std::make_shared<Guest>(server)->LogIn(me);
  EXPECT_FALSE(second.other().has_pvp_back_bonus());
  EXPECT_EQ(second.player().coin(), first.player().coin());
}

TEST_F(GiftTest, AMatchThatTheHouseBreaksOffIsPaidBackOnce) {
  CCLoginResponse me;
  {
    TestServer server(Kept());
    const auto guest = std::make_shared<Guest>(server);
    me = guest->LogIn();
    // The events are raised directly, no match is played. Both name the fee of 500, after which
    // the second server must find nothing left to pay back.
    server.Raise(MatchBegun{.account = *guest->account, .fee = 500});
    server.Raise(MatchBroken{*guest->account, 500});
  }
  TestServer server(Kept());
  EXPECT_FALSE(std::make_shared<Guest>(server)->LogIn(me).other().has_pvp_back_bonus());
}

}  // namespace
