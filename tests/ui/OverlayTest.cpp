/*
 * Drives the widgets that lie over a screen (spinner, reward counters, coin effect, balance,
 * countdown) and two plain helpers for avatars and reward texts. The widget tests load a small
 * JSON scene, trigger the widget, let stage time pass and then read labels and active flags. Their
 * waits are chosen to fall just before and just after a time limit, so a changed duration in a
 * widget can break a test whose logic is still right. Player data, the server clock and the
 * balance's wait conditions are global, so the tests that use them set them before they load the
 * widget that reads them.
 */
#include "Screens.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "ui/BalanceLabel.h"
#include "ui/Countdown.h"
#include "ui/RewardText.h"
#include "ui/avatar/AvatarPicture.h"
#include "ui/effects/EffectPanelCtr.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/inf/NetWaiting.h"

namespace {
class OverlayTest : public Screens {};

TEST_F(OverlayTest, WaitingForAnAnswerEndsAfterTenSeconds) {
  stage.load(R"({ "name": "UI", "components": [{ "type": "UIMgr2D" }], "children": [
      { "name": "waiting", "components": [{ "type": "NetWaiting", "waitingAnim": "wheel" }],
        "children": [{ "name": "wheel", "size": [9, 9] }] }] })");
  auto* waiting = stage.find("waiting")->get<NetWaiting>();
  Node* wheel = &*waiting->waitingAnim;
  int timeoutCount = 0;
  const Alive mailRequest, cueRequest;
  // Both requesters share one counter, so `timeoutCount` is the sum of their timeouts. The `Alive`
  // object tells the requests apart.
  const auto wait = [&](const Alive& requester) { NetWaiting::Show(requester, [&] { ++timeoutCount; }); };

  wait(mailRequest);
  stage.seconds(0.5f);
  EXPECT_FALSE(wheel->activeSelf()) << "a quick answer must not show the spinner";
  NetWaiting::Hide(mailRequest);
  // Twice the timeout, so a timer that survived `Hide` would be noticed.
  stage.seconds(20);
  EXPECT_EQ(timeoutCount, 0);

  wait(mailRequest);
  stage.seconds(5);
  EXPECT_TRUE(wheel->activeInTree());
  // Asking again with the same requester restarts its time. Afterwards 9 s pass, which is 14 s
  // after the first request but still below ten after the second; 2 s more make 11, and one
  // timeout is reported, not two.
  wait(mailRequest);
  stage.seconds(9);
  EXPECT_EQ(timeoutCount, 0) << "the time must count from the last request";
  EXPECT_TRUE(wheel->activeInTree());
  stage.seconds(2);
  EXPECT_EQ(timeoutCount, 1);
  EXPECT_FALSE(waiting->node().activeSelf());

  wait(mailRequest);
  stage.seconds(5);
  // A second requester joins and leaves while the first still waits. It must not restart the first
  // one's time: 5 + 6 = 11 s after the mail request the overlay ends, and the count rises by one,
  // from 1 to 2.
  wait(cueRequest);
  NetWaiting::Hide(cueRequest);
  EXPECT_TRUE(waiting->node().activeSelf()) << "the first answer is still missing";
  stage.seconds(6);
  EXPECT_EQ(timeoutCount, 2);
  EXPECT_FALSE(waiting->node().activeSelf());

  wait(mailRequest);
  wait(cueRequest);
  // Both requests are open here, and both callbacks must run inside this call, without any time
  // passing: 2 + 2 = 4.
  UIMgr2D::Instance().HideAllViews();
  EXPECT_EQ(timeoutCount, 4) << "the overlay must end when a match begins, or it would block the table";
  EXPECT_FALSE(waiting->node().activeSelf());
}

TEST_F(OverlayTest, CountersStackDownwardsAndCountUp) {
  GameData::Restart();
  // The balance already includes the coins of the reward, so the counter has to start at 1500 -
  // 500 = 1,000 and end at 1,500. For the gems the same sum gives 3 - 5 = -2, which must be shown
  // as 0.
  GameData::Instance().playerData.coin = 1500;
  GameData::Instance().playerData.gem = 3;
  stage.load(R"({ "name": "rewards", "components": [{ "type": "ShowingWidgetMgr" }] })");
  auto* rewards = stage.find("rewards")->get<ShowingWidgetMgr>();
  rewards->OnGetReward(Var::ITEM_TYPE_COIN, /*id=*/0, /*num=*/500, {0, 0, 0});
  // 5 new gems, although the player has only 3: the server hasn't sent the new amount yet.
  rewards->OnGetReward(Var::ITEM_TYPE_GEM, /*id=*/0, /*num=*/5, {0, 0, 0});
  rewards->OnGetReward(Var::ITEM_TYPE_CUE, /*id=*/3, /*num=*/1, {0, 0, 0});
  stage.seconds(0.7f);  // the icons have arrived, and the counters have replaced them
  const auto counters = rewards->node().children().size();
  ASSERT_EQ(counters, 2u) << "cues have no counter";
  const auto& coins = *rewards->node().children()[0]->get<UIShowingWidget>();
  const auto& gems = *rewards->node().children()[1]->get<UIShowingWidget>();
  EXPECT_EQ(coins.numLabel->text, "1,000");
  EXPECT_EQ(gems.numLabel->text, "0");
  constexpr float kCounterDistance = 77;  // enough that counters don't overlap
  // The difference is positive because y points upwards and the later reward is placed below the
  // earlier one.
  EXPECT_FLOAT_EQ(coins.node().position().y - gems.node().position().y, kCounterDistance);
  // 1.5 s after the reward the counting is over, but the counter is still there to be read. One
  // second later the counters must have removed themselves.
  stage.seconds(0.8f);
  EXPECT_EQ(coins.numLabel->text, "1,500");
  stage.seconds(1);
  EXPECT_TRUE(rewards->node().children().empty());
}

TEST_F(OverlayTest, TheCoinEffectCallsBackWhenTheLastCoinHasLanded) {
  stage.load(
      R"({ "name": "effects", "components": [{ "type": "EffectPanelCtr", "coinDEGroup": "coins", "coinEffParticle": "shower" }],
    "children": [{ "name": "coins" }, { "name": "shower", "active": false, "components": [{ "type": "Particles" }] }] })");
  auto* effects = stage.find("effects")->get<EffectPanelCtr>();
  int completeCount = 0;
  const auto countComplete = [&] { ++completeCount; };
  effects->Start1v1WinEffect(/*num=*/0, {}, {}, countComplete);
  EXPECT_EQ(completeCount, 1) << "without coins, it must call back at once";
  effects->Start1v1WinEffect(/*num=*/12, {0, 0, 0}, {1, 1, 0}, countComplete);
  stage.seconds(0.5f);
  // A second batch without a callback starts while the first is in the air. It must neither
  // replace the first batch's callback nor trigger it early: 1.9 s after the first start the count
  // is still 1.
  effects->Start1v1WinEffect(/*num=*/7, {0, 0, 0}, {-1, 1, 0});
  stage.seconds(1.4f);
  EXPECT_EQ(completeCount, 1) << "the last coins are still flying";
  stage.seconds(1);
  EXPECT_EQ(completeCount, 2);
  // By now 2.4 s have passed since the second batch started, so both batches must be over.
  EXPECT_TRUE(effects->IsCompleted());
}

TEST_F(OverlayTest, ABalanceRisesOnlyWhenTheCoinsArrive) {
  // Static, because a lambda without captures can use it and the condition is stored outside this
  // function.
  static bool isDialogOpen = true;
  BalanceLabel::waitConditions = {[] { return isDialogOpen; }};
  GameData::Restart();
  // A reference into the player data, so the assignments below act like new amounts from the
  // server.
  int64_t& coins = GameData::Instance().playerData.coin;
  coins = 1000;
  stage.load(R"({ "name": "rewards", "components": [{ "type": "ShowingWidgetMgr" }] })");
  stage.load(
      R"({ "name": "effects", "components": [{ "type": "EffectPanelCtr", "coinDEGroup": "coins", "coinEffParticle": "shower" }],
    "children": [{ "name": "coins" }, { "name": "shower", "active": false, "components": [{ "type": "Particles" }] }] })");
  const Label& balance =
      *stage
           .load(
               R"({ "name": "top", "panel": {}, "children": [{ "use": "common/OwnCoins", "name": "balance" }] })")
           ->below<BalanceLabel>()
           ->label;
  coins = 1500;
  stage.seconds(1);
  EXPECT_EQ(balance.text, "1,000") << "the dialog is still open";
  stage.find("rewards")->get<ShowingWidgetMgr>()->OnGetReward(Var::ITEM_TYPE_COIN, /*id=*/0, /*num=*/500,
                                                              {0, 0, 0});
  // The label has two reasons to wait, the dialog and the flying coins. Ending the first must not
  // release the new amount while the second still holds.
  isDialogOpen = false;
  stage.seconds(0.3f);
  EXPECT_EQ(balance.text, "1,000") << "the coins are still flying";
  stage.seconds(1.5f);
  EXPECT_EQ(balance.text, "1,500");
  coins = 1234567890;
  stage.seconds(1);
  EXPECT_EQ(balance.text, "1.23B") << "the full number would be too small to read";
  coins = 900;
  // Far shorter than the wait after a gain: a falling balance is neither delayed nor counted down
  // slowly.
  stage.seconds(0.05f);
  EXPECT_EQ(balance.text, "900") << "a payment must be visible at once";
  // The list is shared by all balance labels, so a condition left here would also apply in later
  // tests.
  BalanceLabel::waitConditions.clear();
}

TEST_F(OverlayTest, ACountdownFollowsTheServersClockAndCallsBackOnce) {
  constexpr int64_t kServerTimeMs = 5000000;
  TimeUtil::UpdateTimeGapMills(kServerTimeMs);
  Countdown& countdown = *stage.load(R"({ "use": "common/TimeLeft", "name": "left" })")->below<Countdown>();
  int endCount = 0;
  // Parts of a second are rounded up: 2500 ms show as 3, and the 500 ms left after two seconds
  // show as 1. Two seconds later the end has passed by 1.5 s, and the text must stop at zero
  // instead of going negative.
  countdown.CountDownTo(kServerTimeMs + 2500, [&] { ++endCount; });
  EXPECT_EQ(countdown.label->text, "00:00:03");
  stage.seconds(2);
  EXPECT_EQ(countdown.label->text, "00:00:01");
  stage.seconds(2);
  EXPECT_EQ(countdown.label->text, "00:00:00");
  EXPECT_EQ(endCount, 1);
}

TEST(AvatarPictureTest, ADownloadedAvatarIsScaledAndGetsRoundCorners) {
  Pixels wide{30, 20, std::vector<uint8_t>(30 * 20 * 4, 200)};
  // The size limits the longer side here and the proportions are kept, so 30 by 20 becomes 15 by
  // 10.
  const Pixels face = CutTexture(ScaleTexture(wide, /*size=*/15), /*cutRadius=*/4);
  ASSERT_EQ(std::pair(face.width, face.height), std::pair(15, 10));
  // Rows follow each other with four bytes per pixel: the pixel (14, 9) starts at byte (9 * 15 +
  // 14) * 4 = 596.
  const auto red = [&](int x, int y) { return int(face.rgba[size_t(y * face.width + x) * 4]); };
  for (const auto& [x, y] : {std::pair(0, 0), std::pair(14, 0), std::pair(0, 9), std::pair(14, 9)})
    EXPECT_EQ(red(x, y), 0) << "corner " << x << " " << y;
  // The point (4, 4) lies just inside the rounding of radius 4, so it must keep its colour.
  for (const auto& [x, y] : {std::pair(7, 0), std::pair(0, 5), std::pair(4, 4)})
    EXPECT_EQ(red(x, y), 200) << "edge or inside " << x << " " << y;
}

TEST(RewardTextTest, ShowsTheBonusOfTheVipLevel) {
  // The bonus is the difference of the two amounts, 120 - 100 = 20.
  EXPECT_EQ(RewardText(/*num=*/120, /*preNum=*/100, /*vipBet=*/1.2f), "x100 + 20");
  EXPECT_EQ(RewardText(1200, 1000, 1), "x1,200") << "there is no bonus";
  // A factor above 1 isn't enough for a bonus part: the amounts are equal, so "+ 0" must not
  // appear.
  EXPECT_EQ(RewardText(5, 5, 1.5f), "x5");
}
}  // namespace
