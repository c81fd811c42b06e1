/*
 * Runs the game server together with test clients: they log in and send messages, and the tests
 * then look at the answers, the accounts, the clock and the web pages. A restart is the end of one
 * TestServer and the start of another with the same StoredSetup(), so whatever the second one
 * still knows must have come from the folder. The tests of pages and handlers store nothing
 * between servers and use a default setup.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "server/core/TestClient.h"
#include "support/Folder.h"

namespace {

// A state that no feature of the server knows, with a plain number and a list of messages, to show
// that a test's own type is also kept for an account.
struct TestState {
  int visits = 0;
  std::vector<CCItem> items;
  SAVED(TestState, visits, items)
};

class TestServerTest : public testing::Test {
 protected:
  TestServerTest() {
    GameData::Restart();
    GameData::Load();
  }
  TestServer::Setup StoredSetup() const { return {.folder = folder.path / "server"}; }

  Folder folder;
};

TEST_F(TestServerTest, AccountsAreStillThereAfterARestart) {
  CCLoginResponse first;
  {
    // The block destroys this server before the second one opens the same folder. The login answer
    // stays outside, because the second login needs its id and token.
    TestServer server(StoredSetup());
    const auto client = std::make_shared<TestClient>(server);
    first = client->LogIn();
    client->account->player.set_coin(1000);
    CCChangeUserNameRequest name;
    name.set_user_id(first.player().id());
    name.set_user_name("Wilma");
    client->SendToServer(name);
    CCBuyItemRequest purchase;
    for (auto* text : {purchase.mutable_user_id(), purchase.mutable_package_name(),
                       purchase.mutable_product_id(), purchase.mutable_token(), purchase.mutable_payload()})
      *text = kIgnored;
    purchase.set_type(Var::ITEM_TYPE_CUE);
    purchase.set_id(1);
    purchase.set_num(1);
    client->SendToServer(purchase);
    auto& state = client->account->state<TestState>();
    state.visits = 7;
    state.items.emplace_back().set_num(12);
    client->SendToServer(CCGetFriendAddRequestsRequest());  // after any message, the server saves its data
  }
  TestServer server(StoredSetup());
  const auto client = std::make_shared<TestClient>(server);
  const auto again = client->LogIn(first);
  EXPECT_EQ(again.token_state(), Var::TOKEN_STATE_VALID);
  EXPECT_EQ(again.player().name(), "Wilma");
  // The test doesn't depend on the price: fewer than the 1000 coins set above means that the
  // payment was kept, too.
  EXPECT_LT(again.player().coin(), 1000);
  EXPECT_EQ(again.player().asset_data().cues_size(), 2) << "the first cue and the bought cue";
  ASSERT_TRUE(client->account);
  EXPECT_EQ(client->account->state<TestState>().visits, 7);
  EXPECT_EQ(client->account->state<TestState>().items.at(0).num(), 12);
}

/// Tests one server, the same server after a restart, and a second server. A login with another player's id
/// must fail, too.
TEST_F(TestServerTest, TwoPlayersNeverShareAnAccount) {
  // Lives across all three runs, so an id that is given out again after a restart fails the
  // insertion. The runs make 3 * 3 = 9 logins.
  std::set<std::string> ids;
  CCLoginResponse first;
  for (int run = 0; run < 3; ++run) {
    TestServer server(StoredSetup());
    for (int i = 0; i < 3; ++i) {
      first = std::make_shared<TestClient>(server)->LogIn();
      EXPECT_TRUE(ids.insert(first.player().id()).second) << first.player().id();
    }
    // `first` now contains the latest login.
    first.set_token("guessed");
    // A new client, whose account can only be set by the refused login itself.
    const auto thief = std::make_shared<TestClient>(server);
    const auto refused = thief->LogIn(first);
    EXPECT_EQ(refused.token_state(), Var::TOKEN_STATE_INVALID);
    EXPECT_FALSE(refused.has_player());
    EXPECT_FALSE(thief->account);
  }
  for (const std::string& id : {std::string("../evil"), std::string(300, 'a')}) {  // not usable as file names
    TestServer server(StoredSetup());
    first.mutable_player()->set_id(id);
    const auto stranger = std::make_shared<TestClient>(server);
    EXPECT_EQ(stranger->LogIn(first).status().status(), Var::STATUS_ERROR);
    EXPECT_FALSE(stranger->account);
  }
  TestServer elsewhere({.folder = folder.path / "elsewhere"});
  EXPECT_FALSE(ids.contains(std::make_shared<TestClient>(elsewhere)->LogIn().player().id()));
}

TEST_F(TestServerTest, AJumpOfTheClockReportsEachNewDayAndTheClockNeverGoesBack) {
  std::vector<int64_t> days, weeks;
  const auto listen = [&](TestServer& server) {
    server.on<NewDay>([&](NewDay& event) { days.push_back(event.day); });
    server.on<NewWeek>([&](NewWeek& event) { weeks.push_back(event.week); });
  };
  int64_t today = 0;
  {
    TestServer server(StoredSetup());
    listen(server);
    today = server.clock.Day();
    bool done = false;
    // Due five minutes into the jump of a whole day: a jump must also run what was planned for the
    // time that it skips.
    server.clock.At(server.Now() + 5 * ServerClock::kMinute, [&] { done = true; });
    server.JumpAhead(ServerClock::kDay);
    EXPECT_TRUE(done);
    EXPECT_EQ(server.clock.Day(), today + 1);
    EXPECT_EQ(days, std::vector{today + 1});
    server.JumpAhead(7 * ServerClock::kDay);
    // 1 + 7 days: the long jump must report its seven days one by one, not as a single change.
    EXPECT_EQ(days.size(), 8u);
    EXPECT_GE(weeks.size(), 1u);  // eight days contain one or two Mondays
    EXPECT_LE(weeks.size(), 2u);
  }
  TestServer server(StoredSetup());
  // The computer's clock is still at `today`, so the new server must have got the eight days from
  // the folder.
  EXPECT_EQ(server.clock.Day(), today + 8);
}

TEST_F(TestServerTest, PagesAnswerPathsBelowThemAndDownloadsCannotLeaveTheirFolder) {
  TestServer server;
  server.AddPage("/faces/small", [](const TestServer::WebRequest& visit) {
    return TestServer::WebPage{visit.method + visit.body};
  });
  EXPECT_EQ(server.GetPage({"POST", "/faces/small/7?x=1", "!"}).body, "POST!");
  EXPECT_EQ(server.GetPage({"GET", "/faces", ""}).status, 404);
  EXPECT_EQ(server.GetPage({"GET", "/tables/Exp.txt", ""}).status, 200);
  // %2F is an encoded slash, so the third path also means a step out of the folder. The last two
  // paths don't even begin with a slash.
  for (const char* path :
       {"/tables/", "/tables/..", "/tables/..%2Fsounds.txt", "/tables/../sounds.txt", "", "x"})
    EXPECT_EQ(server.GetPage({"GET", path, ""}).status, 404) << path;
}

TEST_F(TestServerTest, TwoFeaturesCannotHandleTheSameMessage) {
  TestServer server;
  // The server's own features already handle this message, so the second handler is refused when
  // it is added, before any message arrives.
  EXPECT_THROW(server.Handle<CCSpinRequest>([](auto&, auto&) {}), std::logic_error);
  EXPECT_THROW(server.AddPayout(Var::REWARD_TYPE_AD, {}), std::logic_error);
}

}  // namespace
