/*
 * Tests the event centre from its data to its screens: tiers of daily wins, running and coming
 * events, daily tasks, and the hamper with its cards. Server messages are built by hand and
 * applied to `EventModel::State()` or given to a module, and the tests then read the model or the
 * visible page. Tests with `EventCentre` need no screens; those with `EventScreens` open dialogs
 * and let time pass on a stage. The state, the tables and the managers are shared, so the order
 * matters: a list is applied before the page or module that uses it is opened.
 */
#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "core/time/TimeUtil.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/PackRewardDlgCtr.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "events/EventScreens.h"
#include "events/centre/EventModule.h"
#include "events/centre/EventView.h"
#include "events/centre/VsResultOfEvent.h"
#include "events/hamper/HamperModule.h"
#include "events/hamper/HamperView.h"
#include "net/NetMgr.h"
#include "proto/Messages.h"
#include "proto/poolproto.h"
#include "ui/FoundMatch.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr int kTask = 10001, kOtherTask = 10002;  // daily tasks

// Starts each test with newly loaded game data, because some tests replace the rows of shared
// tables.
class EventCentre : public testing::Test {
 protected:
  EventCentre() {
    GameData::Restart();
    GameData::Load();
  }
  static void Fill(CCComComActTypeDataItem& event, int id, int type, int64_t endsIn) {
    event.set_type_id(id);
    event.set_type_type(type);
    // `endsIn` is in milliseconds from now, by the server's clock, which can differ from the clock
    // of the device.
    event.set_end_time(TimeUtil::CurrentTimeMills_Server() + endsIn);
  }
};

TEST_F(EventCentre, WinsFillTheTiersInOrder) {
  struct Case {
    int wins;
    const char* name;
    // These count from the first win of the day, not from the start of the tier. At 6 wins, tier 2
    // has the fraction (6 - 3) / (9 - 3) = 0.5.
    int base, progress, max;  // numbers of wins
    float fraction;
  };
  const Case cases[] = {{0, "Tier 1", 0, 0, 3, 0},    {2, "Tier 1", 0, 2, 3, 2 / 3.f},
                        {3, "Tier 2", 3, 3, 9, 0},  // tier 1 is full: tier 2 begins
                        {6, "Tier 2", 3, 6, 9, 0.5f}, {66, "Tier 5", 45, 66, 66, 1},
                        {80, "Tier 5", 45, 66, 66, 1}};
  for (const Case& expected : cases) {
    SCOPED_TRACE(std::to_string(expected.wins) + " wins");
    const TierModel tier = TierModel::Current(expected.wins);
    // `data` is null if there is no tier, so it must be checked before the name is read.
    ASSERT_TRUE(tier.data);
    EXPECT_EQ(tier.data->m_Name, expected.name);
    EXPECT_EQ(std::tuple(tier.BaseProgress, tier.Progress, tier.MaxProgress),
              std::tuple(expected.base, expected.progress, expected.max));
    EXPECT_FLOAT_EQ(tier.Fraction(), expected.fraction);
  }
  // With 4 wins, the first tier, which ends at 3, is full. The third one begins at 9 and must be
  // at 0, not below it.
  EXPECT_EQ(TierModel::AllTiers(4)[0].Fraction(), 1);
  EXPECT_EQ(TierModel::AllTiers(4)[2].Fraction(), 0);
}

TEST_F(EventCentre, TiersOfAnotherTableCanBeEmptyOrMissing) {
  auto rows = std::vector(EventDailyWinRewardData::Datas().begin(), EventDailyWinRewardData::Datas().end());
  for (auto& row : rows) row.m_TargetNum = 3;  // all tiers end at the third win
  EventDailyWinRewardData::Prepare(rows);
  EventDailyWinRewardData::Datas().Replace(rows);
  // The second tier now begins and ends at 3, so its fraction would be 0 / 0. It counts as full
  // even though there is only one win.
  EXPECT_EQ(TierModel::AllTiers(1)[1].Fraction(), 1) << "a tier that needs no wins is full";
  EventDailyWinRewardData::Datas().Replace({});
  EXPECT_FALSE(TierModel::Current(1).data);
}

TEST_F(EventCentre, ARefusedLikeGivesNoReward) {
  HamperModule module;
  module.Create({});
  CCEvaluatePlayerResponse liked;
  CCPraiseReward& reward = *liked.mutable_prs_reward();
  // The reward inside the message is marked as successful in both passes. Only the result of the
  // whole answer differs, and it must decide.
  reward.set_result(Var::RESULT_OK);
  reward.set_activity_id(Var::DAILY_EVENT_ID);
  auto& vouchers = *reward.mutable_goods()->add_items();
  vouchers.set_type(Var::ITEM_TYPE_HAMPER_COIN);
  vouchers.set_num(77);
  // The refusal comes first, so the 77 vouchers of the accepted answer can't be left over from an
  // earlier pass.
  for (const auto& [result, num] : {std::pair(Var::RESULT_ERR_OTHER, 0), std::pair(Var::RESULT_OK, 77)}) {
    liked.set_result(result);
    NetMgr::Instance().messages.Simulate(liked);
    EXPECT_EQ(ActivityState::Of(Var::DAILY_EVENT_ID).AmountOf(Var::ITEM_TYPE_HAMPER_COIN), num);
  }
}

/// An event is announced only if a running event of the same type ends soon.
TEST_F(EventCentre, TheNextEventIsAnnouncedOnTheLastDay) {
  constexpr int64_t kDayMs = 86400000;
  // One second more than a day, one second less, and then the right time with a type that differs
  // from that of the next event.
  for (const auto& [endsIn, type, isAnnounced] :
       {std::tuple(kDayMs + 1000, 1, false), std::tuple(kDayMs - 1000, 1, true),
        std::tuple(kDayMs - 1000, 2, false)}) {
    CCGetActivityResponse list;
    auto& item = *list.add_activity_items();
    item.set_activity_id(EventModel::kActivity);
    auto& events = *item.mutable_com_activity_data()->mutable_com_com_act_data();
    Fill(*events.add_items(), /*id=*/1, type, endsIn);
    // It has the type of the next event and ends in a second, so it would cause the announcement
    // in each pass if it were counted.
    Fill(*events.add_items(), /*id=*/99, /*type=*/1, 1000);  // an event that is missing in the game's tables
    Fill(*events.add_next_items(), /*id=*/2, /*type=*/1, 15 * kDayMs);  // the next event
    EventModel::State().Apply(list);
    EXPECT_EQ(EventModel::RunningEvents().size(), 1);
    EXPECT_EQ(!EventModel::ComingSoon().empty(), isAnnounced)
        << "the present event has type " << type << " and ends in " << endsIn << " ms";
  }
}

TEST_F(EventCentre, AClaimedTaskDisappearsWithoutANewList) {
  CCGetActivityResponse list;
  auto& item = *list.add_activity_items();
  item.set_activity_id(EventModel::kActivity);
  for (const int id : {kTask, kOtherTask})
    item.mutable_com_activity_data()->mutable_com_daily_act_data()->add_items()->set_id(id);
  // The list must come first: it says which tasks there are, and the answer below only marks one
  // of them as rewarded.
  EventModel::State().Apply(list);
  CCHandleActivityContentResponse paid;
  paid.set_activity_id(EventModel::kActivity);
  paid.add_content_data_items()->set_id(kTask);
  paid.mutable_content_data_items(0)->set_rewarded(true);
  EventModel::State().Apply(paid);
  ASSERT_EQ(EventModel::Tasks().size(), 1);
  EXPECT_EQ(EventModel::Tasks()[0].data->m_Id, kOtherTask);
}

TEST_F(EventCentre, TheStepOfAHamperIsLimitedToItsCards) {
  HamperGame game(HamperModule::kKind);
  CCGetHamperResponse answer;
  answer.mutable_hamper()->set_step(5);  // but the hamper has no cards
  game.ShowBoard(answer);
  // The step is limited to the number of cards, which is 0 here, although the server sent 5.
  EXPECT_EQ(game.Step(), 0);
}

/// Before the game offers a new hamper, it asks the server for an open one.
TEST_F(EventCentre, AHamperCanBeBoughtAfterARefusalWithoutAType) {
  CCGetActivityResponse list;
  auto& item = *list.add_activity_items();
  item.set_activity_id(EventModel::kActivity);
  item.add_com_cost_items()->set_activity_id(EventModel::kActivity);
  // The price of the hamper is listed under the name that its kind uses.
  item.mutable_com_cost_items(0)->set_target_name(HamperModule::kKind.priceName);
  EventModel::State().Apply(list);
  HamperGame game(HamperModule::kKind);
  bool hasOpened = false;
  game.Show([&] { hasOpened = true; });
  // `Show` waits for the server, so nothing may open before the answer.
  EXPECT_FALSE(hasOpened);
  CCGetHamperResponse refusal;
  refusal.set_result(Var::RESULT_ERR_INVALID);
  refusal.set_activity_id(EventModel::kActivity);
  // The refusal says that there is no open hamper to continue. It names no type, and must still
  // lead to the offer.
  game.ResponseGetHamper(refusal);
  EXPECT_TRUE(hasOpened);
}

TEST_F(EventCentre, OpeningTheEventsRequestsTasksOnlyIfTheirNextTimeIsUnknown) {
  int requests = 0;
  // The listener refers to `requests`, which is declared earlier and therefore outlives it.
  const Alive listener;
  NetMgr::Instance().onRequest.AddListener(listener,
                                           [&](int api) { requests += api == CodeOf<CCGetActivityReqeust>; });
  // Time of the next tasks: ms; 0: unknown. Only the first pass sends a request.
  for (const int64_t next : {0, 1000}) {
    CCGetActivityResponse list;
    list.add_activity_items()->set_activity_id(EventModel::kActivity);
    list.mutable_activity_items(0)->set_next_refresh_time(next);
    EventModel::State().Apply(list);
    EventModule().Show({});
    // The counter isn't reset between the passes: it becomes 1 in the first and must stay there in
    // the second, because 1000 counts as a known time.
    EXPECT_EQ(requests, 1) << "the next tasks arrive at " << next;
  }
}

TEST_F(EventScreens, PrizesAndRowsCanBePooled) {
  auto& pools = ObjectPoolManager::Instance();
  UIRewardItem* prize = pools.GetObject<UIRewardItem>();
  ASSERT_TRUE(prize);
  pools.Free(prize);
  EXPECT_FALSE(prize->node().activeSelf());
  // The freed prize must be handed out again, not a new one.
  EXPECT_EQ(pools.GetObject<UIRewardItem>(), prize);
  EXPECT_TRUE(pools.GetObject<UIEventItem>());
}

/// "Search": for an opponent. The match that follows would close the dialog with the reward too early.
TEST_F(EventScreens, ATaskRewardWaitsForTheEndOfTheSearch) {
  LoadDialogs();
  EventModule centre;
  centre.Collect(kTask);
  const auto paid = std::make_shared<CCHandleActivityContentResponse>();
  paid->set_activity_id(EventModel::kActivity);
  paid->add_content_data_items()->set_id(kTask);
  paid->mutable_content_data_items(0)->set_rewarded(true);
  paid->add_items()->set_num(600);
  const Alive search;
  // The search begins after the claim but before the answer, so the reward arrives while the
  // player is waiting for an opponent.
  FoundMatch::SetScreen(search);
  centre.HandleMessage("UpdateActivityContentResponse",
                       {std::shared_ptr<const CCHandleActivityContentResponse>(paid)});
  stage.seconds(2);
  // After the search, the same two seconds are enough for the dialog to appear. Its absence here
  // is therefore not just a delay.
  EXPECT_FALSE(DlgPanelCtr::Instance()->isVisible<UniverseDlgCtr>());
  FoundMatch::ClearScreen(search);
  stage.seconds(2);
  EXPECT_TRUE(DlgPanelCtr::Instance()->isVisible<UniverseDlgCtr>());
}

TEST_F(EventScreens, AClaimedTaskCannotBeClaimedAgainWhileItDisappears) {
  LoadDialogs();
  auto& waiting = Node::create("waiting", &UIMgr2D::Instance().node()).add<NetWaiting>();
  auto* centre = ModuleManager::Instance().CreateModule("EventModule");
  CCGetActivityResponse list;
  auto& item = *list.add_activity_items();
  item.set_activity_id(EventModel::kActivity);
  // This list says which tasks are shown. `task_data` below holds their progress, without which
  // the task couldn't be claimed.
  item.mutable_com_activity_data()->mutable_com_daily_act_data()->add_items()->set_id(kTask);
  item.mutable_task_data()->add_items()->set_id(kTask);
  item.mutable_task_data()->mutable_items(0)->set_progress(1000);
  EventModel::State().Apply(list);
  stage.show("events/EventView")->get<EventView>()->ShowIn(0.1f);
  stage.seconds(0.5f);
  stage.tap("daily/task0/claim");
  EXPECT_FALSE(waiting.CanOnBack()) << "the screen must be blocked until the server's answer";
  const auto paid = std::make_shared<CCHandleActivityContentResponse>();
  paid->set_activity_id(EventModel::kActivity);
  paid->add_content_data_items()->set_id(kTask);
  paid->mutable_content_data_items(0)->set_rewarded(true);
  centre->HandleMessage("UpdateActivityContentResponse",
                        {std::shared_ptr<const CCHandleActivityContentResponse>(paid)});
  // The row is still disappearing after such a short time, so the second tap can reach it.
  stage.seconds(0.1f);
  stage.tap("daily/task0/claim");
  // A second claim would block the screen again, so a free screen shows that nothing was sent.
  EXPECT_TRUE(waiting.CanOnBack()) << "the task was claimed again";
  // The manager outlives this test and would otherwise keep the module.
  ModuleManager::Instance().ReleaseModule(centre);
}

/// Returns a hamper with one turned card.
CCGetHamperResponse StartedHamper() {
  CCGetHamperResponse board;
  for (size_t i = 0; i < HamperView::kCards; ++i)
    board.mutable_hamper()->add_items()->mutable_item()->set_num(100);
  board.mutable_hamper()->set_step(1);
  return board;
}
/// Returns the server's answer when the player turns the next card of this hamper.
CCHandleHamperResponse NextCard(const CCGetHamperResponse& board) {
  CCHandleHamperResponse card;
  card.set_activity_id(HamperModule::kKind.activity);
  *card.mutable_hamper() = board.hamper();
  // The step counts the turned cards. The second card is turned now, so its item has index 1.
  card.mutable_hamper()->set_step(2);
  *card.mutable_item() = board.hamper().items(1);
  return card;
}

TEST_F(EventScreens, AHamperCardOpenedBeforeAMatchShowsItsRewardInTheMenu) {
  LoadDialogs();
  Node::create("waiting", &UIMgr2D::Instance().node()).add<NetWaiting>();
  HamperGame game(HamperModule::kKind);
  const CCGetHamperResponse board = StartedHamper();
  const CCHandleHamperResponse card = NextCard(board);
  // In the first pass the answer arrives before the match, and the views are hidden after 0.2 s of
  // the turn. In the second, the answer arrives during the match.
  for (const bool isTurning : {true, false}) {
    SCOPED_TRACE(isTurning ? "the card is turning" : "the server hasn't answered yet");
    game.ShowBoard(board);
    stage.seconds(1);
    DlgPanelCtr::Instance()->getIfLoaded<HamperView>("HamperView")->cards[0]->onClick();
    if (isTurning) game.ResponseHandleHamper(card);
    stage.seconds(0.2f);  // a card turns for 0.7 s
    UIMgr2D::Instance().HideAllViews();
    GameState::Instance().M_SceneState = SceneState::PLAY;
    if (!isTurning) game.ResponseHandleHamper(card);
    // Much longer than the turn of a card, so a dialog that is merely late would be noticed.
    stage.seconds(5);
    // This dialog shows a reward on the open board. After the match, `PackRewardDlgCtr` shows it instead.
    EXPECT_FALSE(DlgPanelCtr::Instance()->isVisible<OperationResponseDlgCtr>());
    // The reward was kept during the match and may appear now that the menu is back.
    GameState::Instance().M_SceneState = SceneState::MENU;
    stage.seconds(1);
    EXPECT_TRUE(DlgPanelCtr::Instance()->isVisible<PackRewardDlgCtr>());
    // The next pass must begin without the dialog of this one, or its check would succeed too
    // early.
    UIMgr2D::Instance().HideAllViews();
  }
}

TEST_F(EventScreens, AHamperCardSaysThatItsPrizeWasReplaced) {
  LoadDialogs();
  Node::create("waiting", &UIMgr2D::Instance().node()).add<NetWaiting>();
  HamperGame game(HamperModule::kKind);
  const CCGetHamperResponse board = StartedHamper();
  game.ShowBoard(board);
  stage.seconds(1);
  DlgPanelCtr::Instance()->getIfLoaded<HamperView>("HamperView")->cards[0]->onClick();
  CCHandleHamperResponse card = NextCard(board);
  // The player has turned a cue, but already has all cues of its class.
  card.mutable_item()->mutable_item()->set_old_type(Var::ITEM_TYPE_RANDOM_CUE_C);
  game.ResponseHandleHamper(card);
  stage.seconds(2);
  EXPECT_EQ(DlgPanelCtr::Instance()->get<OperationResponseDlgCtr>()->operation->text,
            Dsp::REWARD_DSP_INSTEAD);
}

TEST_F(EventScreens, AWinBannerEndsEvenIfItsTiersAreRemoved) {
  bool isComplete = false;
  auto* banner = stage.show("events/VsResultOfEvent")->get<VsResultOfEvent>();
  banner->ShowIn({.winsToday = 1}, [&] { isComplete = true; });
  // The banner has already started with the tiers of this table. Its callback must still run when
  // the rows are gone.
  EventDailyWinRewardData::Datas().Replace({});
  stage.seconds(8);
  EXPECT_TRUE(isComplete) << "the result page waits for the banner";
}

TEST_F(EventScreens, OutdatedTasksAreRequestedAgain) {
  TimeUtil::UpdateTimeGapMills(1'800'000'000'000);  // the server's clock differs from that of the device
  CCGetActivityResponse list;
  list.add_activity_items()->set_activity_id(EventModel::kActivity);
  // The tasks become outdated two seconds from now.
  list.mutable_activity_items(0)->set_next_refresh_time(TimeUtil::CurrentTimeMills_Server() + 2000);
  EventModel::State().Apply(list);
  int requests = 0;
  const Alive listener;
  NetMgr::Instance().onRequest.AddListener(listener, [&](int api) {
    requests += api == CodeOf<CCGetActivityReqeust>;
    // The answer still contains the outdated tasks.
    loop().atStepEnd(listener, [&] { EventModel::State().Apply(list); });
  });
  auto& loginState = GameData::Instance().netData.loginState;
  loginState = LoginState::SUCCESS;
  stage.show("events/EventView")->get<EventView>()->ShowIn(0.1f);
  // The first request follows after 2 s, and another one every 10 s.
  for (const int expected : {0, 1, 1, 2, 2, 3}) {
    EXPECT_EQ(requests, expected);
    stage.seconds(5);
  }
  loginState = LoginState::FAILED;
  // Two more requests would be due in this time if the page didn't look at the login state.
  stage.seconds(20);
  EXPECT_EQ(requests, 3) << "without a connection, the requests would wait and then be sent all at once";
}

TEST_F(EventScreens, TabsFollowTheLatestListFromTheServer) {
  // Sends a complete list that replaces the previous one. It sets no time for the next tasks, so
  // that time is unknown.
  const auto sendList = [](std::vector<int> running) {
    CCGetActivityResponse list;
    auto& item = *list.add_activity_items();
    item.set_activity_id(EventModel::kActivity);
    auto& activities = *item.mutable_com_activity_data();
    for (const int id : running) activities.mutable_com_com_act_data()->add_items()->set_type_id(id);
    activities.mutable_com_daily_act_data()->add_items()->set_id(kTask);
    EventModel::State().Apply(list);
  };
  sendList({1, 3});
  auto* page = stage.show("events/EventView")->get<EventView>();
  page->ShowIn(0.1f);
  stage.seconds(0.5f);
  const auto tabs = [page] {
    std::string names;
    for (auto* tab : page->tabParent->allBelow<EventTabBtn>())
      if (tab->node().activeSelf()) names += tab->nameLabel->text + "|";
    return names;
  };
  EXPECT_EQ(tabs(), "Daily Reward|Lantern Week|Trick Shots|");
  EXPECT_FALSE(page->dailyTaskView->leftTime->node().activeSelf()) << "the time of the next tasks is unknown";
  ASSERT_TRUE(stage.tap("EventTabBtn03"));
  stage.seconds(0.5f);
  EXPECT_TRUE(page->eventObj->activeSelf());
  const int goals = page->items->Count();
  auto fewer = std::vector(EventRewardsData::Datas().begin(), EventRewardsData::Datas().end());
  constexpr int kOpenEvent = 3;
  // Removes one goal of the open event. The table must contain such a row, since erasing at the
  // end is not allowed.
  fewer.erase(std::ranges::find(fewer, kOpenEvent, &EventRewardsData::m_ComActivityTypeId));
  EventRewardsData::Datas().Replace(fewer);
  // The running events are the same as before and only the table differs, so the page must not
  // skip the rows because the list looks unchanged.
  sendList({1, 3});
  EXPECT_EQ(page->items->Count(), goals - 1) << "the rows must follow a new table";

  sendList({2});
  EXPECT_EQ(tabs(), "Daily Reward|Pot Race|");
  // Event 3 was open and is no longer listed, so the page must return to the tab that is always
  // there.
  EXPECT_TRUE(page->dailyRewardsObj->activeSelf()) << "the open event has ended";
  EXPECT_TRUE(page->dailyTaskView->items[0]->node().activeSelf());

  // This clears the state without a new list, so the open page has to follow the event itself.
  GlobalEvent::onAccountChanged.Invoke();
  stage.seconds(1);
  EXPECT_EQ(tabs(), "Daily Reward|");
  EXPECT_FALSE(page->dailyTaskView->items[0]->node().activeSelf()) << "the task belongs to another account";

  auto* tiers = stage.show("events/VictoryRewardDlg")->get<VictoryRewardDlgCtr>();
  tiers->ShowIn(0.1f);
  // The account change also removed the known times, and a countdown without an end must be
  // hidden.
  EXPECT_FALSE(tiers->leftTime->label->node().activeSelf()) << "the time of the next tiers is unknown";
}
}  // namespace
