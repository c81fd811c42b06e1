/*
 * Tests what the server sells: a piggy bank that fills from the fees of matches, and offers that
 * run for a limited time. Each test has its own server and one logged-in client. `Buy` sends a
 * purchase and returns the server's answer, while `LoseMatch` fills the bank without a real match.
 * The checks then compare the answers with the account on the server. The steps build on each
 * other, so the order of purchases, receipts and clock jumps matters.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/offers/PiggyData.h"
#include "server/core/TestClient.h"

namespace {

class OffersTest : public testing::Test {
 protected:
  OffersTest() {
    GameData::Restart();
    GameData::Load();
    client->LogIn();
  }
  /// `token`: the receipt of the payment. The server accepts "test:" with any number, but each only once.
  CCBuyItemResponse Buy(int type, int id, const std::string& product, const std::string& token) {
    CCBuyItemRequest request;
    request.set_type(type);
    request.set_id(id);
    request.set_num(1);
    request.set_product_id(product);
    request.set_token(token);
    request.set_user_id(client->account->Id());
    request.set_package_name(kIgnored);
    request.set_payload(kIgnored);
    client->SendToServer(request);
    return client->Last<CCBuyItemResponse>();
  }
  CCPlayer& Player() { return client->account->player; }
  // Raises the event that `Room` raises when a match ends, but without a room. So `fee` isn't
  // taken from the player's coins here.
  void LoseMatch(int64_t fee) {
    CCWinResponse answer;
    server.Raise(MatchOver{.account = *client->account, .opponent = nullptr, .fee = fee, .answer = answer});
  }

  // Must be declared before `client`, whose initializer uses it. Both exist before the
  // constructor's body loads the game data and logs in.
  TestServer server;
  std::shared_ptr<TestClient> client = std::make_shared<TestClient>(server);
};

TEST_F(OffersTest, ThePiggyBankGetsAShareOfEachFeeAndPaysOnce) {
  const auto bankCoins = [&] { return Player().other_data().piggy_coin(); };
  LoseMatch(100);
  EXPECT_EQ(bankCoins(), 20) << "a fifth of the fee";
  LoseMatch(50000);
  // A fifth of 50000 would be 10000, but only 100 are added: 20 + 100 = 120.
  EXPECT_EQ(bankCoins(), 120) << "a match adds at most 100 coins";
  // 30 matches would add 3000 coins to the 120, which is more than enough to reach the limit of
  // 2000.
  for (int i = 0; i < 30; ++i) LoseMatch(50000);
  EXPECT_EQ(bankCoins(), 2000) << "the first piggy bank is full";

  const auto coins = Player().coin();
  const auto broken = Buy(Var::ITEM_TYPE_PIGGY, 0, "free", "");
  EXPECT_EQ(broken.result(), Var::RESULT_OK);
  EXPECT_EQ(broken.item().num(), 2000);
  EXPECT_EQ(Player().coin(), coins + 2000);
  EXPECT_EQ(Player().other_data().piggy_lv(), 1);
  EXPECT_EQ(bankCoins(), 0);

  LoseMatch(50000);
  EXPECT_EQ(bankCoins(), 1000) << "a match adds up to 1000 coins to the second piggy bank";
  EXPECT_NE(Buy(Var::ITEM_TYPE_PIGGY, 1, "free", "").result(), Var::RESULT_OK);
  EXPECT_NE(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", Var::DEBUG_TOKEN).result(), Var::RESULT_OK);
  EXPECT_EQ(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", "test:1").result(), Var::RESULT_OK);
  // The same receipt again: the error must name the used receipt, and the check of the coins below
  // shows that nothing was paid twice.
  EXPECT_EQ(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", "test:1").result(), Var::RESULT_ERR_CONSUMED);
  EXPECT_EQ(Player().coin(), coins + 2000 + 1000);
  // The receipt is new, so the refusal comes from the product, not from the token.
  EXPECT_NE(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", "test:2").result(), Var::RESULT_OK)
      << "the next piggy bank has another price";
}

TEST_F(OffersTest, AnOfferIsSoldOnceWithTheItemsOfItsPoster) {
  constexpr int kOfferedCue = 14;
  server.webAddress = "https://localhost";  // an offer is only sent with the address of its poster
  const auto offerIds = [&] {
    CCPromotionRequest request;
    request.set_state(-1);  // always this value
    client->SendToServer(request);
    std::vector<int> ids;
    const auto answer = client->Last<CCPromotionResponse>();
    for (const auto& item : answer.items()) ids.push_back(item.id());
    return ids;
  };
  // The parentheses are necessary: without them, the preprocessor would split the macro's
  // arguments at the comma between the braces.
  EXPECT_EQ(offerIds(), (std::vector{1, 3})) << "the cues of the other offers are unlocked much later";
  EXPECT_NE(Buy(Var::ITEM_TYPE_PROMOTION, 1, "promot_cue_1", "test:0").result(), Var::RESULT_OK)
      << "this isn't the product of the offer";

  server.JumpAhead(3 * ServerClock::kDay);
  EXPECT_EQ(offerIds(), std::vector<int>()) << "the offers pause";
  const auto coins = Player().coin(), gems = Player().gem();
  const auto bought = Buy(Var::ITEM_TYPE_PROMOTION, 1, "promot_cue_299", "test:1");
  EXPECT_EQ(bought.result(), Var::RESULT_OK) << "the player has paid while the offer was running";
  // The poster shows a cue, 50000 coins and 150 gems.
  EXPECT_EQ(bought.items_size(), 3);
  EXPECT_TRUE(client->account->Cue(kOfferedCue));
  EXPECT_EQ(Player().coin(), coins + 50000);
  EXPECT_EQ(Player().gem(), gems + 150);
  // A new receipt, so only the earlier sale can be the reason for the refusal.
  EXPECT_NE(Buy(Var::ITEM_TYPE_PROMOTION, 1, "promot_cue_299", "test:2").result(), Var::RESULT_OK);

  server.JumpAhead(5 * ServerClock::kDay);
  // The pause is over, but offer 1 doesn't return because it was sold.
  EXPECT_EQ(offerIds(), std::vector{3});
  Player().set_lv(60);
  EXPECT_EQ(offerIds(), (std::vector{2, 3})) << "two offers run at the same time";
}

}  // namespace
