/*
 * Plays through the event centre as a logged-in guest, with its daily tasks, win rewards, running
 * events and hamper cards, then checks a festival's dates. The fixture's helpers send a request
 * and return the last answer of the matching type, while `Win` raises the end of a match directly
 * in the server. Tests change the state with `Execute` or let a day pass with `Later`, then ask
 * again. Steps within a test build on each other, so their order matters.
 */
#include <gtest/gtest.h>

#include <set>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/events/EventDailyTaskData.h"
#include "server/house/Guest.h"
#include "server/house/Season.h"

namespace {
constexpr int kCentre = Var::DAILY_EVENT_ID;

class EventsTest : public testing::Test {
 protected:
  EventsTest() {
    GameData::Restart();
    GameData::Load();
    // Pauses become 0 ms long, but their calls still wait in the clock's queue until it runs.
    server.clock.pace = 0;
    guest->LogIn();
    guest->account->player.set_gem(100);
  }
  /// The event centre's entry in the list of activities.
  CCActivityItem List() {
    guest->SendToServer(CCGetActivityReqeust());
    const auto list = guest->Last<CCGetActivityResponse>();
    for (const auto& item : list.activity_items())
      if (item.activity_id() == kCentre) return item;
    // Without an entry for the centre, callers get an empty one, which has no tasks.
    return {};
  }
  std::vector<int> Tasks() {
    std::vector<int> ids;
    const auto item = List();
    for (const auto& task : item.com_activity_data().com_daily_act_data().items()) ids.push_back(task.id());
    return ids;
  }
  CCHandleActivityContentResponse Collect(int id) {
    CCHandleActivityContentRequest request;
    request.set_activity_id(kCentre);
    request.set_type(Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD);
    request.add_target_ids(id);
    guest->SendToServer(request);
    return guest->Last<CCHandleActivityContentResponse>();
  }
  CCDailyWinReward Win() {
    CCWinResponse answer;
    // The null opponent stands for the computer. Features write the reward into `answer` through
    // the event's reference, and `Run` then makes the calls that are due.
    server.Raise(
        MatchOver{.account = *guest->account, .opponent = {}, .mode = 1, .won = true, .answer = answer});
    server.Run();
    return answer.daily_win_reward();
  }
  CCGetHamperResponse Hamper(int type = Var::GET_HAMPER_TYPE_OPEN_BOX) {
    CCGetHamperRequest request;
    request.set_type(type);
    request.set_activity_id(kCentre);
    guest->SendToServer(request);
    return guest->Last<CCGetHamperResponse>();
  }
  CCHandleHamperResponse Card(int type = Var::HANDLE_HAMPER_TYPE_OPEN) {
    CCHandleHamperRequest request;
    request.set_type(type);
    request.set_activity_id(kCentre);
    guest->SendToServer(request);
    return guest->Last<CCHandleHamperResponse>();
  }
  int64_t Vouchers() { return guest->account->Goods(Var::ITEM_TYPE_HAMPER_COIN); }

  // Must be declared before the guest, which is built from it. Members are destroyed in reverse
  // order, so the guest goes first.
  TestServer server{TestServer::Setup{.folder = {}, .seed = 3}};
  std::shared_ptr<Guest> guest = std::make_shared<Guest>(server);
};

TEST_F(EventsTest, ATaskIsCollectedOnceAndOnlyWhenDone) {
  auto tasks = Tasks();
  ASSERT_EQ(tasks.size(), 3);
  EXPECT_NE(Collect(tasks[0]).result(), Var::RESULT_OK);
  server.Execute("tasks done");
  const auto answer = Collect(tasks[0]);
  EXPECT_EQ(answer.result(), Var::RESULT_OK);
  EXPECT_EQ(answer.items_size(), 1);
  EXPECT_TRUE(answer.com_act_valid());
  EXPECT_EQ(answer.com_activity_data().com_daily_act_data().items_size(), 2) << "the list without it";
  EXPECT_NE(Collect(tasks[0]).result(), Var::RESULT_OK);
  EXPECT_EQ(Tasks().size(), 2);

  // After tasks[0] was collected, tasks[1] stands at index 0 and tasks[2] at index 1. The
  // replacement must appear at index 0, and swapping it as well is refused.
  CCRefreshComDailyActContentRequest swap;
  swap.set_activity_id(kCentre);
  swap.set_content_id(tasks[1]);
  guest->SendToServer(swap);
  const auto swapped = guest->Last<CCRefreshComDailyActContentResponse>();
  ASSERT_EQ(swapped.result(), Var::RESULT_OK);
  const auto& other = swapped.com_daily_act_data().items(0);
  EXPECT_EQ(swapped.com_daily_act_data().items(1).id(), tasks[2]) << "in the old one's place";
  EXPECT_EQ(swapped.content_data_item().id(), other.id());
  swap.set_content_id(other.id());
  guest->SendToServer(swap);
  EXPECT_NE(guest->Last<CCRefreshComDailyActContentResponse>().result(), Var::RESULT_OK) << "once";

  server.Later(ServerClock::kDay);
  guest = std::make_shared<Guest>(server);
  guest->LogIn();
  EXPECT_EQ(Tasks().size(), 3);
}

/// Otherwise the player could collect its reward again at once.
TEST_F(EventsTest, ACollectedTaskDoesNotComeBackTheSameDay) {
  for (int day = 0; day < 20; ++day) {
    const auto tasks = Tasks();
    ASSERT_EQ(tasks.size(), 3);
    // Runs before the swap, so only tasks of the old list are done. A replacement that could be
    // collected would have to be one of those two, coming back with its finished progress.
    server.Execute("tasks done");
    Collect(tasks[0]);
    Collect(tasks[1]);
    CCRefreshComDailyActContentRequest swap;
    swap.set_activity_id(kCentre);
    swap.set_content_id(tasks[2]);
    guest->SendToServer(swap);
    const auto swapped = guest->Last<CCRefreshComDailyActContentResponse>().content_data_item();
    EXPECT_FALSE(swapped.rewarded());
    EXPECT_NE(Collect(swapped.id()).result(), Var::RESULT_OK);
    server.Later(ServerClock::kDay);
    guest->LogIn();
  }
}

TEST_F(EventsTest, EverySecondWinBringsVouchersAndTheTiersTheirSteps) {
  const auto first = Win();
  EXPECT_EQ(first.win_times(), 1);
  EXPECT_EQ(first.items_size(), 0);
  const auto second = Win();
  ASSERT_EQ(second.items_size(), 1);
  EXPECT_EQ(second.items(0).type(), Var::ITEM_TYPE_HAMPER_COIN);
  // The guest had no vouchers before, so the new total equals the gain.
  EXPECT_EQ(second.goods().items(0).num(), second.items(0).num());
  EXPECT_EQ(List().com_activity_data().com_daily_act_data().win_times(), 2);
  int steps = 0;
  // Direct answers also arrive under 371, so the type and the single item pick out the rewards of
  // the tiers.
  for (const auto& body : guest->heard[371]) {
    CCHandleActivityContentResponse push;
    push.ParseFromString(body);
    steps += push.type() == Var::HANDLE_ACTIVITY_CONTENT_GET_REWARD && push.items_size() == 1;
  }
  EXPECT_EQ(steps, 2) << "for one win, and for two";
}

TEST_F(EventsTest, TheAnnouncedEventTakesThePlaceOfTheOneThatEnds) {
  // With A and B running and C announced, C starts when A ends and has A's type. Afterwards the
  // list reads B, C: the remaining event moves to the front.
  const auto events = List().com_activity_data().com_com_act_data();
  ASSERT_EQ(events.items_size(), 2);
  ASSERT_EQ(events.next_items_size(), 1);
  EXPECT_EQ(events.next_items(0).start_time(), events.items(0).end_time());
  EXPECT_EQ(events.next_items(0).type_type(), events.items(0).type_type());
  EXPECT_NE(events.items(0).type_type(), events.items(1).type_type());
  server.Execute("event next");
  const auto later = List().com_activity_data().com_com_act_data();
  EXPECT_EQ(later.items(0).type_id(), events.items(1).type_id());
  EXPECT_EQ(later.items(1).type_id(), events.next_items(0).type_id());
}

TEST_F(EventsTest, AHamperToItsNinthCard) {
  ASSERT_EQ(Hamper().result(), Var::RESULT_OK) << "the first one is a present";
  int resets = 0;
  for (; resets < 2; ++resets) EXPECT_EQ(Card(Var::HANDLE_HAMPER_TYPE_REFRESH).result(), Var::RESULT_OK);
  EXPECT_EQ(guest->account->player.gem(), 97);
  server.Execute("card 400 3");
  int64_t gems = 97, bet = 1;
  std::set<int> places;
  for (int card = 0; card < 9; ++card) {
    // Asked before the card is opened, because the answer to `Card` already describes the state
    // after it.
    const auto costs = Hamper(Var::GET_HAMPER_TYPE_SYNC).open_cost().num();
    const auto answer = Card();
    ASSERT_EQ(answer.result(), Var::RESULT_OK);
    gems -= costs;
    ASSERT_EQ(answer.hamper().step(), card + 1);
    const auto& shown = answer.hamper().items(card);
    places.insert(shown.loc_id());
    const auto& prize = answer.item().item();
    // A bet multiplies the next prize, and bets in a row multiply each other: 2, then 3, turn a
    // shown 5 into 30. Any other prize sets the factor back to 1.
    if (prize.type() == Var::ITEM_TYPE_CHMS_HAMPER_BET) {
      bet *= prize.num();
    } else {
      if (prize.type() == shown.item().type()) {
        EXPECT_EQ(prize.num(), shown.item().num() * bet);
      }
      if (prize.type() == Var::ITEM_TYPE_GEM) gems += prize.num();
      bet = 1;
    }
    EXPECT_EQ(answer.player().gem(), gems);
  }
  EXPECT_EQ(places.size(), 9);
  EXPECT_NE(Card().result(), Var::RESULT_OK) << "there are nine";
}

TEST_F(EventsTest, AnUntouchedHamperIsGivenBackAndATouchedOneForfeited) {
  // The first hamper is free. Once it is dropped, there is none to sync and no voucher to pay for
  // another. A hamper costs 60, so 130 becomes 70. Asking again returns the same untouched hamper
  // without a charge, but after one opened card it buys a new one, and 70 becomes 10.
  Hamper();
  Card(Var::HANDLE_HAMPER_TYPE_DROP);
  EXPECT_NE(Hamper(Var::GET_HAMPER_TYPE_SYNC).result(), Var::RESULT_OK);
  EXPECT_EQ(Hamper().result(), Var::RESULT_ERR_METRAIL_NOT_EH);
  server.Execute("vouchers 130");
  const auto one = Hamper();
  EXPECT_EQ(Vouchers(), 70);
  EXPECT_EQ(Hamper().hamper().SerializeAsString(), one.hamper().SerializeAsString()) << "lost on the way";
  EXPECT_EQ(Vouchers(), 70);
  Card();
  EXPECT_EQ(Hamper().hamper().step(), 0);
  EXPECT_EQ(Vouchers(), 10);
}

TEST(SeasonTest, ByDate) {
  constexpr int64_t kDay = 86400000, kDec1 = 1796083200000;  // 2026
  // The season includes the first millisecond of December and ends after 31 days. On day 33, 3
  // January, `ByDate` still finds it although `Runs` is false.
  const Season winter = Season::ByDate(Var::CUR_FESTIVAL_ACTIVITY_ID, kDec1);
  EXPECT_TRUE(winter.Runs(kDec1));
  EXPECT_FALSE(winter.Runs(kDec1 - 1));
  EXPECT_TRUE(winter.Runs(kDec1 + 31 * kDay - 1));
  EXPECT_EQ(Season::ByDate(Var::CUR_FESTIVAL_ACTIVITY_ID, kDec1 + 33 * kDay), winter)
      << "one still exchanges";
  EXPECT_FALSE(winter.Runs(kDec1 + 33 * kDay));
}
}  // namespace
