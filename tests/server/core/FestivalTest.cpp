/*
 * Tests the winter and the summer festival: earning coins, trading letters, exchanging words or
 * coins for prizes, and what remains possible once a festival has ended. The fixture logs in one
 * client and switches the winter festival on by command. Helpers raise game events or send one
 * request and return the answer or its result, while the balances are read directly from the
 * server's account. Many tests depend on exact amounts, so commands first set the coins or letters
 * to a known value.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "server/core/TestClient.h"

namespace {
constexpr int kWinter = Var::CUR_FESTIVAL_ACTIVITY_ID, kSummer = Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0;
// Coins are one single amount, but letters are counted separately: `Goods(kLetter, letter)` takes
// the letter as its second argument.
constexpr int kCoin = Var::FESTIVAL_ITEM_TYPE_COIN, kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET;
constexpr int kSilverBells = 92, kIcePrize = 80;  // prizes of the winter festival
constexpr int kSilverBellsCue = 10005;
// Buying and selling a letter are different rows of the same table, so a trade's direction depends
// on the row and not on the sign of the number.
constexpr int kBuyS = 4, kBuyY = 9, kSellS = 14, kSellY = 19;  // rows of the letters' prices

class FestivalTest : public testing::Test {
 protected:
  FestivalTest() {
    GameData::Restart();
    GameData::Load();
    server.clock.pauseFactor = 0;
    client->LogIn();
    // Starting a festival clears its coins and letters, so every test begins with none.
    server.Execute("festival on");
  }
  Account& GetAccount() { return *client->account; }

  /// The entry of an activity in the list of activities; empty if there is none.
  CCActivityItem EntryOf(int activity) {
    client->SendToServer(CCGetActivityReqeust());
    const auto list = client->Last<CCGetActivityResponse>();
    for (const auto& item : list.activity_items())
      if (item.activity_id() == activity) return item;
    // An empty entry has the activity id 0, which the tests use to check that a festival isn't
    // offered.
    return {};
  }
  // Raises the end of a won match without playing one. The result is thrown away, because the
  // tests look at the coins and at the messages that follow.
  void Win() {
    CCWinResponse answer;
    server.Raise(
        MatchOver{.account = GetAccount(), .opponent = {}, .mode = 1, .won = true, .answer = answer});
    server.RunDueCalls();
  }
  /// The messages about progress in the festival's tasks.
  std::vector<CCHandleActivityContentResponse> ProgressMessages() {
    std::vector<CCHandleActivityContentResponse> messages;
    for (const auto& body : client->received[CodeOf<CCHandleActivityContentResponse>]) {
      CCHandleActivityContentResponse message;
      message.ParseFromString(body);
      // The event centre uses the same type of message, so messages of other activities must be
      // left out.
      if (message.activity_id() == kWinter) messages.push_back(message);
    }
    return messages;
  }
  // Returns only the result. A test that needs the prize reads the answer once more from the
  // client.
  int Exchange(int activity, int prize) {
    CCHandleActivityExchangeRequest request;
    request.set_activity_id(activity);
    request.set_target_id(prize);
    client->SendToServer(request);
    return client->Last<CCHandleActivityExchangeResponse>().result();
  }
  CCOpenActivityBoxResponse OpenBox() {
    CCOpenActivityBoxRequest request;
    request.set_activity_id(kWinter);
    client->SendToServer(request);
    return client->Last<CCOpenActivityBoxResponse>();
  }
  /// Buys or sells letters: pairs of a row and a number.
  int Trade(const std::vector<std::pair<int, int>>& rows) {
    CCActivityGoodsDealRequest request;
    request.set_activity_id(kWinter);
    for (const auto& [row, num] : rows) {
      request.add_items()->set_id(row);
      // The last element is the one that `add_items` has just appended, so id and number end up in
      // the same row.
      request.mutable_items()->rbegin()->set_num(num);
    }
    client->SendToServer(request);
    return client->Last<CCActivityGoodsDealResponse>().result();
  }

  TestServer server{TestServer::Setup{.folder = {}, .seed = 3}};  // any seed, but always the same
  // Must be declared after `server`, from which it is constructed.
  std::shared_ptr<TestClient> client = std::make_shared<TestClient>(server);
};

TEST_F(FestivalTest, MatchesGiveCoinsUpToADailyLimit) {
  constexpr int kWinCoins = 8, kShotCoins = 2;  // for a win, and for two balls with one shot
  constexpr int kMaxWins = 10;                  // that give coins on the same day
  constexpr int kTournament = 202;
  server.Raise(Shot{.account = GetAccount(), .pottedBalls = 2, .combo = 1});
  // Runs the due calls first; otherwise the missing message could simply be one that hasn't been
  // sent yet.
  server.RunDueCalls();
  EXPECT_TRUE(ProgressMessages().empty()) << "during a match, no progress is shown";
  Win();
  ASSERT_EQ(ProgressMessages().size(), 1);
  const auto push = ProgressMessages()[0];
  EXPECT_EQ(push.items(0).type(), kCoin);
  // The message reports the whole match at once: 8 coins for the win and 2 for the earlier shot,
  // 10 together.
  EXPECT_EQ(push.items(0).num(), kWinCoins + kShotCoins);
  server.Raise(Shot{.account = GetAccount(), .pottedBalls = 2, .combo = 1});
  CCWinResponse lost;
  // `won` keeps its default, false, so only the shot can bring coins here.
  server.Raise(MatchOver{.account = GetAccount(), .opponent = {}, .mode = kTournament, .answer = lost});
  server.RunDueCalls();
  EXPECT_EQ(ProgressMessages().size(), 2) << "the shot counts also in a tournament match that is lost";
  // With the win above, these 12 make 13 wins on one day, of which 10 count: 10 * 8 + 2 * 2 = 84
  // coins. The shots aren't part of this limit.
  for (int i = 0; i < kMaxWins + 2; ++i) Win();
  EXPECT_EQ(GetAccount().Goods(kCoin), kMaxWins * kWinCoins + 2 * kShotCoins);
  server.JumpAhead(ServerClock::kDay);
  Win();
  // The first win of the new day counts again: 11 * 8 + 2 * 2 = 92.
  EXPECT_EQ(GetAccount().Goods(kCoin), (kMaxWins + 1) * kWinCoins + 2 * kShotCoins);
}

TEST_F(FestivalTest, AVideoGivesCoinsAgainAfterAPause) {
  constexpr int kVideoTask = 140;
  // Requests the list anew with each call, so the checks before and after the jump see the current
  // state of the task.
  const auto videoTask = [&] {
    const auto entry = EntryOf(kWinter);
    for (const auto& record : entry.task_data().items())
      if (record.id() == kVideoTask) return record;
    return CCActivityContentDataItem();
  };
  for (int i = 0; i < 2; ++i) server.Raise(VideoWatched{GetAccount()});
  EXPECT_EQ(GetAccount().Goods(kCoin), 5) << "the second video was too early";
  EXPECT_EQ(videoTask().done_times(), 1);
  EXPECT_GT(videoTask().next_refresh_time(), server.Now());
  // An hour is enough for the pause to end. The task is then open again with a count of 0, and the
  // next video brings the coins from 5 to 10.
  server.JumpAhead(ServerClock::kHour);
  EXPECT_EQ(videoTask().done_times(), 0);
  server.Raise(VideoWatched{GetAccount()});
  EXPECT_EQ(GetAccount().Goods(kCoin), 10);
}

TEST_F(FestivalTest, AWordCanBeExchangedOnce) {
  server.Execute("letters CHRISTMA");  // the player now has exactly these letters
  EXPECT_NE(Exchange(kWinter, kSilverBells), Var::RESULT_OK) << "the word needs two S";
  EXPECT_EQ(GetAccount().Goods(kLetter, Var::ALPHABET_C), 1) << "a refused exchange takes nothing";
  // Four S, of which the word CHRISTMAS uses two. The exchange must take only the letters of the
  // word, not everything the player has.
  server.Execute("letters CHRISTMASSS");
  EXPECT_EQ(Exchange(kWinter, kSilverBells), Var::RESULT_OK);
  EXPECT_TRUE(GetAccount().Cue(kSilverBellsCue));
  EXPECT_EQ(GetAccount().Goods(kLetter, Var::ALPHABET_S), 2) << "two of the four S are left";
  EXPECT_NE(Exchange(kWinter, kSilverBells), Var::RESULT_OK) << "the player has this prize already";
  EXPECT_NE(Exchange(kSummer, kSilverBells), Var::RESULT_OK) << "this prize belongs to the other festival";
}

TEST_F(FestivalTest, APrizeThatThePlayerAlreadyHasIsReplaced) {
  constexpr int kPiecePrize = 85, kMoorQueenCue = 46;  // the prize is a piece of this cue
  // Reads the latest answer at the time of the call, so it has to follow a successful exchange;
  // the ASSERT before each use ensures this.
  const auto prize = [this] { return client->Last<CCHandleActivityExchangeResponse>().items(0); };
  // Both must be owned before the exchanges, since that is what turns the prizes into something
  // else: the cue into gems, the piece of a cue into piece coins. `old_type` still names the
  // original prize.
  for (const int cue : {kSilverBellsCue, kMoorQueenCue}) GetAccount().Give(Var::ITEM_TYPE_CUE, cue, 1);
  server.Execute("letters CHRISTMAS");
  ASSERT_EQ(Exchange(kWinter, kSilverBells), Var::RESULT_OK);
  EXPECT_EQ(prize().type(), Var::ITEM_TYPE_GEM);
  EXPECT_EQ(prize().old_type(), Var::ITEM_TYPE_CUE);
  server.Execute("letters MERRY");
  ASSERT_EQ(Exchange(kWinter, kPiecePrize), Var::RESULT_OK);
  EXPECT_EQ(prize().type(), Var::ITEM_TYPE_CUE_FRAG_COIN);
  EXPECT_EQ(prize().old_type(), Var::ITEM_TYPE_FRAGMENT);
}

TEST_F(FestivalTest, LettersCanBeBoughtSoldAndFound) {
  EXPECT_NE(OpenBox().result(), Var::RESULT_OK);
  // Sets the player's festival coins: 100 for a box, 40 for an S and 120 for a Y.
  server.Execute("stocking 260");
  const auto box = OpenBox();
  EXPECT_EQ(box.result(), Var::RESULT_OK);
  EXPECT_GE(box.items_size(), 2);
  EXPECT_EQ(GetAccount().Goods(kCoin), 160);
  // Clears whatever letters the box may have given, so that the sales below can only use the
  // letters bought here.
  for (int letter = 0; letter < 10; ++letter) GetAccount().Goods(kLetter, letter) = 0;

  EXPECT_EQ(Trade({{kBuyS, 1}, {kBuyY, 1}}), Var::RESULT_OK);
  // The letters cost 40 + 120 = 160, exactly what the box has left of the 260 coins.
  EXPECT_EQ(GetAccount().Goods(kCoin), 0);
  EXPECT_EQ(Trade({{kSellS, 1}, {kSellY, 1}}), Var::RESULT_OK);
  EXPECT_EQ(GetAccount().Goods(kCoin), 50) << "the price of both letters together";
  EXPECT_NE(Trade({}), Var::RESULT_OK);
  EXPECT_NE(Trade({{kBuyS, 0}}), Var::RESULT_OK);
  // A negative number would otherwise reverse the payment and give the player coins for a
  // purchase.
  EXPECT_NE(Trade({{kBuyS, -1}}), Var::RESULT_OK);
  EXPECT_NE(Trade({{kSellS, 1}}), Var::RESULT_OK) << "the player has no S";
  // With 50 coins, the S for 40 alone would be possible. The refusal shows that the server
  // compares the total of 160 before it carries out any row.
  EXPECT_NE(Trade({{kBuyS, 1}, {kBuyY, 1}}), Var::RESULT_OK) << "together they are too expensive";
  EXPECT_NE(Trade({{99, 1}}), Var::RESULT_OK) << "there is no such row";
  EXPECT_EQ(GetAccount().Goods(kCoin), 50);
}

TEST_F(FestivalTest, LettersCanStillBeExchangedInTheWeekAfterTheFestival) {
  server.Execute("letters ICEICE");  // enough for two prizes
  // More than a box or an S costs, so the refusals after the jump come from the end of the
  // festival and not from a lack of coins.
  server.Execute("stocking 200");
  server.Execute("festival ends 1m");
  // Saved before the jump, so that the player can log in again to the same account an hour later.
  const auto login = client->Last<CCLoginResponse>();
  server.JumpAhead(ServerClock::kHour);
  client->LogIn(login);
  EXPECT_NE(OpenBox().result(), Var::RESULT_OK);
  EXPECT_NE(Trade({{kBuyS, 1}}), Var::RESULT_OK) << "letters can't be bought after the festival";
  EXPECT_EQ(Exchange(kWinter, kIcePrize), Var::RESULT_OK);
  EXPECT_GT(EntryOf(kWinter).exchange_end_time(), server.Now());
  server.Execute("festival over");
  // The letters for a second ICE are still there, so only the end of the exchange period can be
  // the reason for this refusal.
  EXPECT_NE(Exchange(kWinter, kIcePrize), Var::RESULT_OK);
  EXPECT_EQ(EntryOf(kWinter).activity_id(), 0);
  server.Execute("festival on");
  EXPECT_EQ(GetAccount().Goods(kLetter, Var::ALPHABET_I), 0) << "a new festival starts without letters";
  EXPECT_EQ(GetAccount().Goods(kCoin), 0);
}

TEST_F(FestivalTest, AWreathNeedsItsThreePrizes) {
  server.Execute("midsummer on");
  EXPECT_EQ(EntryOf(kWinter).activity_id(), 0) << "only one festival runs at a time";
  constexpr int kWreath = 7;
  server.Execute("stocking 300");  // the price of the three prizes together
  // The player has enough coins but none of the three prizes, so coins alone don't buy the wreath.
  EXPECT_NE(Exchange(kSummer, kWreath), Var::RESULT_OK);
  // The order matters: prizes 1 to 3 use up all 300 coins, and the wreath must then succeed with a
  // balance of 0.
  for (const int prize : {1, 2, 3, kWreath}) EXPECT_EQ(Exchange(kSummer, prize), Var::RESULT_OK) << prize;
  EXPECT_EQ(GetAccount().Goods(kCoin), 0);
  EXPECT_NE(Exchange(kSummer, kWreath), Var::RESULT_OK) << "the player has the wreath already";
}
}  // namespace
