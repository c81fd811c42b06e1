/*
 * Spins the free, the paid and the festival wheel through messages, and compares the answers and
 * the player's record with the prize tables. Server commands choose the next prize, hand out spins
 * and switch the festival, which makes chance and dates predictable. The festival and the daily
 * spin reach the record at a login, so those tests log in again with the answer that the fixture
 * has kept.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/offers/SlotData.h"
#include "server/core/TestClient.h"

namespace {

class WheelTest : public testing::Test {
 protected:
  WheelTest() {
    GameData::Restart();
    GameData::Load();
    server.emplace();
    client = std::make_shared<TestClient>(*server);
    login = client->LogIn();
  }
  // The server's own record, so a test can change it without a message. It is looked up at each
  // call, and so stays right when a test replaces `client`.
  CCPlayer& Player() const { return client->account->player; }
  CCSpinResponse Spin(int wheel) {
    CCSpinRequest request;
    request.set_user_id(kIgnored);
    request.set_type(wheel);
    client->SendToServer(request);
    return client->Last<CCSpinResponse>();
  }

  // Declared before the client, so it is destroyed after the client that was built on it.
  std::optional<TestServer> server;
  std::shared_ptr<TestClient> client;
  CCLoginResponse login;
};

TEST_F(WheelTest, EachFieldGivesItsPrize) {
  // The rows of all three tables are read as SlotData, so one check serves every wheel. A failed
  // ASSERT leaves only this lambda, and the other wheels are still tested.
  const auto check = [this](int wheel, const auto& fields) {
    for (const SlotData& field : fields) {
      server->Execute(fmt::format("prize {}", field.id));
      // Spins and gems are set anew for each field, so that the prize of one field doesn't disturb
      // the sums of the next.
      server->Execute("spins 5");
      server->Execute("festival spins 5");
      Player().set_gem(100);
      const int64_t coins = Player().coin();
      const auto answer = Spin(wheel);
      ASSERT_EQ(answer.result(), Var::RESULT_OK) << wheel << " " << field.id;
      EXPECT_EQ(answer.id(), field.id);
      EXPECT_EQ(answer.item().type(), field.m_Type);
      EXPECT_EQ(answer.item().num(), field.m_Num);
      // Together these two give the expected change. On the free wheel, a field with 2 free spins
      // must leave 5 - 1 + 2 = 6 of them, and the gems stay at 100.
      const auto prizeIf = [&](int type) { return field.m_Type == type ? field.m_Num : 0; };
      const auto priceIf = [&](int paidWheel, int price) { return wheel == paidWheel ? price : 0; };
      EXPECT_EQ(Player().coin(), coins + prizeIf(Var::ITEM_TYPE_COIN));
      EXPECT_EQ(Player().gem(),
                100 - priceIf(Var::SPIN_TYPE_PAY, Var::SLOT_PRICE) + prizeIf(Var::ITEM_TYPE_GEM));
      EXPECT_EQ(Player().asset_data().free_spin_times(),
                5 - priceIf(Var::SPIN_TYPE_FREE, 1) + prizeIf(Var::ITEM_TYPE_PLAY_SPIN));
      EXPECT_EQ(Player().asset_data().festival_spin_times(), 5 - priceIf(Var::SPIN_TYPE_FESTIVAL, 1));
    }
  };
  check(Var::SPIN_TYPE_FREE, SlotData::Datas());
  check(Var::SPIN_TYPE_PAY, SlotPayData::Datas());
  check(Var::SPIN_TYPE_FESTIVAL, SlotFestivalData::Datas());
}

TEST_F(WheelTest, ASpareCuePieceBecomesSomethingElse) {
  Player().mutable_asset_data()->set_free_spin_times(10);
  // One piece more than the cue needs: only the last one is spare, and must be replaced by another
  // kind of item.
  for (int piece = 1; piece <= Var::CUE_FRAGMENT_NUM + 1; ++piece) {
    const bool isNeeded = piece <= Var::CUE_FRAGMENT_NUM;
    server->Execute("prize 3");  // the next spin wins a cue piece
    const auto answer = Spin(Var::SPIN_TYPE_FREE);
    EXPECT_EQ(answer.result(), isNeeded ? int(Var::RESULT_OK) : int(Var::RESULT_OK_INSTEAD));
    EXPECT_EQ(answer.item().type() == Var::ITEM_TYPE_FRAGMENT, isNeeded);
  }
}

TEST_F(WheelTest, TheTenthFreeSpinNeverWinsASmallPrize) {
  // These prizes are left to chance, so one round of ten would prove little. 300 turns contain 30
  // tenth spins.
  for (int turn = 1; turn <= 300; ++turn) {
    // Set before each turn, so the test never runs out of spins, whatever the wheel gives.
    Player().mutable_asset_data()->set_free_spin_times(1);
    const auto answer = Spin(Var::SPIN_TYPE_FREE);
    const bool isTenth = turn % 10 == 0, isSmallPrize = SlotData::GetSlotData(answer.id())->m_level == 0;
    EXPECT_FALSE(isTenth && isSmallPrize) << turn;
  }
}

TEST_F(WheelTest, ASpinMustBePaid) {
  Player().mutable_asset_data()->set_free_spin_times(0);
  // Enough for one paid spin. The 5 gems left over can't pay for another, and must remain after
  // all refused spins.
  Player().set_gem(Var::SLOT_PRICE + 5);
  const int64_t coins = Player().coin();
  EXPECT_EQ(Spin(Var::SPIN_TYPE_FREE).result(), Var::RESULT_ERR_METRAIL_NOT_EH);
  EXPECT_EQ(Spin(Var::SPIN_TYPE_FESTIVAL).result(), Var::RESULT_ERR_METRAIL_NOT_EH);
  constexpr int kUnknownWheel = 7;
  EXPECT_EQ(Spin(kUnknownWheel).result(), Var::RESULT_ERR_INVALID);
  server->Execute("prize 0");  // coins, so that the gems only change by the price
  EXPECT_EQ(Spin(Var::SPIN_TYPE_PAY).result(), Var::RESULT_OK);
  EXPECT_EQ(Spin(Var::SPIN_TYPE_PAY).result(), Var::RESULT_ERR_GEM_NOT_EH);
  EXPECT_EQ(Player().gem(), 5);
  EXPECT_EQ(Player().coin(), coins + SlotPayData::Datas().At(0)->m_Num);
}

TEST_F(WheelTest, ThirtySpinsOfAFestivalGiveItsCueOnce) {
  // Returns a copy of the first entry, which exists only while the record contains a festival.
  const auto festival = [this] { return Player().other_data().festival_activity_datas(0); };
  const auto collectCue = [this] {
    CCGetRewardReqest request;
    request.set_user_id(kIgnored);
    request.set_type(Var::REWARD_TYPE_FESTIVAL_ACTIVITY);
    request.set_id(Var::CUR_FESTIVAL_ACTIVITY_ID);
    client->SendToServer(request);
    return client->Last<CCGetRewardResponse>().result();
  };
  server->Execute("festival on");
  client->LogIn(login);
  constexpr int kTarget = 30, kFestivalCue = 10005;
  EXPECT_EQ(festival().target(), kTarget);
  // 30 spins for the cue, and one to use after the festival.
  server->Execute(fmt::format("festival spins {}", kTarget + 1));
  // Stops after 29 spins, one short of the target, so that the first try to collect the cue must
  // fail.
  for (int turn = 1; turn < kTarget; ++turn) Spin(Var::SPIN_TYPE_FESTIVAL);
  EXPECT_EQ(collectCue(), Var::RESULT_ERR_INVALID);
  Spin(Var::SPIN_TYPE_FESTIVAL);
  EXPECT_EQ(collectCue(), Var::RESULT_OK);
  EXPECT_TRUE(client->account->Cue(kFestivalCue));
  EXPECT_EQ(collectCue(), Var::RESULT_ERR_INVALID);

  // One spin is left, and can be used after the festival's end. The next login then removes the festival from
  // the player's record.
  server->Execute("festival over");
  client->LogIn(login);
  EXPECT_EQ(Spin(Var::SPIN_TYPE_FESTIVAL).result(), Var::RESULT_OK);
  client->LogIn(login);
  EXPECT_EQ(Player().other_data().festival_activity_datas_size(), 0);
}

TEST_F(WheelTest, TheFirstLoginOfADayGivesAFreeSpin) {
  // The fixture's login was the first of this day, so its spin is already included.
  const int spins = Player().asset_data().free_spin_times();
  client->LogIn(login);
  EXPECT_EQ(Player().asset_data().free_spin_times(), spins);
  server->JumpAhead(3 * ServerClock::kDay);  // closes all connections
  client = std::make_shared<TestClient>(*server);
  client->LogIn(login);
  // One spin, not three: the days without a login give nothing.
  EXPECT_EQ(Player().asset_data().free_spin_times(), spins + 1);
}

}  // namespace
