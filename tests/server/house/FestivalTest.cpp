/*
 * Tests the winter and summer festivals through a guest: earning coins, exchanging letters or
 * coins for prizes, trading letters, and what remains possible after the end. Deeds are raised
 * directly as events, while purchases and exchanges go through requests whose result the helpers
 * return. `Execute` sets up the festival and the player's goods, and `Goods` shows what each step
 * has cost or brought. Balances carry over from one step to the next.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "server/house/Guest.h"

namespace {
constexpr int kWinter = Var::CUR_FESTIVAL_ACTIVITY_ID, kSummer = Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0;
constexpr int kCoin = Var::FESTIVAL_ITEM_TYPE_COIN, kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET;
constexpr int kBells = 92, kIce = 80;  // prizes

class FestivalTest : public testing::Test {
 protected:
  FestivalTest() {
    GameData::Restart();
    GameData::Load();
    server.clock.pace = 0;
    guest->LogIn();
    // Starts the winter festival by command, so the tests don't depend on today's date.
    server.Execute("festival on");
  }
  Account& Me() { return *guest->account; }

  CCActivityItem List(int activity) {
    guest->SendToServer(CCGetActivityReqeust());
    const auto list = guest->Last<CCGetActivityResponse>();
    for (const auto& item : list.activity_items())
      if (item.activity_id() == activity) return item;
    return {};
  }
  void Win() {
    CCWinResponse answer;
    server.Raise(MatchOver{.account = Me(), .opponent = {}, .mode = 1, .won = true, .answer = answer});
    server.Run();
  }
  /// The messages about progress in the festival's tasks.
  std::vector<CCHandleActivityContentResponse> News() {
    std::vector<CCHandleActivityContentResponse> news;
    // Nothing clears `heard`, so the result grows over a test and its size counts all messages so
    // far. Those of other activities are parsed, then dropped again.
    for (const auto& body : guest->heard[371])
      if (news.emplace_back().ParseFromString(body); news.back().activity_id() != kWinter) news.pop_back();
    return news;
  }
  int Exchange(int activity, int row) {
    CCHandleActivityExchangeRequest request;
    request.set_activity_id(activity);
    request.set_target_id(row);
    guest->SendToServer(request);
    return guest->Last<CCHandleActivityExchangeResponse>().result();
  }
  CCOpenActivityBoxResponse OpenBox() {
    CCOpenActivityBoxRequest request;
    request.set_activity_id(kWinter);
    guest->SendToServer(request);
    return guest->Last<CCOpenActivityBoxResponse>();
  }
  int Deal(const std::vector<std::pair<int, int>>& rows) {
    CCActivityGoodsDealRequest request;
    request.set_activity_id(kWinter);
    for (const auto& [row, num] : rows) {
      request.add_items()->set_id(row);
      // `rbegin` is the item that the line above has just added.
      request.mutable_items()->rbegin()->set_num(num);
    }
    guest->SendToServer(request);
    return guest->Last<CCActivityGoodsDealResponse>().result();
  }

  TestServer server{TestServer::Setup{.folder = {}, .seed = 3}};
  std::shared_ptr<Guest> guest = std::make_shared<Guest>(server);
};

TEST_F(FestivalTest, MatchesBringCoinsUpToADaysLimit) {
  // The two coins for this shot are held back until the match is over, and then arrive in one
  // message with the 8 for the win.
  server.Raise(Shot{.account = Me(), .balls = 2, .combo = 1});
  server.Run();
  EXPECT_TRUE(News().empty()) << "nothing slides in over a match";
  Win();
  ASSERT_EQ(News().size(), 1);
  const auto push = News()[0];
  EXPECT_EQ(push.items(0).type(), kCoin);
  EXPECT_EQ(push.items(0).num(), 8 + 2) << "the win, and two balls with one shot";
  server.Raise(Shot{.account = Me(), .balls = 2, .combo = 1});
  CCWinResponse lost;
  // A lost match pays nothing itself, but it still delivers the 2 coins from the shot before it.
  server.Raise(MatchOver{.account = Me(), .opponent = {}, .mode = 202, .answer = lost});
  server.Run();
  EXPECT_EQ(News().size(), 2) << "a later round of a tournament, which was lost";
  // These make 13 wins in one day, of which ten pay: 80 coins, plus 4 for the two shots. After
  // midnight a win pays again.
  for (int i = 0; i < 12; ++i) Win();
  EXPECT_EQ(Me().Goods(kCoin), 10 * 8 + 2 * 2);
  server.Later(ServerClock::kDay);
  Win();
  EXPECT_EQ(Me().Goods(kCoin), 11 * 8 + 2 * 2);
}

TEST_F(FestivalTest, AFilmAndItsWait) {
  const auto film = [&] {
    const auto list = List(kWinter);
    for (const auto& record : list.task_data().items())
      if (record.id() == 140) return record;
    return CCActivityContentDataItem();
  };
  // The second video comes too early, so it neither pays nor counts. An hour later the count is
  // back at 0 and the task is open again.
  for (int i = 0; i < 2; ++i) server.Raise(VideoSeen{Me()});
  EXPECT_EQ(Me().Goods(kCoin), 5) << "one, then one waits";
  EXPECT_EQ(film().done_times(), 1);
  EXPECT_GT(film().next_refresh_time(), server.Now());
  server.Later(ServerClock::kHour);
  EXPECT_EQ(film().done_times(), 0);
}

TEST_F(FestivalTest, AWordBecomesItsPrizeOnce) {
  server.Execute("letters CHRISTMA");
  EXPECT_NE(Exchange(kWinter, kBells), Var::RESULT_OK) << "it takes two S";
  EXPECT_EQ(Me().Goods(kLetter, Var::ALPHABET_C), 1) << "refused, nothing is gone";
  // The command replaces the letters in hand instead of adding to them: it gives four S, the word
  // takes two, and two are left.
  server.Execute("letters CHRISTMASSS");
  EXPECT_EQ(Exchange(kWinter, kBells), Var::RESULT_OK);
  EXPECT_TRUE(Me().Cue(10005));
  EXPECT_EQ(Me().Goods(kLetter, Var::ALPHABET_S), 2);
  EXPECT_NE(Exchange(kWinter, kBells), Var::RESULT_OK) << "once";
  EXPECT_NE(Exchange(kSummer, kBells), Var::RESULT_OK) << "another festival's";
}

TEST_F(FestivalTest, LettersAreBoughtSoldAndFound) {
  EXPECT_NE(OpenBox().result(), Var::RESULT_OK);
  server.Execute("stocking 260");
  const auto box = OpenBox();
  EXPECT_EQ(box.result(), Var::RESULT_OK);
  EXPECT_GE(box.items_size(), 2);
  // The box costs 100 of the 260 coins. Without coins it was refused above.
  EXPECT_EQ(Me().Goods(kCoin), 160);
  // The box may have brought letters. Without this, the sale of a letter that the player shouldn't
  // have could succeed below.
  for (int letter = 0; letter < 10; ++letter) Me().Goods(kLetter, letter) = 0;

  // Rows 4 and 9 buy S and Y for 160 coins together; rows 14 and 19 sell them for 50.
  EXPECT_EQ(Deal({{4, 1}, {9, 1}}), Var::RESULT_OK) << "S and Y";
  EXPECT_EQ(Me().Goods(kCoin), 0);
  EXPECT_EQ(Deal({{14, 1}, {19, 1}}), Var::RESULT_OK) << "and back";
  EXPECT_EQ(Me().Goods(kCoin), 50);
  // In order: an empty deal, a zero and a negative amount, a letter that isn't owned, a price
  // above the 50 coins left, and an unknown row. None of them may change the balance.
  for (const auto& wrong : std::vector<std::vector<std::pair<int, int>>>{
           {}, {{4, 0}}, {{4, -1}}, {{14, 1}}, {{4, 1}, {9, 1}}, {{99, 1}}})
    EXPECT_NE(Deal(wrong), Var::RESULT_OK);
  EXPECT_EQ(Me().Goods(kCoin), 50);
}

TEST_F(FestivalTest, AWeekRemainsForExchanging) {
  // Enough for the prize twice: one set is spent during the week for exchanging, and the other
  // must vanish when the next festival begins.
  server.Execute("letters ICEICE");
  server.Execute("stocking 200");
  server.Execute("festival ends 1m");
  const auto me = guest->Last<CCLoginResponse>();
  server.Later(ServerClock::kHour);
  guest->LogIn(me);
  EXPECT_NE(OpenBox().result(), Var::RESULT_OK);
  EXPECT_NE(Deal({{4, 1}}), Var::RESULT_OK) << "nothing is sold any more";
  EXPECT_EQ(Exchange(kWinter, kIce), Var::RESULT_OK);
  EXPECT_GT(List(kWinter).exchange_end_time(), server.Now());
  server.Execute("festival over");
  EXPECT_NE(Exchange(kWinter, kIce), Var::RESULT_OK);
  EXPECT_EQ(List(kWinter).activity_id(), 0);
  server.Execute("festival on");
  EXPECT_EQ(Me().Goods(kLetter, Var::ALPHABET_I), 0) << "the next one begins with empty hands";
  EXPECT_EQ(Me().Goods(kCoin), 0);
}

TEST_F(FestivalTest, ThreePrizesCloseAWreath) {
  server.Execute("midsummer on");
  EXPECT_EQ(List(kWinter).activity_id(), 0) << "one festival at a time";
  server.Execute("stocking 300");
  // Prize 7 is refused although there are coins, until prizes 1, 2 and 3 have been exchanged. The
  // four together use up all 300 coins.
  EXPECT_NE(Exchange(kSummer, 7), Var::RESULT_OK);
  for (const int prize : {1, 2, 3, 7}) EXPECT_EQ(Exchange(kSummer, prize), Var::RESULT_OK) << prize;
  EXPECT_EQ(Me().Goods(kCoin), 0);
  EXPECT_NE(Exchange(kSummer, 7), Var::RESULT_OK) << "once";
}
}  // namespace
