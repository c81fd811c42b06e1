/*
 * Checks the offers of the game, from the layouts in which they may be drawn to the panel, the
 * piggy bank and the VIP page that show them. An offer enters the panel either directly through
 * `AddChipPromotionDlg` or from the player's stored data through `ChipPromotMgr::Init`, and a
 * purchase answer takes it out again. The panel, the game data and the type registry are shared by
 * the tests of the process. The fixture therefore restarts the data and drops the stored offer
 * before a test, and empties the panel after it.
 */
#include <gtest/gtest.h>

#include "core/CoreTypes.h"
#include "core/time/TimeUtil.h"
#include "data/GameData.h"
#include "data/downloads/BundleLayout.h"
#include "data/records/PlayerData.h"
#include "data/records/RecordJson.h"
#include "data/records/SettingData.h"
#include "data/tables/offers/ChipPromotionData.h"
#include "dialogs/DialogTypes.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "engine/io/Files.h"
#include "engine/scene/Resources.h"
#include "net/NetMgr.h"
#include "offers/OfferTypes.h"
#include "offers/piggy/PiggyModule.h"
#include "offers/promotions/ChipPromotMgr.h"
#include "offers/promotions/PromotionPanelCtr.h"
#include "offers/vip/VipViews.h"
#include "proto/poolproto.h"
#include "ui/MenuLink.h"
#include "ui/Screens.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {

class Promotions : public Screens {
 protected:
  Promotions() {
    GameData::Restart();
    // The registry of types outlives a test, so registration is skipped if `DlgQueue` is already
    // known. The core types have their own check inside, because other tests may have added them
    // without the dialogs and offers.
    if (!types().find("DlgQueue")) {
      if (!types().find("ScreenAdaptor")) addCoreTypes(types());
      addDialogTypes();
      addOfferTypes();
    }
    LoadDialogs();
    // Tests that need a stored offer fill this optional with `emplace`. Without the reset, an
    // offer from the record could join those that a test adds.
    GameData::Instance().playerData.chipPromotPrefsData.reset();
  }
  ~Promotions() override { Panel().ClearAll(); }
  static PromotionPanelCtr& Panel() { return *PromotionPanelCtr::Instance(); }
  // The end is an absolute time in milliseconds: 100 seconds become now + 100000. With 0 seconds
  // the offer has ended as soon as it is added.
  static void AddOffer(const std::string& sku, int64_t seconds = 100) {
    Panel().AddChipPromotionDlg(
        {.promotions = {{1, sku}}, .end = TimeUtil::CurrentTimeMills() + seconds * 1000});
  }
  // Hands the answer straight to the panel, without the network. It has just the product's id, so
  // the sku is what links a purchase to its offer.
  static void Buy(const std::string& sku) {
    CCBuyItemResponse answer;
    answer.set_product_id(sku);
    Panel().ResponseBuying(answer);
  }
  // Uses the strip's selected index on the list of posters, so both must have the same order, and
  // at least one offer must be left.
  static std::string ShownSku() {
    return Panel().Posters()[size_t(Panel().strip->M_CurSelectedId())]->Offer().promotions[0].Sku;
  }
};

TEST_F(Promotions, ADownloadedLayoutMayOnlyShowAnOffer) {
  for (const std::string name : {"PromotCueDlg", "PromotTableDlg", "PromotBoxDlg", "PromotGemDlg"})
    EXPECT_EQ(ValidateLayout(readFile(assetRoot() + "/bundles/" + name + "/" + name + ".json").value(), name),
              "");

  /// Returns a layout with so many nodes above the innermost node.
  const auto nested = [](int depth) {
    // The innermost node adds one level: `nested(15)` is 16 levels deep and is accepted,
    // `nested(16)` has 17 and is refused.
    std::string text;
    for (int i = 0; i < depth; ++i) text += R"({ "name": "a", "children": [)";
    text += R"({ "name": "a" })";
    for (int i = 0; i < depth; ++i) text += "] }";
    return text;
  };
  // Each OfferGood has several nodes, so together they have more than the 400 that are allowed.
  std::string manyNodes = R"({ "name": "a", "children": [)";
  // The text itself has just 102 nodes: the root, 100 uses and the last child. It exceeds the
  // limit only if the nodes of the used layout are counted each time.
  for (int i = 0; i < 100; ++i) manyNodes += R"({ "use": "common/OfferGood" },)";
  manyNodes += R"({ "name": "last" }] })";
  EXPECT_EQ(ValidateLayout(nested(15), "Mine"), "");
  // A layout, and a word in the reason for which it is refused.
  const std::pair<std::string, const char*> refused[] = {
      {nested(16), "deep"},
      {nested(20000), "deep"},
      {manyNodes, "400 nodes"},
      {R"({ "name": "a", )", "parse"},
      {R"({ "name": "a", "components": [{ "type": "DlgQueue" }] })", "DlgQueue"},
      {R"({ "use": "Brenn/SettingDlg" })", "SettingDlg"},
      {R"({ "use": "common/../Brenn/SettingDlg" })", "common/.."},
      {R"({ "name": "a", "set": { "b": { "use": "Brenn/SettingDlg" } } })", "SettingDlg"},
      {R"({ "name": "a", "button": "SettingDlgCtr.OnLogout" })", "SettingDlgCtr.OnLogout"},
      {R"({ "name": "a", "components": [{ "type": "PromotionDlgCtr", "buyButtons": [], "timeLeftLabel": "/UI" }] })",
       "/UI"},
      {R"({ "name": "a", "components": [{ "type": "PromotionDlgCtr", "buyButtons": ["../b"] }] })",
       "buyButtons"},
      {R"({ "name": "a", "sprite": "menu:Online" })", "menu:Online"},
      {R"({ "name": "a", "picture": {} })", "Picture"}};
  // The layout with 20000 levels must also end with a reason, not with an exhausted stack. The
  // case with `set` hides a forbidden `use` one level below the place where it normally stands.
  for (const auto& [text, reason] : refused) {
    // An accepted layout gives an empty text, in which no reason can be found, so that also fails
    // here. The message shows 100 characters, as some of these layouts are very long.
    const auto fault = ValidateLayout(text, "Mine");
    EXPECT_NE(fault.find(reason), fault.npos) << text.substr(0, 100) << "\n" << fault;
  }
}

TEST_F(Promotions, ThePanelKeepsTheVisibleOfferAndClosesAfterTheLastPurchase) {
  for (const char* sku : {"a", "b", "c", "d"}) AddOffer(sku);
  // The menu's link depends on the offers, not on whether the panel is open: it is there before
  // `ShowIn` and must be gone after the last purchase.
  EXPECT_TRUE(MenuLink::IsRegistered("offers"));
  Panel().ShowIn(0.3f);
  stage.seconds(1);
  Panel().strip->Loc(2, /*isAnimation=*/false);  // to "c"
  // This moves "c" from index 2 to index 1. The panel must follow the offer, not the index, or it
  // would jump to "d".
  Buy("a");
  EXPECT_EQ(ShownSku(), "c");
  Buy("d");
  EXPECT_EQ(ShownSku(), "c");
  // Now "b" and "c" are left and the last one is shown. Its index no longer exists after the
  // purchase, so the selection must wrap to index 0.
  Buy("c");
  EXPECT_EQ(ShownSku(), "b") << "after the last offer, the first must follow";
  // A sku that belongs to no offer must neither remove "b" nor close the panel.
  Buy("unknown");
  EXPECT_TRUE(Panel().M_IsVisible());
  Buy("b");
  stage.seconds(1);
  EXPECT_FALSE(Panel().M_IsVisible());
  EXPECT_FALSE(MenuLink::IsRegistered("offers"));
}

/// The panel removes ended offers once a second. In between, the player may open it.
TEST_F(Promotions, ThePanelDoesNotOpenIfTheLastOfferHasJustEnded) {
  constexpr const char* kReason = "only a poster has a button that closes the panel";
  // No time passes on the stage before the panel is opened, so the removal once a second has no
  // chance to take the ended offer away first.
  AddOffer("a", /*seconds=*/0);
  Panel().ShowIn(0.3f);
  EXPECT_FALSE(Panel().M_IsVisible()) << kReason;
  // Repeats the check for the second way to open the panel, which shows just offers with this item
  // type.
  Panel().AddChipPromotionDlg({.itemType = Var::ITEM_TYPE_CHIP_PROMOTION,
                               .promotions = {{1, "b"}},
                               .end = TimeUtil::CurrentTimeMills()});
  Panel().ShowOnlyChipPromot();
  EXPECT_FALSE(Panel().M_IsVisible()) << kReason;
}

TEST_F(Promotions, TheArrowsBetweenOffersDontWorkBelowADialog) {
  for (const char* sku : {"a", "b"}) AddOffer(sku);
  Panel().ShowIn(0.3f);
  stage.seconds(1);
  // The first tap proves that the path is right and the button works. The `false` below can then
  // only come from the dialog above it.
  EXPECT_TRUE(stage.tap("PromotionPanel/Content/arrows/right"));
  stage.seconds(1);
  DlgPanelCtr::Open<TipDlgCtr>("It is on its way");
  stage.seconds(1);
  EXPECT_FALSE(stage.tap("PromotionPanel/Content/arrows/right"));
}

TEST_F(Promotions, OnlyAHeavyLossOffersCoins) {
  // A loss is heavy if the fee was at least 51 % of the player's coins, or over 80 % in an all-in match.
  const struct {
    int64_t fee, left;  // coins; `left`: after the match
    bool isAllIn, isHeavy;
  } cases[] = {{1000, 900, false, true},
               {1000, 1000, false, false},
               {4000, 1000, true, false},
               {4000, 999, true, true}};
  // The player's coins before the match are `fee + left`. 1000 of 1900 is 52.6 % and heavy, 1000
  // of 2000 is 50 % and is not. All-in, 4000 of 5000 is exactly 80 % and not enough, while 4000 of
  // 4999 is just above it.
  for (const auto& [fee, left, isAllIn, isHeavy] : cases)
    EXPECT_EQ(ChipPromotMgr::IsHeavyLoss(fee, left, isAllIn), isHeavy) << fee << " of " << fee + left;
}

TEST_F(Promotions, TheOfferOfCoinsReturnsAfterARestartUntilItEnds) {
  constexpr int kOffer = 100003, kUnknownOffer = 99, kNoOffer = -1;  // ids
  constexpr int kOfferSeconds = 3600;
  // An offer with less than 30 seconds left doesn't return.
  const struct {
    int id;
    int64_t startedAgo;  // seconds; below 0: the device's clock was set back
    int64_t left;        // seconds; 0: the offer doesn't return
  } cases[] = {{kOffer, 3571, 0},     {kOffer, 3570, 30},     {kOffer, 60, 3540},
               {kOffer, -5000, 3600}, {kUnknownOffer, 60, 0}, {kNoOffer, 0, 0}};
  // With 3600 seconds in total, a start 3571 seconds ago leaves 29 and the offer is dropped, while
  // 3570 leaves 30 and it returns. A start in the future would give 8600 seconds, so the time left
  // is limited to the full 3600.
  for (const auto& [id, startedAgo, left] : cases) {
    // The reference stays valid for this round, because `Init` and the purchase change the record
    // in place. The next round replaces it.
    auto& stored = GameData::Instance().playerData.chipPromotPrefsData.emplace();
    stored.Init(id, {TimeUtil::CurrentTimeMills() - startedAgo * 1000}, kOfferSeconds);
    ChipPromotMgr::Init();
    ASSERT_EQ(Panel().HasPromot(), left > 0) << id << ", " << startedAgo;
    // An offer that doesn't return must also be erased from the record, which is marked by the id
    // -1.
    EXPECT_EQ(stored.id, left > 0 ? id : kNoOffer);
    if (left == 0) continue;
    EXPECT_EQ(Panel().Posters()[0]->Offer().TimeLeft(), left) << startedAgo;
    // The purchase also empties the panel, which the next case needs: otherwise `HasPromot` would
    // still find this offer.
    Buy(Panel().Posters()[0]->Offer().promotions[0].Sku);
    EXPECT_EQ(stored.id, kNoOffer) << "a bought offer must not return";
  }
}

/// The player has paid and closed the game. At the next start, the server delivers the coins before the
/// stored offer is added again.
TEST_F(Promotions, AnOfferOfCoinsDoesNotReturnIfItIsDeliveredAfterARestart) {
  const ChipPromotionData& offer = *ChipPromotionData::Datas().At(0);
  auto& stored = GameData::Instance().playerData.chipPromotPrefsData.emplace();
  stored.Init(offer.m_Id, {TimeUtil::CurrentTimeMills()}, offer.m_LimitTime);
  // Somebody else's product must leave the record alone, so that the next check isn't passed by a
  // purchase that erases everything.
  Buy("unknown");
  EXPECT_EQ(stored.id, offer.m_Id);
  // The panel has no poster for this offer yet, so the purchase must be matched with the stored
  // record. Otherwise `Init` would offer the coins again.
  Buy(offer.m_BillPrice);
  ChipPromotMgr::Init();
  EXPECT_FALSE(Panel().HasPromot());
}

TEST_F(Promotions, ThePiggyBankShowsItsCoinsEvenIfTheAnswerOmitsThem) {
  PiggyModule bank;
  bank.Create({});
  GameData::Instance().playerData.other_data.PiggyCoinNum = 1500;
  bank.OnBreakPiggy();
  CCBuyItemResponse answer;
  answer.set_type(Var::ITEM_TYPE_PIGGY);
  answer.set_id(0);
  // The answer has a type and an id but no amount, so the 1500 in the dialog must come from the
  // player's own data.
  NetMgr::Instance().messages.Simulate(answer);
  stage.seconds(1);
  const auto* dialog = DlgPanelCtr::Instance()->getIfLoaded<RewardDlgCtr>();
  ASSERT_TRUE(dialog && dialog->M_IsVisible());
  EXPECT_EQ(dialog->thing->Shown().Num, 1500);
}

TEST_F(Promotions, APiggyBankStaysAtMostTwoDays) {
  constexpr int64_t kHour = 3600000;
  PiggyModule bank;
  GameData::Instance().playerData.other_data.PiggyCoinNum = 1500;
  // A stored end 20 hours ahead is kept, and one a year ahead is cut to 48 hours.
  for (const auto& [stored, left] : {std::pair(20, 20), {24 * 365, 48}}) {  // hours
    GameData::Instance().settingData.PiggyHideTime =
        StoredTimeText({TimeUtil::CurrentTimeMills() + stored * kHour});
    // An empty answer says that the server has switched the bank off.
    bank.HandleMessage("ResponseGetPiggyState", {std::make_shared<const CCGetPiggyStateResponse>()});
    // The tolerance of 0.01 hours is 36 seconds, which covers the time that passes between storing
    // and reading.
    EXPECT_NEAR(bank.GetRemainingTime().TotalHours(), left, 0.01);
  }
}

TEST_F(Promotions, TheOpenVipPageFollowsLateChanges) {
  const Ref<VipPrivilegeView> page = DlgPanelCtr::Open<VipPrivilegeView>(0.3f);
  std::vector rows(VipBonusData::Datas().begin(), VipBonusData::Datas().end());
  // A copy of the last row makes the table one longer than when the page was opened, so a page
  // that keeps its old rows is noticed.
  rows.push_back(rows.back());
  VipBonusData::Datas().Replace(rows);
  constexpr int kCard = 3;  // index
  GameData::Instance().playerData.vipData.level = kCard;
  // Both changes come before this call, which has to bring the open page up to date with the table
  // and the level at once.
  UIMgr2D::Instance().UpdateUI_Out();
  EXPECT_EQ(page->rows->Count(), int(rows.size()));
  EXPECT_EQ(page->own->position().x, page->cards[kCard]->position().x)
      << "the card of the new level must be highlighted";
}

}  // namespace
