/*
 * Plays the part of the server for the festivals: the tests build response messages, hand them to
 * the activity state, the module or the prize exchange, and then check the status, the callbacks
 * and the dialogs. The `FestivalScreens` tests check results directly, while the `EventScreens`
 * tests let stage time pass first, because dialogs open and close with a delay. Tables, activity
 * states, hidden letters and request numbers are reached through statics and singletons, so the
 * order of steps within a test matters.
 */
#include <gtest/gtest.h>

#include "core/module/ModuleManager.h"
#include "core/time/TimeUtil.h"
#include "data/GameData.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/events/ActivityGoodsPriceData.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/PackRewardDlgCtr.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "events/EventScreens.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/FestivalPrizes.h"
#include "events/festival/LetterBox.h"
#include "events/festival/LetterDlgs.h"
#include "events/festival/PrizeExchange.h"
#include "events/midsummer/MidsummerModule.h"
#include "events/midsummer/MidsummerView.h"
#include "net/NetMgr.h"
#include "proto/poolproto.h"
#include "shop/ShopTypes.h"
#include "ui/MenuLink.h"
#include "ui/SpriteName.h"
#include "ui/inf/NetWaiting.h"

namespace {
constexpr int kS = 4, kA = 7;    // ids of letters
constexpr int kCheerPrize = 84;  // the prize for the word CHEER

class FestivalScreens : public testing::Test {
 protected:
  // Other tests replace rows in the shared tables, so the tables are loaded anew before a test
  // looks up prizes or prices.
  FestivalScreens() {
    GameData::Restart();
    GameData::Load();
  }
  /// Applies a list from the server. `endsIn`, `exchangeEndsIn`: ms from now. `letters`: ids and numbers.
  static void ApplyList(int64_t endsIn, int64_t exchangeEndsIn,
                        const std::vector<std::pair<int, int>>& letters = {}) {
    CCGetActivityResponse list;
    auto& item = *list.add_activity_items();
    item.set_activity_id(FestivalModel::kActivity);
    // The message holds absolute server times, so the offsets are added to the server's clock. A
    // negative offset gives a time that has passed: -1000 means that the festival ended a second
    // ago.
    item.set_end_time(TimeUtil::CurrentTimeMills_Server() + endsIn);
    item.set_exchange_end_time(TimeUtil::CurrentTimeMills_Server() + exchangeEndsIn);
    for (const auto& [id, num] : letters) {
      auto& letter = *item.mutable_goods()->add_items();
      letter.set_type(Var::FESTIVAL_ITEM_TYPE_ALPHABET);
      letter.set_id(id);
      letter.set_num(num);
    }
    FestivalModel::State().Apply(list);
  }
};

TEST_F(FestivalScreens, ALetterThatIsNeededTwiceMustBeOwnedTwice) {
  // All letters of CHRISTMAS except A and one S.
  ApplyList(1000, 2000, {{kS, 1}, {0, 1}, {1, 1}, {2, 1}, {3, 1}, {5, 1}, {6, 1}});
  const auto& prize = *ActivityExchangeData::GetDataById(FestivalModel::kGreatPrize);
  const auto word = FestivalModel::WordOf(prize);
  ASSERT_EQ(word.size(), 9);
  // One entry for each place in the word, in its order. The single S fills the fifth place, so the
  // ninth gets nothing, although the same id is owned. The eighth is the A, which the list above
  // leaves out.
  EXPECT_EQ(FestivalModel::HasLetters(word), (std::vector<bool>{1, 1, 1, 1, 1, 1, 1, 0, 0}))
      << "the player has the first S";
  // Missing letters come in the order of the word, and only as often as they lack: S is needed
  // twice and owned once, so it appears once.
  EXPECT_EQ(FestivalModel::MissingLetters(prize), (FestivalModel::Word{kA, kS}))
      << "a letter that the server has never named is missing, too";
  // This set is static and outlives the test. It must not stay filled, because a later test
  // expects it to be empty.
  FestivalModel::hiddenLetters = {0};
  EXPECT_EQ(FestivalModel::MissingLetters(prize), (FestivalModel::Word{0, kA, kS}))
      << "a letter in a closed box must count as missing";
  FestivalModel::RevealLetters();
}

TEST_F(FestivalScreens, TheFestivalNeedsItsDownloadedCue) {
  constexpr int kGreatPrizeCue = 10005;
  FestivalModule module;
  const auto status = [&module] { return module.CheckFestivalStatus(/*showWarning=*/false); };
  ApplyList(1000, 2000);
  // The list alone is not enough: the festival is running by its times, but its cue has not been
  // downloaded.
  EXPECT_EQ(status(), FestivalModule::kUnavailable);
  ObjResourceMgr::AssumeDownloaded(kGreatPrizeCue);
  EXPECT_EQ(status(), FestivalModule::kRunning);
  // A refusal carries no activity and no times, so the status after it can't come from this
  // message's dates.
  CCGetActivityResponse refusal;
  refusal.set_result(Var::RESULT_ERR_OTHER);
  FestivalModel::State().Apply(refusal);
  EXPECT_EQ(status(), FestivalModule::kOnlyExchange)
      << "the player must be able to exchange after a refused list";
  // Two ends are tested apart: here the festival is over, but exchanges are open for 2 more
  // seconds. The next list puts both ends in the past.
  ApplyList(-1000, 2000);
  EXPECT_EQ(status(), FestivalModule::kOnlyExchange)
      << "the player must be able to exchange after the festival";
  ApplyList(-2000, -1000);
  EXPECT_EQ(status(), FestivalModule::kUnavailable);
}

TEST_F(FestivalScreens, ALateAnswerDoesNotConfirmANewerPurchase) {
  FestivalModule module;
  // Builds a successful answer about one letter and delivers it under the given request number.
  // The message type can't be deduced from the arguments, so the calls name it with
  // `operator()<...>`.
  const auto answerRequest = [&]<class Answer>(const char* name, int letter, int request) {
    const auto answer = std::make_shared<Answer>();
    answer->set_result(Var::RESULT_OK);
    answer->set_activity_id(FestivalModel::kActivity);
    auto& item = *answer->add_items();
    item.set_type(Var::FESTIVAL_ITEM_TYPE_ALPHABET);
    item.set_id(letter);
    module.HandleMessage(name, {std::shared_ptr<const Answer>(answer), request});
  };
  const auto* row = ActivityGoodsPriceData::GetDataByRewardItem(Var::FESTIVAL_ITEM_TYPE_ALPHABET, kS,
                                                                FestivalModel::kActivity);
  // Requests are numbered. This can be any request: the purchase below gets the next number.
  const int earlierRequest = NetMgr::Instance().RoomMgrStateRequest();
  int bought = 0;
  module.BuyOrSellLetters({{row->m_Id, 1}}, [&](const auto&) { ++bought; });
  answerRequest.operator()<CCOpenActivityBoxResponse>("ResponseOpenActivityBox", kS, earlierRequest);
  EXPECT_TRUE(FestivalModel::hiddenLetters.empty()) << "no box is opening that could show the letter";
  // Result, activity and letter all fit the open purchase. Only the request number tells that this
  // answer belongs to something else.
  answerRequest.operator()<CCActivityGoodsDealResponse>("ResponseGoodsDeal", kS, earlierRequest);
  EXPECT_EQ(bought, 0) << "this is the answer to an earlier purchase of the same letter";
  // The purchase took the number after `earlierRequest`. This holds only as long as no other
  // request is sent between the two.
  answerRequest.operator()<CCActivityGoodsDealResponse>("ResponseGoodsDeal", kS, earlierRequest + 1);
  EXPECT_EQ(bought, 1);
}

TEST_F(EventScreens, FestivalRewardsAreShownCompletely) {
  LoadDialogs();
  // The `type_identity` argument only carries the dialog's type, so that it can be deduced in a
  // plain call. A dialog that was never loaded counts as closed. Each call lets two more seconds
  // pass, so two checks in a row look at different moments.
  const auto isOpenAfterTwoSeconds = [this]<class Dialog>(std::type_identity<Dialog>) {
    stage.seconds(2);
    const auto* dialog = DlgPanelCtr::Instance()->getIfLoaded<Dialog>();
    return dialog && dialog->M_IsVisible();
  };
  const RewardItem1 letter{Var::FESTIVAL_ITEM_TYPE_ALPHABET, kS, 1}, gems{Var::ITEM_TYPE_GEM, 0, 5};
  for (const auto& inside : {std::vector{letter, letter}, {letter, gems}, std::vector(4, letter)}) {
    LetterBox::Show(inside);
    // Up to three letters have their own dialog. All other rewards use the general dialog.
    const bool areFewLetters = inside == std::vector{letter, letter};
    EXPECT_EQ(isOpenAfterTwoSeconds(std::type_identity<FestivalGotLettersDlgCtr>()), areFewLetters)
        << inside.size() << " rewards";
    EXPECT_EQ(isOpenAfterTwoSeconds(std::type_identity<UniverseDlgCtr>()), !areFewLetters)
        << inside.size() << " rewards";
    // Without this, the dialog of one round could still be open in the next and spoil its check.
    UIMgr2D::Instance().HideAllViews();
  }
  // The empty answer comes first. Nothing is hidden between the rounds, so a pack dialog left over
  // from two prizes could be mistaken for a reaction to none.
  for (const int prizes : {0, 2}) {
    PrizeExchange::RequestPrize(FestivalModel::kActivity, kCheerPrize);
    CCHandleActivityExchangeResponse answer;
    for (int i = 0; i < prizes; ++i) answer.add_items()->set_type(Var::ITEM_TYPE_BOX);
    PrizeExchange::HandleAnswer(answer);
    EXPECT_EQ(isOpenAfterTwoSeconds(std::type_identity<PackRewardDlgCtr>()), prizes > 0);
    EXPECT_FALSE(isOpenAfterTwoSeconds(std::type_identity<OperationResponseDlgCtr>()))
        << "the dialog must close: it shows only a single prize or a refusal";
  }
  UIMgr2D::Instance().HideAllViews();
  PrizeExchange::RequestPrize(FestivalModel::kActivity, kCheerPrize);
  // `OperationResponseDlgCtr` shows the single prize of the first answer. The second answer, which no dialog
  // waits for, must not close it.
  for (const int prizes : {1, 2}) {
    CCHandleActivityExchangeResponse answer;
    for (int i = 0; i < prizes; ++i) answer.add_items()->set_type(Var::ITEM_TYPE_BOX);
    PrizeExchange::HandleAnswer(answer);
    EXPECT_TRUE(isOpenAfterTwoSeconds(std::type_identity<OperationResponseDlgCtr>()))
        << "the answer to the player's exchange must be shown";
  }
}

TEST_F(EventScreens, FestivalRewardsWaitForTheMenuWhenAMatchBegins) {
  // The fixture doesn't register the shop's types. The type registry outlasts a test, so they are
  // added only if they are not there yet.
  if (!types().find("BoxAnimationCtr")) addShopTypes();
  LoadDialogs();
  Node& box = *instantiate("shop/BoxOpening", &UIMgr2D::Instance().node());
  const auto isBoxShown = [&box] { return box.find("room")->activeSelf(); };
  DlgPanelCtr& dialogs = *DlgPanelCtr::Instance();
  const auto areLettersShown = [&] { return dialogs.isVisible<FestivalGotLettersDlgCtr>(); };
  LetterBox::Show({{Var::FESTIVAL_ITEM_TYPE_ALPHABET, kS, 1}});
  // Half a second is short enough to interrupt the reward while it is still being presented. The
  // match then begins with the letter not yet seen.
  stage.seconds(0.5f);
  UIMgr2D::Instance().HideAllViews();
  GameState::Instance().M_SceneState = SceneState::PLAY;
  EXPECT_FALSE(isBoxShown());
  // Waiting longer than any other step of this test shows that the letters are held back, not just
  // slow.
  stage.seconds(5);
  EXPECT_FALSE(areLettersShown());
  BoxAnimationCtr::ShowWaitingBox(0);  // as when the player opens a cue box, until the server answers
  UIMgr2D::Instance().HideAllViews();
  EXPECT_FALSE(isBoxShown());
  GameState::Instance().M_SceneState = SceneState::MENU;
  stage.seconds(1);
  EXPECT_TRUE(areLettersShown());
  UIMgr2D::Instance().HideAllViews();

  Node::create("waiting", &UIMgr2D::Instance().node()).add<NetWaiting>();
  FestivalModule module;
  int bought = 0;
  // Requests are numbered: any request tells the number of the next one.
  const int dealRequest = NetMgr::Instance().RoomMgrStateRequest() + 1;
  const auto* row = ActivityGoodsPriceData::GetDataByRewardItem(Var::FESTIVAL_ITEM_TYPE_ALPHABET, kS,
                                                                FestivalModel::kActivity);
  // The callback belongs to the page that buys. The next line closes all views before the answer
  // arrives, so the callback must not run, but the bought letters must still appear in the general
  // dialog.
  module.BuyOrSellLetters({{row->m_Id, 2}}, [&](const auto&) { ++bought; });
  UIMgr2D::Instance().HideAllViews();
  const auto answer = std::make_shared<CCActivityGoodsDealResponse>();
  answer->set_activity_id(FestivalModel::kActivity);
  answer->add_items()->set_type(Var::FESTIVAL_ITEM_TYPE_ALPHABET);
  module.HandleMessage("ResponseGoodsDeal",
                       {std::shared_ptr<const CCActivityGoodsDealResponse>(answer), dealRequest});
  EXPECT_EQ(bought, 0) << "the page that waited for the answer is closed";
  stage.seconds(1);
  EXPECT_TRUE(dialogs.isVisible<UniverseDlgCtr>());
}

TEST_F(EventScreens, PrizesMissingInANewTableDisappear) {
  auto* page = stage.show("events/FestivalGetPrizeDlg")->get<FestivalGetPrizeDlgCtr>();
  // Fills the page from the full table first, so that there are cards which the smaller tables
  // must remove.
  page->Refresh();
  // Copies the row, because `Prizes()` gives a pointer and the table is about to be replaced.
  std::vector rows{*FestivalModel::Prizes()[1]};  // not the great prize
  for (const int remaining : {1, 0}) {
    rows.resize(size_t(remaining));
    ActivityExchangeData::Datas().Replace(rows);
    page->Refresh();
    const auto cards = page->node().allBelow<FestivalPrizeItem>();
    // Counts active cards only, so the page may keep unused cards as long as they are switched
    // off.
    EXPECT_EQ(std::ranges::count_if(cards, &FestivalPrizeItem::active), remaining);
  }
}

TEST_F(EventScreens, TheMidsummerPageClosesWhenTheFestivalEnds) {
  LoadDialogs();
  ActivityState& midsummer = ActivityState::Of(MidsummerModule::kActivity);
  CCGetActivityResponse list, refusal;
  list.add_activity_items()->set_activity_id(MidsummerModule::kActivity);
  // 100 s is far more than the stage time that this test spends, so the page closes because of the
  // server's message and not because of the clock.
  list.mutable_activity_items(0)->set_end_time(TimeUtil::CurrentTimeMills_Server() + 100000);
  refusal.set_result(Var::RESULT_ERR_OTHER);
  // At the end, the server sends a list without the festival, or refuses to send a list.
  for (const auto& end : {CCGetActivityResponse(), refusal}) {
    midsummer.Apply(list);
    DlgPanelCtr::Open<MidsummerView>(0.1f);
    // The same list again, now with the page open: an update that still contains the festival must
    // not close it.
    midsummer.Apply(list);
    stage.seconds(1);
    EXPECT_TRUE(DlgPanelCtr::Instance()->isVisible<MidsummerView>());
    midsummer.Apply(end);
    stage.seconds(1);
    EXPECT_FALSE(DlgPanelCtr::Instance()->isVisible<MidsummerView>());
  }
}

TEST_F(EventScreens, TheMenuRemovesTheFestivalWhenItsTimeIsOver) {
  constexpr int kPrizeCue = 10008;
  LoadDialogs();
  ObjResourceMgr::AssumeDownloaded(kPrizeCue);
  ModuleManager::Instance().CreateModule("MidsummerModule");
  CCGetActivityResponse list;
  list.add_activity_items()->set_activity_id(MidsummerModule::kActivity);
  list.mutable_activity_items(0)->set_end_time(TimeUtil::CurrentTimeMills_Server() + 3000);
  ActivityState::Of(MidsummerModule::kActivity).Apply(list);
  ASSERT_TRUE(MenuLink::IsRegistered("festival"));
  stage.load(R"({ "name": "button",
    "components": [{ "type": "UIFestivalBtn", "picture": "picture", "has": "has", "festivalCoinNumLabel": "has" }],
    "children": [{ "name": "picture", "sprite": "kit:coin" }, { "name": "has", "label": { "text": "" } }] })");
  // The festival ends after 3 s. The first check comes at 2 s and the second at 2 + 3 = 5 s, with
  // no list applied in between, so only the clock can remove the link.
  stage.seconds(2);
  EXPECT_TRUE(MenuLink::IsRegistered("festival"));
  stage.seconds(3);
  EXPECT_FALSE(MenuLink::IsRegistered("festival")) << "the server sends no message at the end";
  // The manager is a singleton, so the module created above would otherwise live on into later
  // tests.
  ModuleManager::Instance().ReleaseAll();
}

TEST_F(EventScreens, FestivalCoinsHaveTheIconOfTheRunningFestival) {
  const Ref<Sprite> icon = &Node::create("icon").add<Sprite>();
  for (const auto& [activity, sprite] : {std::pair(MidsummerModule::kActivity, "MeadowAtlas:Coco_ICON"),
                                         {FestivalModel::kActivity, "MidsummerAtlas:Xmas_stocking_ICON"}}) {
    CCGetActivityResponse list;
    list.add_activity_items()->set_activity_id(activity);
    // Both lists go to the midsummer state. For it, the second one is a list without its own
    // festival, as at the end of midsummer, and the coins then need the other icon.
    ActivityState::Of(MidsummerModule::kActivity).Apply(list);
    for (const auto setIcon : {SpriteName::UpdateUISpriteName, SpriteName::UpdateUISpriteName_B}) {
      setIcon(Var::FESTIVAL_ITEM_TYPE_COIN, 0, icon);
      EXPECT_EQ(icon->spriteName, sprite);
    }
  }
}

TEST_F(EventScreens, EachMidsummerPrizeHasTheRightCard) {
  auto* page = stage.show("events/MidsummerView")->get<MidsummerView>();
  // Builds the cards in the table's original order. The second refresh must then give each row the
  // right kind of card, not just fill the old cards with new rows.
  page->Refresh();
  std::vector rows(ActivityExchangeData::Datas().begin(), ActivityExchangeData::Datas().end());
  // The new table begins with a wreath: a special prize, whose card is a `MidsummerStageTaskItem`.
  std::ranges::reverse(rows);
  ActivityExchangeData::Datas().Replace(rows);
  page->Refresh();
  const auto cards = page->node().allBelow<MidsummerTaskItem>();
  ASSERT_FALSE(cards.empty());
  EXPECT_TRUE(cards[0]->node().get<MidsummerStageTaskItem>());
  EXPECT_EQ(std::ranges::count_if(cards, &MidsummerTaskItem::CanGetReward), 0)
      << "no prize can be claimed yet";
}
}  // namespace
