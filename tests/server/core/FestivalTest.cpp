#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "server/core/TestClient.h"

namespace {
constexpr int kWinter = Var::CUR_FESTIVAL_ACTIVITY_ID, kSummer = Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0;
constexpr int kCoin = Var::FESTIVAL_ITEM_TYPE_COIN, kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET;
constexpr int kSilverBells = 92, kIcePrize = 80;  // prizes

class FestivalTest : public testing::Test {
 protected:
  FestivalTest() {
    GameData::Restart();
    GameData::Load();
    server.clock.pauseFactor = 0;
    client->LogIn();
    server.Execute("festival on");
  }
  Account& GetAccount() { return *client->account; }

  CCActivityItem List(int activity) {
    client->SendToServer(CCGetActivityReqeust());
    const auto list = client->Last<CCGetActivityResponse>();
    for (const auto& item : list.activity_items())
      if (item.activity_id() == activity) return item;
    return {};
  }
  void Win() {
    CCWinResponse answer;
    server.Raise(
        MatchOver{.account = GetAccount(), .opponent = {}, .mode = 1, .won = true, .answer = answer});
    server.RunDueCalls();
  }
  /// The messages about progress in the festival's tasks.
  std::vector<CCHandleActivityContentResponse> ProgressMessages() {
    std::vector<CCHandleActivityContentResponse> messages;
    for (const auto& body : client->received[371])
      if (messages.emplace_back().ParseFromString(body); messages.back().activity_id() != kWinter)
        messages.pop_back();
    return messages;
  }
  int Exchange(int activity, int row) {
    CCHandleActivityExchangeRequest request;
    request.set_activity_id(activity);
    request.set_target_id(row);
    client->SendToServer(request);
    return client->Last<CCHandleActivityExchangeResponse>().result();
  }
  CCOpenActivityBoxResponse OpenBox() {
    CCOpenActivityBoxRequest request;
    request.set_activity_id(kWinter);
    client->SendToServer(request);
    return client->Last<CCOpenActivityBoxResponse>();
  }
  int Trade(const std::vector<std::pair<int, int>>& rows) {
    CCActivityGoodsDealRequest request;
    request.set_activity_id(kWinter);
    for (const auto& [row, num] : rows) {
      request.add_items()->set_id(row);
      request.mutable_items()->rbegin()->set_num(num);
    }
    client->SendToServer(request);
    return client->Last<CCActivityGoodsDealResponse>().result();
  }

  TestServer server{TestServer::Setup{.folder = {}, .seed = 3}};
  std::shared_ptr<TestClient> client = std::make_shared<TestClient>(server);
};

TEST_F(FestivalTest, MatchesGiveCoinsUpToADailyLimit) {
  server.Raise(Shot{.account = GetAccount(), .pottedBalls = 2, .combo = 1});
  server.RunDueCalls();
  EXPECT_TRUE(ProgressMessages().empty()) << "during a match, no progress is shown";
  Win();
  ASSERT_EQ(ProgressMessages().size(), 1);
  const auto push = ProgressMessages()[0];
  EXPECT_EQ(push.items(0).type(), kCoin);
  EXPECT_EQ(push.items(0).num(), 8 + 2) << "8 for the win, 2 for two balls with one shot";
  server.Raise(Shot{.account = GetAccount(), .pottedBalls = 2, .combo = 1});
  CCWinResponse lost;
  server.Raise(MatchOver{.account = GetAccount(), .opponent = {}, .mode = 202, .answer = lost});
  server.RunDueCalls();
  EXPECT_EQ(ProgressMessages().size(), 2) << "the shot counts also in a tournament match that is lost";
  for (int i = 0; i < 12; ++i) Win();
  EXPECT_EQ(GetAccount().Goods(kCoin), 10 * 8 + 2 * 2);
  server.JumpAhead(ServerClock::kDay);
  Win();
  EXPECT_EQ(GetAccount().Goods(kCoin), 11 * 8 + 2 * 2);
}

TEST_F(FestivalTest, AVideoGivesCoinsAgainAfterAPause) {
  const auto videoTask = [&] {
    const auto list = List(kWinter);
    for (const auto& record : list.task_data().items())
      if (record.id() == 140) return record;
    return CCActivityContentDataItem();
  };
  for (int i = 0; i < 2; ++i) server.Raise(VideoWatched{GetAccount()});
  EXPECT_EQ(GetAccount().Goods(kCoin), 5) << "the second video was too early";
  EXPECT_EQ(videoTask().done_times(), 1);
  EXPECT_GT(videoTask().next_refresh_time(), server.Now());
  server.JumpAhead(ServerClock::kHour);
  EXPECT_EQ(videoTask().done_times(), 0);
}

TEST_F(FestivalTest, AWordCanBeExchangedOnce) {
  server.Execute("letters CHRISTMA");
  EXPECT_NE(Exchange(kWinter, kSilverBells), Var::RESULT_OK) << "the word needs two S";
  EXPECT_EQ(GetAccount().Goods(kLetter, Var::ALPHABET_C), 1) << "a refused exchange takes nothing";
  server.Execute("letters CHRISTMASSS");
  EXPECT_EQ(Exchange(kWinter, kSilverBells), Var::RESULT_OK);
  EXPECT_TRUE(GetAccount().Cue(10005));
  EXPECT_EQ(GetAccount().Goods(kLetter, Var::ALPHABET_S), 2);
  EXPECT_NE(Exchange(kWinter, kSilverBells), Var::RESULT_OK) << "once";
  EXPECT_NE(Exchange(kSummer, kSilverBells), Var::RESULT_OK) << "this prize belongs to the other festival";
}

TEST_F(FestivalTest, LettersCanBeBoughtSoldAndFound) {
  EXPECT_NE(OpenBox().result(), Var::RESULT_OK);
  server.Execute("stocking 260");
  const auto box = OpenBox();
  EXPECT_EQ(box.result(), Var::RESULT_OK);
  EXPECT_GE(box.items_size(), 2);
  EXPECT_EQ(GetAccount().Goods(kCoin), 160);
  for (int letter = 0; letter < 10; ++letter) GetAccount().Goods(kLetter, letter) = 0;

  EXPECT_EQ(Trade({{4, 1}, {9, 1}}), Var::RESULT_OK) << "buys S and Y";
  EXPECT_EQ(GetAccount().Goods(kCoin), 0);
  EXPECT_EQ(Trade({{14, 1}, {19, 1}}), Var::RESULT_OK) << "sells both";
  EXPECT_EQ(GetAccount().Goods(kCoin), 50);
  for (const auto& wrong : std::vector<std::vector<std::pair<int, int>>>{
           {}, {{4, 0}}, {{4, -1}}, {{14, 1}}, {{4, 1}, {9, 1}}, {{99, 1}}})
    EXPECT_NE(Trade(wrong), Var::RESULT_OK);
  EXPECT_EQ(GetAccount().Goods(kCoin), 50);
}

TEST_F(FestivalTest, PrizesCanBeExchangedForAnotherWeek) {
  server.Execute("letters ICEICE");
  server.Execute("stocking 200");
  server.Execute("festival ends 1m");
  const auto me = client->Last<CCLoginResponse>();
  server.JumpAhead(ServerClock::kHour);
  client->LogIn(me);
  EXPECT_NE(OpenBox().result(), Var::RESULT_OK);
  EXPECT_NE(Trade({{4, 1}}), Var::RESULT_OK) << "letters can't be bought after the festival";
  EXPECT_EQ(Exchange(kWinter, kIcePrize), Var::RESULT_OK);
  EXPECT_GT(List(kWinter).exchange_end_time(), server.Now());
  server.Execute("festival over");
  EXPECT_NE(Exchange(kWinter, kIcePrize), Var::RESULT_OK);
  EXPECT_EQ(List(kWinter).activity_id(), 0);
  server.Execute("festival on");
  EXPECT_EQ(GetAccount().Goods(kLetter, Var::ALPHABET_I), 0) << "a new festival starts without letters";
  EXPECT_EQ(GetAccount().Goods(kCoin), 0);
}

TEST_F(FestivalTest, AWreathNeedsItsThreePrizes) {
  server.Execute("midsummer on");
  EXPECT_EQ(List(kWinter).activity_id(), 0) << "only one festival runs at a time";
  server.Execute("stocking 300");
  EXPECT_NE(Exchange(kSummer, 7), Var::RESULT_OK);
  for (const int prize : {1, 2, 3, 7}) EXPECT_EQ(Exchange(kSummer, prize), Var::RESULT_OK) << prize;
  EXPECT_EQ(GetAccount().Goods(kCoin), 0);
  EXPECT_NE(Exchange(kSummer, 7), Var::RESULT_OK) << "once";
}
}  // namespace
