/*
 * Checks what the shop sells for a limited time: the bank that fills with matches, and the offers
 * with their posters. Every test begins with one guest logged in; Buy sends a purchase as the game
 * would, while Play raises the end of a match directly. Expected balances are compared with the
 * account on the server, not with what the answers claim.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/offers/PiggyData.h"
#include "engine/io/Files.h"
#include "server/house/Guest.h"
#include "support/Folder.h"

namespace {

class OffersTest : public testing::Test {
 protected:
  OffersTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    guest->LogIn();
  }
  CCBuyItemResponse Buy(int type, int id, const std::string& product, const std::string& token) {
    CCBuyItemRequest request;
    request.set_type(type);
    request.set_id(id);
    request.set_num(1);
    request.set_product_id(product);
    request.set_token(token);
    request.set_user_id(guest->account->Id());
    request.set_package_name("-");
    request.set_payload("-");
    guest->SendToServer(request);
    return guest->Last<CCBuyItemResponse>();
  }
  CCPlayer& Player() { return guest->account->player; }
  // Nobody plays here: the event alone tells the features that a match with this fee is over.
  void Play(int64_t fee) {
    CCWinResponse answer;
    server.Raise(MatchOver{.account = *guest->account, .opponent = nullptr, .fee = fee, .answer = answer});
  }

  Folder folder;
  TestServer server;
  std::shared_ptr<Guest> guest = std::make_shared<Guest>(server);
};

TEST_F(OffersTest, TheBankFillsMatchByMatchAndIsBrokenOnce) {
  const auto filled = [&] { return Player().other_data().piggy_coin(); };
  Play(100);
  EXPECT_EQ(filled(), 20);
  // The first bank holds 2000, so a match adds 100 at most, however high the fee: 20 + 100 = 120.
  Play(50000);
  EXPECT_EQ(filled(), 120) << "a twentieth at most";
  // Of these 30 matches 19 are enough for the missing 1880; the others must not overfill the bank.
  for (int i = 0; i < 30; ++i) Play(50000);
  EXPECT_EQ(filled(), 2000);

  const auto coins = Player().coin();
  const auto broken = Buy(Var::ITEM_TYPE_PIGGY, 0, "free", "");
  EXPECT_EQ(broken.result(), Var::RESULT_OK);
  EXPECT_EQ(broken.item().num(), 2000);
  EXPECT_EQ(Player().coin(), coins + 2000);
  EXPECT_EQ(Player().other_data().piggy_lv(), 1);
  EXPECT_EQ(filled(), 0);

  Play(50000);
  // One match now brings 1000, ten times the most that the first bank took.
  EXPECT_EQ(filled(), 1000);
  // The second bank isn't free, and the debug token doesn't pay for it either. "test:1" does,
  // though the bank isn't full, but only once.
  EXPECT_NE(Buy(Var::ITEM_TYPE_PIGGY, 1, "free", "").result(), Var::RESULT_OK);
  EXPECT_NE(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", Var::DEBUG_TOKEN).result(), Var::RESULT_OK);
  EXPECT_EQ(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", "test:1").result(), Var::RESULT_OK);
  EXPECT_EQ(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", "test:1").result(), Var::RESULT_ERR_CONSUMED);
  // 2000 from the first bank and 1000 from the second: the repeated token has added nothing.
  EXPECT_EQ(Player().coin(), coins + 3000);
  EXPECT_NE(Buy(Var::ITEM_TYPE_PIGGY, 1, "piggy_1_99", "test:2").result(), Var::RESULT_OK)
      << "there is another bank now";
}

TEST_F(OffersTest, AnOfferIsSoldOnceAndHoldsWhatItsPosterShows) {
  server.webAddress = "https://localhost";
  const auto offered = [&] {
    CCPromotionRequest request;
    request.set_state(-1);
    guest->SendToServer(request);
    std::vector<int> ids;
    // Last returns by value, so the answer needs a name that outlives the loop over its items.
    const auto answer = guest->Last<CCPromotionResponse>();
    for (const auto& item : answer.items()) ids.push_back(item.id());
    return ids;
  };
  // The extra parentheses keep the macro from splitting its arguments at the comma in the braces.
  EXPECT_EQ(offered(), (std::vector{1, 3})) << "the cues of the others open much later";
  // The product has to belong to the offer: the same offer is sold below as "promot_cue_299".
  EXPECT_NE(Buy(Var::ITEM_TYPE_PROMOTION, 1, "promot_cue_1", "test:0").result(), Var::RESULT_OK);

  server.Later(3 * ServerClock::kDay);
  EXPECT_EQ(offered(), std::vector<int>()) << "they rest";
  const auto coins = Player().coin(), gems = Player().gem();
  const auto bought = Buy(Var::ITEM_TYPE_PROMOTION, 1, "promot_cue_299", "test:1");
  EXPECT_EQ(bought.result(), Var::RESULT_OK) << "paid for while it ran";
  EXPECT_EQ(bought.items_size(), 3);
  EXPECT_TRUE(guest->account->Cue(14));
  EXPECT_EQ(Player().coin(), coins + 50000);
  EXPECT_EQ(Player().gem(), gems + 150);
  // A fresh token doesn't help, since the offer itself is used up.
  EXPECT_NE(Buy(Var::ITEM_TYPE_PROMOTION, 1, "promot_cue_299", "test:2").result(), Var::RESULT_OK);

  server.Later(5 * ServerClock::kDay);
  // Offer 3 is back after its rest, while offer 1 stays away because it was bought.
  EXPECT_EQ(offered(), std::vector{3});
  // The level is set on the account directly, and the next request already reckons with it.
  Player().set_lv(60);
  EXPECT_EQ(offered(), (std::vector{2, 3})) << "two at a time";
}

}  // namespace
