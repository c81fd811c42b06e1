/*
 * Checks how the dialogs for purchases, rewards, videos and support reports open, wait for one
 * another and close. Most tests share a fixture that restarts the game data and loads the dialogs.
 * Such a test passes an answer made by hand to a dialog, or an event or message to the game, lets
 * time pass on the stage, and then compares the names of the open dialogs or the texts in them.
 * Game data, network, queue and platform are singletons or static, so the order of the calls in a
 * test matters, and some tests put changed values back at their end. Two tests need no dialogs:
 * they check the form of support addresses and the VIP factor.
 */
#include <gmock/gmock.h>

#include "core/CoreTypes.h"
#include "core/module/GlobalEvent.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "dialogs/DialogAnswers.h"
#include "dialogs/DialogTypes.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/bonus/DailyBounsDlgCtr.h"
#include "dialogs/bonus/FreeBonusDlgCtr.h"
#include "dialogs/bonus/VideoDlgs.h"
#include "dialogs/notices/NoticeRewardDlg.h"
#include "dialogs/notices/OutsideDlgs.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "offers/OfferTypes.h"
#include "offers/piggy/PiggyModule.h"
#include "offers/vip/VipModule.h"
#include "platform/Host.h"
#include "platform/Platform.h"
#include "proto/poolproto.h"
#include "ui/FoundMatch.h"
#include "ui/Screens.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
CCItem Item(int type, int id, int num) {
  CCItem item;
  item.set_type(type);
  item.set_id(id);
  item.set_num(num);
  return item;
}

/// Returns the answer to a purchase.
CCBuyItemResponse Bought(int type, int id, int num, int result = Var::RESULT_OK) {
  // `num` goes only into the item. The answer's own `num` stays unset, and a test that needs it
  // must set it. The item is filled in for refused purchases too, so a dialog has to look at the
  // result before it shows anything.
  CCBuyItemResponse answer;
  answer.set_type(type);
  answer.set_id(id);
  answer.set_result(result);
  *answer.mutable_item() = Item(type, id, num);
  return answer;
}

// Gives each test loaded dialogs and short ways to find them, to list the open ones and to play
// through a purchase.
class RewardsTest : public Screens {
 protected:
  RewardsTest() {
    // Tests write the player's id, videos and VIP card into this singleton, so each one begins
    // with a restart.
    GameData::Restart();
    // The registered types are shared by all tests of this program, so another test may have added them.
    if (!types().find("DlgQueue")) {
      // The core types have a check of their own, because they can be registered while the dialog
      // types are not.
      if (!types().find("DoTweenAnimationPanel")) addCoreTypes(types());
      addDialogTypes();
      addOfferTypes();
    }
    LoadDialogs();
  }
  // Finds a loaded dialog by its type, whether it is open or not: `Buy` needs it before it calls
  // `ShowIn`.
  template <class T>
  T& dialog() {
    return mustExist(UIMgr2D::Instance().dlgPanelCtr->get<T>());
  }
  /// Returns the names of the open dialogs' nodes, with spaces between them.
  std::string OpenDialogs() {
    // An empty result means that no dialog is open. With two open dialogs the result is "A B", so
    // a comparison with a single name also proves that nothing else is open.
    std::string names;
    for (auto* panel : UIMgr2D::Instance().node().allBelow<DoTweenAnimationPanel>())
      if (panel->M_IsVisible()) names += (names.empty() ? "" : " ") + panel->node().name();
    return names;
  }
  /// Opens the operation dialog for a purchase, and passes this answer to it.
  OperationResponseDlgCtr& Buy(const CCBuyItemResponse& answer) {
    // The answer comes after the same 0.5 s that `ShowIn` receives, and 2 more seconds let the
    // dialog react. By then the returned dialog may have closed itself, as it does for a pack
    // without a cue or table.
    auto& operation = dialog<OperationResponseDlgCtr>();
    operation.ShowIn(0.5f, Var::OPERATION_BUY_ITME);
    stage.seconds(0.5f);
    operation.OnResponse_BuyItem(answer, /*showForce=*/true);
    stage.seconds(2);
    return operation;
  }
};

// Follow-up steps come before those from `Add`, although they are added later here. The expected
// order is the box, "bought", "added to the purchase" and then "news".
TEST_F(RewardsTest, TheQueueShowsDialogsOneAfterTheOther) {
  // Makes a step for the queue: a function that shows the tip when its turn comes, and returns the
  // panel. The step keeps only the pointer to the text, which is enough for string literals
  // because they live as long as the program.
  const auto tip = [this](const char* text) {
    return [=, this] {
      dialog<TipDlgCtr>().Show(text);
      return &dialog<TipDlgCtr>();
    };
  };
  // All tips use the same dialog, so its name can't tell the steps apart, but its text can. If
  // anything else is open, or nothing, the result is the list of names.
  const auto shown = [this] {
    return OpenDialogs() == "TipDlg" ? dialog<TipDlgCtr>().dsp_UILabel->text : OpenDialogs();
  };
  bool isBoxOpen = true;
  int emptyNotices = 0;
  DlgQueue::onEmpty.AddListener(dialog<TipDlgCtr>(), [&] { ++emptyNotices; });
  auto destroyedOwner = std::make_unique<Alive>();

  DlgQueue::Add(dialog<TipDlgCtr>(), tip("news"));
  DlgQueue::Add(*destroyedOwner, tip("its owner is destroyed"));
  // This step opens no dialog, so the queue must continue with the next step.
  DlgQueue::Add(dialog<TipDlgCtr>(), [] { return static_cast<BasePanel*>(nullptr); });
  // This step stands for the 3D box, which is no dialog: the queue waits until `isBoxOpen` is false.
  DlgQueue::AddFollowUpDialog(dialog<TipDlgCtr>(),
                              [&] { return std::function<bool()>([&] { return isBoxOpen; }); });
  DlgQueue::AddFollowUpDialog(dialog<TipDlgCtr>(), tip("bought"));
  DlgQueue::AddFollowUpDialog(dialog<TipDlgCtr>(), tip("added to the purchase"));
  // The owner is destroyed before its step has a turn. The step must be skipped, so its text
  // appears in none of the checks below.
  destroyedOwner = nullptr;
  stage.steps(3);
  EXPECT_EQ(shown(), "") << "the box in 3D is still open";
  isBoxOpen = false;
  stage.steps(2);
  EXPECT_EQ(shown(), "bought");
  UIMgr2D::Instance().HideAllViews();  // as when a match begins
  GameState::Instance().M_SceneState = SceneState::PLAY;
  // "bought" has been closed, which would normally let the queue go on. In the scene PLAY it must
  // hold the next step back and still count as busy.
  stage.steps(5);
  EXPECT_EQ(shown(), "") << "the remaining dialogs must wait for the menu";
  EXPECT_TRUE(DlgQueue::IsBusy());
  GameState::Instance().M_SceneState = SceneState::MENU;
  stage.steps(2);
  EXPECT_EQ(shown(), "added to the purchase");
  dialog<TipDlgCtr>().OnDone();
  stage.steps(2);
  EXPECT_EQ(shown(), "news");
  // "news" is the last tip, but it is still open, so the queue isn't empty yet. The notice may
  // come only after the tip is closed and the steps that open nothing are passed.
  EXPECT_EQ(emptyNotices, 0);
  dialog<TipDlgCtr>().OnDone();
  stage.steps(2);
  EXPECT_EQ(emptyNotices, 1);
  EXPECT_FALSE(DlgQueue::IsBusy());
}

TEST_F(RewardsTest, DialogsQueuedDuringLoadingWaitForTheMenu) {
  // While the game loads, there is neither a scene nor a menu.
  auto& current = static_cast<PlainGame&>(GameMgr::Instance()).scene;
  current = nullptr;
  UIMgr2D::Instance().node().destroy();
  stage.steps();
  // The stage owns this step, because the dialogs were destroyed above and none of them could be
  // its owner.
  DlgQueue::Add(stage, [] { return DlgPanelCtr::Open<TipDlgCtr>("a prize"); });
  // The dialogs are back, but the game still has no scene, so the step has to wait.
  LoadDialogs();
  stage.steps(2);
  EXPECT_EQ(OpenDialogs(), "") << "the dialog must wait for the menu, which would close it";
  // `current` is a reference to the game's own pointer, so this assignment gives the game its
  // scene back.
  current = game.scene;
  stage.steps(2);
  EXPECT_EQ(OpenDialogs(), "TipDlg");
}

TEST_F(RewardsTest, OnlyTheButtonEquipsABoughtCue) {
  std::vector<std::pair<int, int>> equipped;
  OperationResponseDlgCtr::onEquip.AddListener(dialog<OperationResponseDlgCtr>(),
                                               [&](int type, int id) { equipped.emplace_back(type, id); });
  Buy(Bought(Var::ITEM_TYPE_CUE, 7, 1)).OnDone();  // the button that equips the cue
  stage.seconds(2);
  Buy(Bought(Var::ITEM_TYPE_CUE, 8, 1)).OnClose();
  stage.seconds(2);
  Buy(Bought(Var::ITEM_TYPE_COIN, 0, 500)).OnDone();
  stage.seconds(2);
  // Cue 8 was closed without the button, and coins can't be equipped, so cue 7 must be the only
  // entry.
  EXPECT_THAT(equipped, testing::ElementsAre(std::pair(int(Var::ITEM_TYPE_CUE), 7)));
}

TEST_F(RewardsTest, ABoughtTableShowsOnlyCoinsThatTheServerHasSent) {
  auto table = Bought(Var::ITEM_TYPE_TABLE, 2, 500);  // 500 coins come with the table
  Buy(table).OnClose();
  stage.seconds(2);
  EXPECT_EQ(OpenDialogs(), "RewardDlg");
  dialog<RewardDlgCtr>().OnDone();
  stage.seconds(2);
  table.clear_item();  // the answer contains no coins, only the number of tables
  // This number counts tables. If the dialog took it for coins, a reward dialog would open after
  // the purchase.
  table.set_num(1);
  Buy(table).OnClose();
  stage.seconds(2);
  EXPECT_EQ(OpenDialogs(), "");
}

TEST_F(RewardsTest, EveryFailedPurchaseShowsItsReason) {
  // The server's numbers, as in Var::RESULT_ERR_...
  const std::pair<int, const char*> reasons[] = {{1, "Not enough coins"},
                                                 {2, "Not enough gems"},
                                                 {4, "You have this already"},
                                                 {5, "Request is invalid."},
                                                 {9, "Request is invalid."}};
  // The results 5 and 9 share one general text, the others have a text of their own.
  for (const auto& [result, reason] : reasons) {
    auto& operation = Buy(Bought(Var::ITEM_TYPE_CUE, 7, 1, result));
    EXPECT_EQ(operation.operation->text, "Purchase Failed!") << result;
    EXPECT_EQ(operation.reason->text, reason) << result;
    // After a failure the button only has to close the dialog, and no reward may follow.
    operation.OnDone();
    stage.seconds(2);
    EXPECT_EQ(OpenDialogs(), "") << result;
  }
}

TEST_F(RewardsTest, ALateAnswerDoesNotReplaceTheShownItem) {
  const auto refusal = Bought(Var::ITEM_TYPE_CUE, 8, 1, Var::RESULT_ERR_COIN_NOT_EH);
  auto& operation = Buy(Bought(Var::ITEM_TYPE_CUE, 7, 1));
  // The refusal is for cue 8, while the dialog shows the success of cue 7.
  operation.OnResponse_BuyItem(refusal, /*showForce=*/true);
  EXPECT_TRUE(operation.thing->node().activeSelf());
  EXPECT_FALSE(operation.reasonGroup->activeSelf()) << "the cue was bought: no error may be visible";
  CCCueChargeResponse charged;
  charged.set_operate_type(0);
  charged.set_result(Var::RESULT_OK);
  operation.OnResponse_CueCharge(charged);
  CCGetTaskRewardResponse award;
  award.set_result(Var::RESULT_OK);
  award.set_reward_type(Var::ITEM_TYPE_COIN);
  award.set_reward_num(100);
  operation.OnResponse_GetReward(award);
  // Both answers above are successes of other requests. They may neither open a second dialog nor
  // take the place of the cue.
  stage.seconds(1);
  EXPECT_EQ(OpenDialogs(), "OperationResponseDlg");
  EXPECT_TRUE(operation.thing->node().activeSelf()) << "the bought cue must stay visible";
  CCBuyItemResponse pack = Bought(Var::ITEM_TYPE_PROMOTION, 1, 1);
  *pack.add_items() = Item(Var::ITEM_TYPE_CUE, 23, 1);
  // Even successful purchases must leave cue 7 in place, including the pack, which brings a cue of
  // its own with the id 23.
  for (const auto& next : {Bought(Var::ITEM_TYPE_BOX, 0, 1), pack}) {
    operation.OnResponse_BuyItem(next, /*showForce=*/true);
    EXPECT_EQ(operation.thing->Shown().Id, 7) << next.type();
  }
  operation.OnClose();
  stage.seconds(2);

  // But a bought item replaces an error, and also the waiting sign of another request.
  Buy(refusal).OnResponse_BuyItem(Bought(Var::ITEM_TYPE_CUE, 7, 1), /*showForce=*/true);
  // `Buy` returns the same dialog as before, so the reference from the start of the test can still
  // be used.
  EXPECT_TRUE(operation.thing->node().activeSelf());
  EXPECT_FALSE(operation.reasonGroup->activeSelf());

  // The dialog now waits for a charge. The answer to a purchase must change its title too, or the
  // bought cue would appear under the wrong heading.
  operation.ShowIn(0.5f, Var::OPERATION_CHARGE);
  operation.OnResponse_BuyItem(Bought(Var::ITEM_TYPE_CUE, 7, 1), /*showForce=*/true);
  EXPECT_EQ(operation.title->text, "BUY ITEM");
}

TEST_F(RewardsTest, TheGiftForLinkingIsShownAfterItsDialogWasClosed) {
  auto& operation = dialog<OperationResponseDlgCtr>();
  operation.ShowIn(0.5f, Var::OPERATION_FACEBOOK_LINK);
  stage.seconds(1);
  operation.OnClose();
  CCFacebookLinkResponse linked;
  linked.set_result(Var::RESULT_OK);
  linked.set_isreward(true);
  // The answer arrives after `OnClose`, so the gift can't be shown in the operation dialog and
  // needs one of its own.
  operation.OnResponse_FacebookLink(linked);
  stage.seconds(1);
  EXPECT_EQ(OpenDialogs(), "Pack_Reward_Dlg");
}

TEST_F(RewardsTest, AMissingAnswerIsNotShownAsAFailedPurchase) {
  auto& operation = dialog<OperationResponseDlgCtr>();
  operation.ShowIn(0.5f, Var::OPERATION_BUY_ITME);
  stage.seconds(20);  // of 30 s until the timeout
  EXPECT_EQ(operation.operation->text, "Purchasing...");
  // Called directly, instead of waiting for the remaining 10 s. The answer that follows must still
  // turn "No answer" into a success.
  operation.OnNoAnswer();
  EXPECT_EQ(operation.operation->text, "No answer");
  operation.OnResponse_BuyItem(Bought(Var::ITEM_TYPE_CUE, 7, 1), /*showForce=*/true);
  EXPECT_EQ(operation.operation->text, "It's yours!");
  EXPECT_FALSE(operation.reasonGroup->activeSelf());
  operation.OnClose();
  stage.seconds(2);

  // A purchase with real money can't get lost, so its dialog has a shorter timeout and another text.
  operation.ShowIn(0.5f, Var::OPERATION_BUY_ITME, /*scaleShake=*/false, DealMgr::REAL_MONEY);
  // 11 s are more than the short timeout but far less than the usual 30 s, so the text can only
  // come from the short one.
  stage.seconds(11);  // the timeout is 10 s
  EXPECT_EQ(operation.operation->text, "It is on its way");

  // The dialog wasn't closed after the last case, so `ShowIn` must also replace the text and the
  // timeout of the purchase with real money.
  operation.ShowIn(0.5f, Var::OPERATION_OPEN_BOX);
  stage.seconds(31);  // the timeout is 30 s
  EXPECT_EQ(operation.operation->text, "No answer");
}

TEST_F(RewardsTest, ALatePurchaseIsShownAfterTheSearch) {
  // Here the answers arrive as messages through `NetMgr`, not as calls to a dialog, so the test
  // adds this component and the piggy module to handle them.
  UIMgr2D::Instance().node().add<DialogAnswers>();
  PiggyModule bank;
  bank.Create({});
  const Alive search;
  const std::pair<int, const char*> purchases[] = {{Var::ITEM_TYPE_COIN, "OperationResponseDlg"},
                                                   {Var::ITEM_TYPE_PIGGY, "RewardDlg"}};
  for (const auto& [type, dialogName] : purchases) {
    // While `search` holds the screen, a purchase may not open a dialog. `ClearScreen` with the
    // same owner releases it, and the dialog must then appear without another message.
    FoundMatch::SetScreen(search);
    NetMgr::Instance().messages.Simulate(Bought(type, 0, 10000));
    stage.seconds(1);
    EXPECT_EQ(OpenDialogs(), "");
    FoundMatch::ClearScreen(search);
    stage.seconds(1);
    EXPECT_EQ(OpenDialogs(), dialogName);
    UIMgr2D::Instance().HideAllViews();
  }
}

/// After a timeout, the game requests the player's data. So a request after the answer would show that the
/// timeout was still running.
TEST_F(RewardsTest, AnAnswerStopsTheTimeout) {
  // The test expects a count of 0. If requests were held back because nobody is logged in, that
  // count would prove nothing, so the player is logged in.
  GameData::Instance().playerData.id = "7";
  GameData::Instance().netData.loginState = LoginState::SUCCESS;
  const Alive listener;
  int requests = 0;
  NetMgr::Instance().onRequest.AddListener(listener, [&](int) { ++requests; });
  auto& operation = dialog<OperationResponseDlgCtr>();
  auto& bonus = dialog<FreeBonusDlgCtr>();
  CCGetRewardResponse coins;
  coins.set_type(Var::REWARD_TYPE_FREECOIN);
  CCBuyItemResponse pack = Bought(Var::ITEM_TYPE_PROMOTION, 1, 1);
  *pack.add_items() = Item(Var::ITEM_TYPE_GEM, 0, 5);
  const std::function<void()> openOperation = [&] { operation.ShowIn(0.5f, Var::OPERATION_GET_REWARD); };
  const std::function<void()> openBonus = [&] { bonus.ShowIn(0.5f, Var::REWARD_TYPE_FREECOIN); };
  const struct {
    const char* name;
    std::function<void()> openDialog, answer;
  } cases[] = {{"box", openOperation, [&] { operation.OnResponse_OpenBox({}); }},
               {"task", openOperation, [&] { operation.OnResponse_GetReward(CCGetTaskRewardResponse()); }},
               {"pack", openOperation, [&] { operation.OnResponse_BuyItem(pack, /*showForce=*/true); }},
               {"free coins", openBonus, [&] { bonus.OnResponse_GetFreeReward(coins); }}};
  for (const auto& [name, openDialog, answer] : cases) {
    openDialog();
    stage.seconds(1);
    answer();
    // The wait is longer than the timeout and starts at the answer, so a timer that still ran
    // would end within it and send a request.
    stage.seconds(DealMgr::ANSWER_TIMEOUT + 1);
    // `exchange` sets the counter back to 0, so a failure in one case doesn't spread to the next.
    EXPECT_EQ(std::exchange(requests, 0), 0) << name;
  }
}

TEST_F(RewardsTest, ADialogShowsOnlyTheRewardThatItWaitsFor) {
  // Each reward made here is an amount of coins, so a dialog can tell them apart only by the type
  // of the answer.
  const auto reward = [](int type, int num) {
    CCGetRewardResponse answer;
    answer.set_type(type);
    answer.set_result(Var::RESULT_OK);
    *answer.mutable_item() = Item(Var::ITEM_TYPE_COIN, 0, num);
    return answer;
  };
  GameData::Instance().playerData.other_data.dailyBouns_States = {Var::DAILYBOUNS_UNREWARD};
  auto& days = dialog<DailyBounsDlgCtr>();
  days.ShowIn(0.5f);
  days.items[0]->OnGet();
  // The returned value tells whether the dialog has taken the answer. After `OnGet` it waits for
  // the daily bonus and must leave a festival reward to others.
  EXPECT_FALSE(days.OnResponse_GetReward(reward(Var::REWARD_TYPE_FESTIVAL_ACTIVITY, 1)));
  EXPECT_TRUE(days.OnResponse_GetReward(reward(Var::REWARD_TYPE_DAILYBOUNS, 300)));

  auto& bonus = dialog<FreeBonusDlgCtr>();
  bonus.ShowIn(0.5f, Var::REWARD_TYPE_AD);
  bonus.OnResponse_GetFreeReward(reward(Var::REWARD_TYPE_FREECOIN, 200));
  // The 200 free coins belong to another request, so the dialog keeps waiting. The next answer has
  // the right type, and its 100 coins are shown.
  EXPECT_TRUE(bonus.waiting->activeSelf());
  bonus.OnResponse_GetFreeReward(reward(Var::REWARD_TYPE_AD, 100));
  EXPECT_EQ(bonus.thing->Shown().Num, 100);
}

TEST_F(RewardsTest, TheVideoButtonShowsTheNextRewardAlsoWithoutAnAnswer) {
  VideoData& videos = GameData::Instance().playerData.videoData;
  // `nth` is the index of the next video's reward: 0 stands for the 100 coins, 1 for the 7 gems.
  videos.nth = 0;
  videos.reward_items = {{Var::ITEM_TYPE_COIN, 0, 100}, {Var::ITEM_TYPE_GEM, 0, 7}};
  auto& bonus = dialog<FreeBonusDlgCtr>();
  bonus.ShowIn(0.5f, Var::REWARD_TYPE_AD);
  bonus.OnNoAnswer();
  EXPECT_EQ(bonus.videoBtn->bonusNum->text, "+100");
  videos.nth = 1;  // the server has paid the reward, and its answer was lost
  // `ShowIn` isn't called again, so the open dialog must read the new `nth` from the player's
  // record when the menu is updated.
  UIMgr2D::Instance().UpdateUI_Menu();
  EXPECT_EQ(bonus.videoBtn->bonusNum->text, "+7");
}

TEST_F(RewardsTest, AfterTheLastVideoOfTheDayNoOtherVideoIsOffered) {
  // The version is static and outlives this test. The EXPECT macros go on after a failed check, so
  // the last line still puts the old value back.
  const int sdkVersion = std::exchange(Platform::AndroidSDKVersion, Platform::VIDEO_MIN_ANDROID_SDK_VERSION);
  VideoData& videos = GameData::Instance().playerData.videoData;
  // The next refresh is 60 s ahead, while the test plays about 14 s, so no new list is due in
  // between.
  videos.next_refresh_time = TimeUtil::CurrentTimeMills_Server() + 60000;
  auto& bonus = dialog<FreeBonusDlgCtr>();
  for (const int nextVideo : {1, -1}) {  // -1: all watched
    videos.nth = nextVideo;
    bonus.ShowIn(0.5f, Var::REWARD_TYPE_AD);
    CCGetRewardResponse answer;
    answer.set_type(Var::REWARD_TYPE_AD);
    *answer.mutable_item() = Item(Var::ITEM_TYPE_COIN, 0, 100);
    bonus.OnResponse_GetFreeReward(answer);
    stage.seconds(3);
    // Exactly one of the two buttons may be visible: the video button while `nth` is 0 or more,
    // the other one at -1.
    EXPECT_EQ(bonus.videoBtn->node().activeSelf(), nextVideo >= 0);
    EXPECT_EQ(bonus.done->node().activeSelf(), nextVideo < 0);
    bonus.IOnBackHide();
    stage.seconds(3);
  }
  // The answer was lost. The player's record, which arrives later, shows that this was the last video.
  videos.nth = 1;
  bonus.ShowIn(0.5f, Var::REWARD_TYPE_AD);
  bonus.OnNoAnswer();
  stage.seconds(1);
  EXPECT_TRUE(bonus.videoBtn->node().activeSelf());
  videos.nth = -1;
  UIMgr2D::Instance().UpdateUI_Menu();
  stage.seconds(1);
  EXPECT_FALSE(bonus.videoBtn->node().activeSelf());
  EXPECT_TRUE(bonus.done->node().activeSelf());
  Platform::AndroidSDKVersion = sdkVersion;
}

TEST_F(RewardsTest, AVisibleVipBadgeShowsTheCardOfAPurchaseInADialogAbove) {
  auto& videos = dialog<MutilVideoDlgCtr>();
  videos.ShowIn(0.5f);
  stage.seconds(1);
  // The label is taken before the VIP data changes, so the check below reads the badge that is
  // already on the screen.
  const Label& factor = *videos.node().find("Content/vip")->get<VipBadge>()->factor;
  CCVipData vip;
  vip.set_lv(VipBonusData::kTopCard - 1);  // the server's cards start at 0
  // Nothing calls the dialog, and no time passes before the check: the badge must follow the
  // record by itself and at once. The expected text comes from the same functions, so this tests
  // the update and not the calculation.
  GameData::Instance().playerData.UpdateVipData(vip);
  EXPECT_EQ(factor.text, VipBonusData::FactorText(VipBonusData::GetPlayerBonusRatio(
                             Var::VIP_BONUS_ID_WATCH_VIDEO, vip.lv(), vip.exp())));
}

TEST_F(RewardsTest, TheContentsOfAPackAreShownAfterItsCue) {
  CCBuyItemResponse pack = Bought(Var::ITEM_TYPE_PROMOTION, 1, 1);
  *pack.add_items() = Item(Var::ITEM_TYPE_COIN, 0, 5000);
  *pack.add_items() = Item(Var::ITEM_TYPE_CUE, 23, 1);
  *pack.add_items() = Item(Var::ITEM_TYPE_GEM, 0, 5);
  auto& operation = Buy(pack);
  // The cue is the second of three items, and the operation dialog must pick it out. The coins and
  // gems wait for the pack dialog.
  EXPECT_EQ(operation.thing->Shown().Type, Var::ITEM_TYPE_CUE);
  EXPECT_EQ(OpenDialogs(), "OperationResponseDlg");
  operation.OnClose();
  stage.seconds(2);
  EXPECT_EQ(OpenDialogs(), "Pack_Reward_Dlg");
  dialog<PackRewardDlgCtr>().OnDone();
  stage.seconds(2);

  // Removes one item at index 1, which leaves the coins and the gems.
  pack.mutable_items()->DeleteSubrange(1, 1);  // the cue
  Buy(pack);
  EXPECT_EQ(OpenDialogs(), "Pack_Reward_Dlg")
      << "without a cue or table, the operation dialog must close by itself";
}

TEST_F(RewardsTest, AVipLevelUpIsShownAfterThePurchase) {
  VipModule vip;
  vip.Create({});
  PlayerData& player = GameData::Instance().playerData;
  /// `index`: of the VIP card, from 0 on.
  const auto setVip = [&](const char* account, int index, int points) {
    player.id = account;
    player.vipData = {index, points};
    GlobalEvent::onUpdateVipData.Invoke();
  };
  setVip("10001", 1, 200);  // neither a login nor another account counts as a level-up
  setVip("10002", 1, 200);
  EXPECT_FALSE(vip.Model().LevelUpgraded);

  CCBuyItemResponse pack = Bought(Var::ITEM_TYPE_PROMOTION, 1, 1);
  *pack.add_items() = Item(Var::ITEM_TYPE_TABLE, 2, 1);
  *pack.add_items() = Item(Var::ITEM_TYPE_GEM, 0, 5);
  // The same account rises from index 1 to 4 before its purchase is shown. The level-up has to
  // wait until the operation dialog and the pack dialog are closed.
  setVip("10002", 4, 14000);
  auto& operation = Buy(pack);
  GlobalEvent::onPurchased.Invoke(Var::ITEM_TYPE_PROMOTION, 1);
  operation.OnClose();
  stage.seconds(2);
  EXPECT_EQ(OpenDialogs(), "Pack_Reward_Dlg");
  dialog<PackRewardDlgCtr>().OnDone();
  stage.seconds(2);
  EXPECT_EQ(OpenDialogs(), "VipLevelUpDlg");
  EXPECT_EQ(vip.Model().LevelBefore, 2) << "the card with index 1 is the second card";
  // The player has index 4 now. The next card, index 5, needs 70000 points, the number that the
  // second part of this test sets.
  EXPECT_EQ(vip.Model().NextLevelNeedPoints, 70000);
  UIMgr2D::Instance().HideAllViews();

  const Alive search;
  FoundMatch::SetScreen(search);
  setVip("10002", 5, 70000);
  GlobalEvent::onPurchased.Invoke(Var::ITEM_TYPE_COIN, 1);
  stage.seconds(1);
  EXPECT_EQ(OpenDialogs(), "") << "the dialog would cover a match";
  FoundMatch::ClearScreen(search);
  stage.seconds(1);
  EXPECT_EQ(OpenDialogs(), "VipLevelUpDlg");
}

TEST_F(RewardsTest, NoVideoAdStartsAfterItsDialogWasClosed) {
  // Answers the calls to the platform: it reports a video as available when the test says so, and
  // counts the videos played. Other methods get an empty result.
  struct Phone : Host {
    bool isReady = false;
    int played = 0;
    std::optional<HostValue> Call(std::string_view method, std::span<const HostValue>) override {
      if (method == "internalSdkVersion") return int32_t(30);
      if (method == "internalIsVideoAvailable") return isReady;
      played += method == "internalPlayVideo";
      return {};
    }
  };
  auto host = std::make_unique<Phone>();
  // `Init` takes over the ownership, so this reference is the test's only way to the host. It must
  // not be used after the last `Init`, which sets the platform up without this host.
  Phone& phone = *host;
  Platform::Init(std::move(host));
  for (const bool isHiddenByForce : {false, true}) {
    phone.isReady = false;
    DlgPanelCtr::Open<VideoDlgCtr>(0.5f);
    stage.seconds(1.5f);
    if (isHiddenByForce) UIMgr2D::Instance().HideAllViews();  // as when the player accepts a challenge
    phone.isReady = true;
    stage.seconds(3);
    // The counter isn't reset between the rounds. In the first, the open dialog plays its video,
    // from 0 to 1. In the second, the dialog is hidden before the video is ready, so the count
    // must stay at 1.
    EXPECT_EQ(phone.played, 1) << "only the open dialog may play a video";
  }
  Platform::Init();
}

TEST_F(RewardsTest, NewVideoAdsAreRequestedAtMostOnceASecond) {
  GameData::Instance().playerData.id = "7";
  GameData::Instance().netData.loginState = LoginState::SUCCESS;
  const Alive listener;
  int requests = 0;
  // Only requests for the video list count. The comparison adds 1 for these and 0 for others.
  NetMgr::Instance().onRequest.AddListener(
      listener, [&](int api) { requests += api == CodeOf<CCGetVideoDataRequest>; });
  auto* videos = DlgPanelCtr::Open<MutilVideoDlgCtr>(0.5f);
  constexpr int kStepsPerSecond = 60;
  // These are 300 steps, and each one reports the old list again. Without a limit the dialog could
  // send a request in each of them.
  for (int step = 0; step < 5 * kStepsPerSecond; ++step, stage.steps())
    videos->SysnDataFinish();  // the server has sent the old list again
  EXPECT_EQ(requests, 5) << "there must be one request in each of the 5 seconds";
}

// The pairs show the limits. Letters outside ASCII and a very short domain pass. An address fails
// if it starts with a digit, contains a space or two @ signs, has a dot just before the @ or at
// its end, or has no dot in its domain.
TEST(SupportAddress, OnlyValidAddressesPass) {
  const std::pair<const char*, bool> cases[] = {{"ida@example.org", true},
                                                {"i.d-a+news@ex.io", true},
                                                {"ändy@bücher.de", true},
                                                {"a@b.c", true},
                                                {"", false},
                                                {"ida", false},
                                                {"1da@example.org", false},
                                                {"ida@@example.org", false},
                                                {"i da@example.org", false},
                                                {"ida@example.org.", false},
                                                {"ida.@example.org", false},
                                                {"ida@b", false}};
  for (const auto& [address, valid] : cases)
    EXPECT_EQ(SupportDlgCtr::CheckEmailValid(address), valid) << address;
}

TEST_F(RewardsTest, TheAnswerToAnOldSupportReportDoesNotCloseTheNewReport) {
  auto& support = dialog<SupportDlgCtr>();
  int sent = 0;
  NetMgr::Instance().onRequest.AddListener(support,
                                           [&](int api) { sent += api == CodeOf<CCSupportRequest>; });
  // Sends a report as a player would, and returns a copy of what the dialog should have sent: the
  // text, an empty line and the device's description. `OnResponse` receives this copy, which shows
  // the report that an answer belongs to.
  const auto write = [&](const std::string& text) {
    support.ShowIn(0.5f);
    stage.seconds(1);
    support.emailInput->setText("ida@example.org");
    support.contentInput->setText(text);
    support.OnSend();
    CCSupportRequest report;
    report.set_content(text + "\n\n" + support.device->text);
    return report;
  };
  const auto first = write("The ball went through the wall");
  support.OnClose();
  stage.seconds(1);
  const auto second = write("The cue has lost its tip");
  // The first report was closed without an answer. Its late success must not close the dialog,
  // which now shows the second.
  support.OnResponse(Var::RESULT_OK, &first);
  stage.seconds(1);
  EXPECT_EQ(OpenDialogs(), "SupportDlg");
  support.OnResponse(Var::RESULT_FAILED, &second);
  support.OnSend();
  // The three are the first report, the second, and the second again after its failure.
  EXPECT_EQ(sent, 3) << "the player must be able to send a failed report again";
  support.OnResponse(Var::RESULT_OK, &second);
  stage.seconds(1);
  EXPECT_EQ(OpenDialogs(), "");
}

TEST_F(RewardsTest, RewardsAreShownOneByOneAndEndOnce) {
  auto& rewards = dialog<RewardDlgCtr>();
  int callbacks = 0;
  // An empty list must not open an empty dialog.
  rewards.StartShowRewardData({});
  EXPECT_EQ(OpenDialogs(), "");
  rewards.StartShowRewardData({{Var::ITEM_TYPE_COIN, 0, 10}, {Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 2}});
  rewards.callBack_HideOver = [&] { ++callbacks; };
  // The dialog is open already. The gems must join the end of the row, without replacing the coins
  // or losing the callback.
  rewards.StartShowRewardData({{Var::ITEM_TYPE_GEM, 0, 3}});
  for (int type : {Var::ITEM_TYPE_COIN, Var::ITEM_TYPE_CUE_FRAG_COIN, Var::ITEM_TYPE_GEM}) {
    stage.seconds(2);
    EXPECT_EQ(rewards.thing->Shown().Type, type);
    EXPECT_NE(rewards.thing->icon->spriteName, "") << type;
    EXPECT_EQ(callbacks, 0);
    // The second click comes while the dialog changes to the next reward and must not skip it, or
    // the type expected in the next round would be wrong.
    for (int clicks = 0; clicks < 2; ++clicks) stage.tap("RewardDlg/Content/ok");  // a double click
  }
  stage.seconds(2);
  EXPECT_EQ(callbacks, 1);
  EXPECT_EQ(OpenDialogs(), "");
}

TEST_F(RewardsTest, SeveralClicksCollectARewardOnlyOnce) {
  const RewardItem1 piece{Var::ITEM_TYPE_FRAGMENT, 7, 1};
  int pieces = 0;
  RewardStageDlg::onCuePieceTaken.AddListener(*game.scene, [&](int) { ++pieces; });
  // Each entry shows the same cue piece in another dialog. All four have their button at the same
  // path, so one loop can test them.
  const std::pair<std::string, std::function<void()>> dialogs[] = {
      {"RewardDlg", [&] { dialog<RewardDlgCtr>().StartShowRewardData({piece}); }},
      {"Pack_Reward_Dlg", [&] { PackRewardDlgCtr::ShowInMenu(*game.scene, {piece}); }},
      {"CompensateRewardDlg",
       [&] {
         DlgPanelCtr::OpenAs<NoticeRewardDlg>("CompensateRewardDlg", 0.5f,
                                              NoticeRewardDlg::Notice{.gift = piece});
       }},
      {"OperationResponseDlg", [&] { Buy(Bought(Var::ITEM_TYPE_FRAGMENT, 7, 1)); }}};
  for (const auto& [name, show] : dialogs) {
    show();
    stage.seconds(3);
    EXPECT_EQ(OpenDialogs(), name);
    for (int clicks = 0; clicks < 4; ++clicks) {
      // `tap` tells whether the button took the click. The first click must count, and the three
      // after it, 0.1 s apart, must find the button closed to them.
      EXPECT_EQ(stage.tap(name + "/Content/ok"), clicks == 0) << name;
      stage.seconds(0.1f);
    }
    stage.seconds(2);
    EXPECT_EQ(OpenDialogs(), "");
    EXPECT_EQ(std::exchange(pieces, 0), 1) << name;
  }
}

TEST_F(RewardsTest, MoreThanFiveRewardsAreShownInTwoSteps) {
  auto& universe = dialog<UniverseDlgCtr>();
  std::vector<RewardItem1> seven(7, {Var::ITEM_TYPE_COIN, 0, 10});
  universe.ShowIn("WAITING", "", "", /*waiting=*/true);
  stage.seconds(1);
  EXPECT_TRUE(universe.spinner->activeInTree());
  // Seven rewards are shown as 5 and then 2, the empty group is skipped, and the last group shows
  // 1. The rewards also end the waiting state, so the spinner must be gone.
  universe.ShowRewardsSequence({seven, {}, {{Var::ITEM_TYPE_GEM, 0, 1}}}, "CONGRATULATIONS", "");
  // Counts the things that are visible in the tree, so one under a hidden parent doesn't count.
  const auto count = [&] {
    return std::count_if(universe.things.begin(), universe.things.end(),
                         [](auto& thing) { return thing->node().activeInTree(); });
  };
  for (int expected : {5, 2, 1}) {
    stage.seconds(2.5f);
    EXPECT_FALSE(universe.spinner->activeInTree());
    EXPECT_EQ(count(), expected);
    universe.OnDone();
  }
  stage.seconds(2);
  EXPECT_EQ(OpenDialogs(), "");
}

TEST(VipFactor, TheFactorOfTheTopCardGrowsWithItsPoints) {
  constexpr int kTopCard = VipBonusData::kTopCard - 1;  // as `lv` of the player's record, from 0 on
  VipBonusData row;
  // The same number is passed to `GetPlayerBonusRatio` below, which finds the row by it.
  row.m_Id = 3;
  // One factor for each card, from the first on: `lv` 0 has 1, `lv` 1 has 1.5, and the cards above
  // have 2.
  row.m_Bets = "1_1.5_2_2_2_2";
  row.m_OverFlow = "1";
  std::vector<VipBonusData> rows{row};
  // The rows must be prepared before `Replace` puts them into the table that `GetPlayerBonusRatio`
  // reads.
  VipBonusData::Prepare(rows);
  VipBonusData::Datas().Replace(rows);
  // With the top card, each 300,000 points add 1 (`m_OverFlow`) to the factor. 4500 and 7500 points are 1.5 %
  // and 2.5 % of them: both are rounded to 2 %.
  const struct {
    // With the top card, 450000 points are 1.5 times 300,000, so the factor is 2 + 1.5 = 3.5. For
    // 4500 points the share of 0.015 becomes 0.02, which gives 2.02. On lower cards the points add
    // nothing: `lv` 4 with 69000 stays at 2.
    int lv;
    int64_t exp;
    const char* text;
  } cases[] = {{0, 100, "x1"},
               {1, 900, "x1.5"},
               {4, 69000, "x2"},
               {kTopCard, 450000, "x3.5"},
               {kTopCard, 4500, "x2.02"},
               {kTopCard, 7500, "x2.02"},
               {9, 0, "x2"},    // counts as the top card
               {-3, 0, "x1"}};  // counts as the first card
  for (const auto& [lv, exp, text] : cases)
    EXPECT_EQ(VipBonusData::FactorText(VipBonusData::GetPlayerBonusRatio(3, lv, exp)), text)
        << lv << " " << exp;
}
}  // namespace
