/*
 * Checks the event centre (daily tasks, win rewards, timed events and card hampers) and the dates
 * of the winter festival against a server that the fixture itself owns. The fixture logs in one
 * client; its helpers send a request and at once read the newest answer of the matching type, so
 * they rely on the answer having arrived by then. Tests move the server along with console
 * commands, events raised by hand and jumps of the clock. What the player owns is read partly from
 * the answers and partly straight from the account on the server.
 */
#include <gtest/gtest.h>

#include <set>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "server/core/Season.h"
#include "server/core/TestClient.h"

namespace {
constexpr int kEventCentreId = Var::DAILY_EVENT_ID;
constexpr int kHamperPrice = 60;  // vouchers

class EventsTest : public testing::Test {
 protected:
  // The members at the end of the class are constructed before this body runs, so server and
  // client exist already when the game data is loaded. Login must come before the gems are set,
  // because `account` is used directly. The hamper test counts from exactly these 100 gems.
  EventsTest() {
    GameData::Restart();
    GameData::Load();
    server.clock.pauseFactor = 0;
    client->LogIn();
    client->account->player.set_gem(100);
  }
  /// The event centre's entry in the list of activities.
  CCActivityItem CentreEntry() {
    client->SendToServer(CCGetActivityReqeust());
    const auto list = client->Last<CCGetActivityResponse>();
    for (const auto& item : list.activity_items())
      if (item.activity_id() == kEventCentreId) return item;
    // An empty item has no tasks, so `TaskIds` then returns an empty list and the size checks of
    // the tests fail cleanly.
    return {};
  }
  // Keeps the server's order, because the tests use the index of a task to predict its position
  // after another one was collected or replaced.
  std::vector<int> TaskIds() {
    std::vector<int> ids;
    const auto item = CentreEntry();
    for (const auto& task : item.com_activity_data().com_daily_act_data().items()) ids.push_back(task.id());
    return ids;
  }
  CCHandleActivityContentResponse CollectTask(int id) {
    CCHandleActivityContentRequest request;
    request.set_activity_id(kEventCentreId);
    request.set_type(Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD);
    request.add_target_ids(id);
    client->SendToServer(request);
    return client->Last<CCHandleActivityContentResponse>();
  }
  // Raises the end of a match without playing one: no room is opened and no fee is paid. The event
  // holds only a reference to `answer`, so the listeners fill in the local variable, which must
  // live until it is read below.
  CCDailyWinReward WinMatch() {
    CCWinResponse answer;
    server.Raise(
        MatchOver{.account = *client->account, .opponent = {}, .mode = 1, .won = true, .answer = answer});
    // Rewards that the server sends after the result of the match need this call; without it they
    // might not have arrived when the test counts them.
    server.RunDueCalls();
    return answer.daily_win_reward();
  }
  // The default type opens a hamper, or returns the current one if no card is turned yet.
  // GET_HAMPER_TYPE_SYNC only asks for the open hamper and fails if there is none.
  CCGetHamperResponse RequestHamper(int type = Var::GET_HAMPER_TYPE_OPEN_BOX) {
    CCGetHamperRequest request;
    request.set_type(type);
    request.set_activity_id(kEventCentreId);
    client->SendToServer(request);
    return client->Last<CCGetHamperResponse>();
  }
  /// Turns a card, or does something else with the current hamper.
  CCHandleHamperResponse HandleHamper(int type = Var::HANDLE_HAMPER_TYPE_OPEN) {
    CCHandleHamperRequest request;
    request.set_type(type);
    request.set_activity_id(kEventCentreId);
    client->SendToServer(request);
    return client->Last<CCHandleHamperResponse>();
  }
  int64_t Vouchers() { return client->account->Goods(Var::ITEM_TYPE_HAMPER_COIN); }

  TestServer server{TestServer::Setup{.folder = {}, .seed = 3}};  // any seed, but always the same
  // Must stay below `server`: the client is constructed from it, and members are destroyed in
  // reverse order, so the fixture lets go of the client first.
  std::shared_ptr<TestClient> client = std::make_shared<TestClient>(server);
};

TEST_F(EventsTest, ATaskCanBeCollectedOnceWhenItIsDone) {
  auto tasks = TaskIds();
  ASSERT_EQ(tasks.size(), 3);
  // The task isn't done yet, so its reward must be refused. The same call succeeds after the
  // command below.
  EXPECT_NE(CollectTask(tasks[0]).result(), Var::RESULT_OK);
  server.Execute("tasks done");
  const auto answer = CollectTask(tasks[0]);
  EXPECT_EQ(answer.result(), Var::RESULT_OK);
  EXPECT_EQ(answer.items_size(), 1);
  EXPECT_TRUE(answer.com_act_valid());
  EXPECT_EQ(answer.com_activity_data().com_daily_act_data().items_size(), 2)
      << "the collected task has left the list";
  EXPECT_NE(CollectTask(tasks[0]).result(), Var::RESULT_OK);
  EXPECT_EQ(TaskIds().size(), 2);

  // The list now holds tasks[1] and tasks[2]. Replacing tasks[1] must therefore put the new task
  // at index 0 and leave tasks[2] at index 1.
  CCRefreshComDailyActContentRequest replacement;
  replacement.set_activity_id(kEventCentreId);
  replacement.set_content_id(tasks[1]);
  client->SendToServer(replacement);
  const auto replaced = client->Last<CCRefreshComDailyActContentResponse>();
  ASSERT_EQ(replaced.result(), Var::RESULT_OK);
  const auto& newTask = replaced.com_daily_act_data().items(0);
  EXPECT_EQ(replaced.com_daily_act_data().items(1).id(), tasks[2])
      << "the new task must have the position of the old one";
  EXPECT_EQ(replaced.content_data_item().id(), newTask.id());
  // Uses the id of the new task, so the server has to remember that this place in the list was
  // already replaced; checking the old id wouldn't be enough.
  replacement.set_content_id(newTask.id());
  client->SendToServer(replacement);
  EXPECT_NE(client->Last<CCRefreshComDailyActContentResponse>().result(), Var::RESULT_OK)
      << "a task can be replaced only once";

  server.JumpAhead(ServerClock::kDay);
  EXPECT_EQ(TaskIds().size(), 3) << "a new day must bring new tasks";
}

/// If a collected task returned, the player could collect its reward again at once.
TEST_F(EventsTest, ACollectedTaskDoesNotReturnOnTheSameDay) {
  for (int day = 0; day < 20; ++day) {  // many days, because the tasks are random
    const auto tasks = TaskIds();
    ASSERT_EQ(tasks.size(), 3);
    server.Execute("tasks done");
    // With two of the three tasks collected, the replacement for the third is drawn while both
    // could wrongly be chosen again.
    CollectTask(tasks[0]);
    CollectTask(tasks[1]);
    CCRefreshComDailyActContentRequest replacement;
    replacement.set_activity_id(kEventCentreId);
    replacement.set_content_id(tasks[2]);
    client->SendToServer(replacement);
    const auto replaced = client->Last<CCRefreshComDailyActContentResponse>().content_data_item();
    EXPECT_FALSE(replaced.rewarded());
    // The old task was done, but its replacement must start from zero. A refusal shows that the
    // new task has taken over neither the completed state nor a reward.
    EXPECT_NE(CollectTask(replaced.id()).result(), Var::RESULT_OK);
    // Brings three new tasks, which the size check at the start of the next round needs.
    server.JumpAhead(ServerClock::kDay);
  }
}

TEST_F(EventsTest, EverySecondWinGivesVouchers) {
  // The count goes from 1 to 2 with these two wins, and only the second one carries vouchers in
  // the answer itself.
  const auto first = WinMatch();
  EXPECT_EQ(first.win_times(), 1);
  EXPECT_EQ(first.items_size(), 0);
  const auto second = WinMatch();
  ASSERT_EQ(second.items_size(), 1);
  EXPECT_EQ(second.items(0).type(), Var::ITEM_TYPE_HAMPER_COIN);
  EXPECT_EQ(second.goods().items(0).num(), second.items(0).num());
  EXPECT_EQ(CentreEntry().com_activity_data().com_daily_act_data().win_times(), 2);
  // Some wins of a day also give a reward of their own, which the server sends after the result of the match.
  int rewards = 0;
  // `received` holds the serialized messages, so each one has to be parsed. This test collects no
  // task, so a message of this type can't be the answer to a request of its own.
  for (const auto& body : client->received[CodeOf<CCHandleActivityContentResponse>]) {
    CCHandleActivityContentResponse push;
    push.ParseFromString(body);
    // The condition adds 1 when it is true. Messages of another type or without exactly one item
    // don't count as a reward.
    rewards += push.type() == Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD && push.items_size() == 1;
  }
  EXPECT_EQ(rewards, 2) << "the first and the second win of the day have a reward";
}

/// Two events always run at the same time. The first in the list ends first, and the announced event replaces
/// it.
TEST_F(EventsTest, TheAnnouncedEventReplacesTheOneThatEnds) {
  const auto events = CentreEntry().com_activity_data().com_com_act_data();
  ASSERT_EQ(events.items_size(), 2);
  ASSERT_EQ(events.next_items_size(), 1);
  // Let A and B run and C be announced. C starts when A ends and has A's `type_type`, so the list
  // changes from A, B to B, C and the two running events still differ in `type_type`.
  EXPECT_EQ(events.next_items(0).start_time(), events.items(0).end_time());
  EXPECT_EQ(events.next_items(0).type_type(), events.items(0).type_type());
  EXPECT_NE(events.items(0).type_type(), events.items(1).type_type());
  server.Execute("event next");
  const auto later = CentreEntry().com_activity_data().com_com_act_data();
  EXPECT_EQ(later.items(0).type_id(), events.items(1).type_id());
  EXPECT_EQ(later.items(1).type_id(), events.next_items(0).type_id());
}

TEST_F(EventsTest, AHamperHasNineCards) {
  ASSERT_EQ(RequestHamper().result(), Var::RESULT_OK) << "the first hamper is free";
  for (int reset = 0; reset < 2; ++reset)
    EXPECT_EQ(HandleHamper(Var::HANDLE_HAMPER_TYPE_REFRESH).result(), Var::RESULT_OK);
  // Expected balance, kept by hand next to the server's: 100 - 1 - 2 = 97 before the first card.
  // `multiplier` is the factor for the next real prize.
  int64_t gems = 100 - 1 - 2, multiplier = 1;
  EXPECT_EQ(client->account->player.gem(), gems) << "new cards cost 1 gem, then 2 gems";
  server.Execute("card 400 3");  // type 400, a multiplier: the next card triples the prize after it
  std::set<int> positions;
  for (int card = 0; card < 9; ++card) {
    // The price has to be read before the card is turned, because afterwards the hamper describes
    // the next card.
    const auto price = RequestHamper(Var::GET_HAMPER_TYPE_SYNC).open_cost().num();
    const auto answer = HandleHamper();
    ASSERT_EQ(answer.result(), Var::RESULT_OK);
    gems -= price;
    ASSERT_EQ(answer.hamper().step(), card + 1);
    // The cards are listed in the order in which they were turned, so the newest one has the index
    // `card`. Its place on the table is `loc_id`, and the set proves that all nine places differ.
    const auto& shown = answer.hamper().items(card);
    positions.insert(shown.loc_id());
    const auto& prize = answer.item().item();
    if (prize.type() == Var::ITEM_TYPE_CHMS_HAMPER_BET) {
      // Multipliers in a row add up as a product: a 3 followed by a 2 makes the next prize six
      // times as large.
      multiplier *= prize.num();
    } else {
      // The card "random cue" gives a cue or piece coins, so its amount can't be compared.
      if (prize.type() == shown.item().type()) {
        // `shown` has the amount printed on the card, `prize` what the player receives. With a
        // multiplier of 3, a card that shows 10 gives 30.
        EXPECT_EQ(prize.num(), shown.item().num() * multiplier);
      }
      // Cards are paid for in gems and can also give gems, so both must enter the expected
      // balance.
      if (prize.type() == Var::ITEM_TYPE_GEM) gems += prize.num();
      // A multiplier is used up by the first real prize after it.
      multiplier = 1;
    }
    EXPECT_EQ(answer.player().gem(), gems);
  }
  EXPECT_EQ(positions.size(), 9);
  EXPECT_NE(HandleHamper().result(), Var::RESULT_OK) << "all nine cards are turned";
}

TEST_F(EventsTest, OnlyAHamperWithoutTurnedCardsIsKept) {
  RequestHamper();  // the free hamper
  HandleHamper(Var::HANDLE_HAMPER_TYPE_DROP);
  // Now no hamper is open, and the player has no vouchers for a new hamper.
  EXPECT_NE(RequestHamper(Var::GET_HAMPER_TYPE_SYNC).result(), Var::RESULT_OK);
  EXPECT_EQ(RequestHamper().result(), Var::RESULT_ERR_METRAIL_NOT_EH);
  // Enough for two hampers and a rest: 130 vouchers become 70 with the first hamper, stay 70 when
  // the request is repeated, and fall to 10 with the second.
  server.Execute(fmt::format("vouchers {}", 2 * kHamperPrice + 10));
  const auto untouched = RequestHamper();
  EXPECT_EQ(Vouchers(), kHamperPrice + 10);
  EXPECT_EQ(RequestHamper().hamper().SerializeAsString(), untouched.hamper().SerializeAsString())
      << "a repeated request must return the same hamper, because the first answer may be lost";
  EXPECT_EQ(Vouchers(), kHamperPrice + 10);
  HandleHamper();  // turns a card, so the next request pays for a new hamper
  // Step 0 means that no card of this hamper is turned, so it is a new one and not the hamper from
  // above.
  EXPECT_EQ(RequestHamper().hamper().step(), 0);
  EXPECT_EQ(Vouchers(), 10);
}

// Needs neither server nor client, because a season is computed from a time alone.
TEST(SeasonTest, TheWinterFestivalTakesAllOfDecember) {
  constexpr int64_t kDay = 86400000, kDec1 = 1796083200000;  // December 1, 2026
  const Season winter = Season::ByDate(Var::CUR_FESTIVAL_ACTIVITY_ID, kDec1);
  EXPECT_TRUE(winter.IsRunning(kDec1));
  // The start belongs to the festival and the end doesn't: December has 31 days, so kDec1 + 31 *
  // kDay would already be January 1.
  EXPECT_FALSE(winter.IsRunning(kDec1 - 1));
  EXPECT_TRUE(winter.IsRunning(kDec1 + 31 * kDay - 1)) << "the last moment of December";
  // 33 days after December 1 is January 3. `ByDate` still returns the same season there, although
  // `IsRunning` is false, so the two answer different questions.
  EXPECT_EQ(Season::ByDate(Var::CUR_FESTIVAL_ACTIVITY_ID, kDec1 + 33 * kDay), winter)
      << "in the first week of January, letters can still be exchanged for prizes";
  EXPECT_FALSE(winter.IsRunning(kDec1 + 33 * kDay));
}
}  // namespace
