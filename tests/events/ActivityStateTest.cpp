/*
 * Feeds server messages to the state of one activity and checks which of them it accepts, what it
 * then stores and when it ends. `Apply` returns whether a message was accepted, and `onChanged`
 * reports the changes, which the fixture counts. Most tests begin with a list that holds two
 * letters and one task, then send a message that alters or contradicts it. Some messages also
 * carry a player record, which goes to the shared `GameData`.
 */
#include "events/activity/ActivityState.h"

#include <gtest/gtest.h>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "proto/poolproto.h"

namespace {
constexpr int kFestival = Var::CUR_FESTIVAL_ACTIVITY_ID, kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET;
constexpr int kListedTask = 122, kOtherTask = 140;

class ActivityStateTest : public testing::Test {
 protected:
  ActivityStateTest() {
    GameData::Restart();
    // Player records are taken over only if they have this id.
    GameData::Instance().playerData.id = "me";
    state.onChanged.AddListener(state, [this] { ++changes; });
  }
  static void AddGoods(CCActivityGoods& goods, int type, int id, int num) {
    auto& item = *goods.add_items();
    item.set_type(type);
    item.set_id(id);
    item.set_num(num);
  }
  /// Returns a list with one activity: the player has two letters with id 4, and a task.
  static CCGetActivityResponse List(int activity) {
    CCGetActivityResponse list;
    auto& item = *list.add_activity_items();
    item.set_activity_id(activity);
    AddGoods(*item.mutable_goods(), kLetter, 4, 2);
    item.mutable_task_data()->add_items()->set_id(kListedTask);
    return list;
  }

  ActivityState state{kFestival};
  int changes = 0;
};

TEST_F(ActivityStateTest, TakesNewRecordsFromUnrequestedMessages) {
  ASSERT_TRUE(state.Apply(List(kFestival)));
  CCHandleActivityContentResponse unrequested;
  unrequested.set_activity_id(kFestival);
  for (int id : {kListedTask, kOtherTask}) {
    auto& content = *unrequested.add_content_data_items();
    content.set_id(id);
    content.set_progress(id);  // a different number for each task
  }
  AddGoods(*unrequested.mutable_goods(), kLetter, 7, 1);
  // The coins are sent with id 5, yet they must be found without an id.
  AddGoods(*unrequested.mutable_goods(), Var::FESTIVAL_ITEM_TYPE_COIN, /*id=*/5, 30);
  ASSERT_TRUE(state.Apply(unrequested));
  EXPECT_EQ(state.ProgressOf(kListedTask).progress, kListedTask);
  // The list didn't contain this task, so its record must be added.
  EXPECT_EQ(state.ProgressOf(kOtherTask).progress, kOtherTask);
  EXPECT_EQ(state.AmountOf(kLetter, 7), 1);
  EXPECT_EQ(state.AmountOf(kLetter, 4), 2) << "items that the answer doesn't name must stay";
  EXPECT_EQ(state.AmountOf(kLetter, 9), 0);
  EXPECT_EQ(state.AmountOf(Var::FESTIVAL_ITEM_TYPE_COIN), 30) << "the id of coins has no meaning";
  // One change for the list and one for the unrequested message.
  EXPECT_EQ(changes, 2);
}

TEST_F(ActivityStateTest, FailedAnswersAndOtherActivitiesChangeNothing) {
  state.Apply(List(kFestival));
  CCOpenActivityBoxResponse box;
  AddGoods(*box.mutable_activity_goods(), kLetter, 4, 9);
  box.mutable_player()->set_id("me");
  box.mutable_player()->set_coin(77);
  box.set_activity_id(Var::DAILY_EVENT_ID);
  EXPECT_FALSE(state.Apply(box));
  box.set_activity_id(kFestival);
  // Now the activity is right, but the result is an error. Either reason alone is enough to reject
  // the message.
  box.set_result(Var::RESULT_ERR_METRAIL_NOT_EH);
  EXPECT_FALSE(state.Apply(box));
  EXPECT_FALSE(state.Apply(CCRefreshComDailyActContentResponse()))
      << "this message belongs to the event centre";
  EXPECT_EQ(state.AmountOf(kLetter, 4), 2);
  EXPECT_NE(GameData::Instance().playerData.coin, 77);

  box.set_result(Var::RESULT_OK);
  EXPECT_TRUE(state.Apply(box));
  // The message holds the new total, not a difference: 9, not 2 + 9 = 11.
  EXPECT_EQ(state.AmountOf(kLetter, 4), 9);
  EXPECT_EQ(GameData::Instance().playerData.coin, 77);
  box.mutable_player()->set_id("another player");
  box.mutable_player()->set_coin(5);
  state.Apply(box);
  EXPECT_EQ(GameData::Instance().playerData.coin, 77) << "another player's record must be ignored";
}

TEST_F(ActivityStateTest, AWinWithoutARewardIsCounted) {
  CCDailyWinReward win;
  win.set_activity_id(kFestival);
  win.set_win_times(3);
  win.set_result(Var::RESULT_ERR_OTHER);
  // Here an error refers only to the reward. The message must be accepted nevertheless, or the
  // number of wins would be outdated.
  EXPECT_TRUE(state.Apply(win));
  EXPECT_EQ(state.WinsToday(), 3);
}

TEST_F(ActivityStateTest, EndsWhenItIsNotListedOrTheAccountChanges) {
  state.Apply(List(kFestival));
  EXPECT_TRUE(state.IsListed());
  // `Apply` returns false because the list has nothing for this activity, but it still ends the
  // activity.
  EXPECT_FALSE(state.Apply(List(Var::DAILY_EVENT_ID)));
  EXPECT_FALSE(state.IsListed());
  state.Apply(List(kFestival));
  // The amounts belong to the old account, so the two letters must be gone too.
  GlobalEvent::onAccountChanged.Invoke();
  EXPECT_FALSE(state.WasReceived());
  EXPECT_EQ(state.AmountOf(kLetter, 4), 0);
}
}  // namespace
