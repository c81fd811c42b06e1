#include <fmt/format.h>
#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <set>

#include "core/CoreTypes.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/BoxData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/PurchaseItemData.h"
#include "dialogs/DialogTypes.h"
#include "engine/io/Files.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "platform/Payment.h"
#include "proto/poolproto.h"
#include "shop/ShopPanelCtr.h"
#include "shop/ShopTypes.h"
#include "shop/boxes/BoxAnimationCtr.h"
#include "shop/cues/CueGroupCtr.h"
#include "shop/cues/CueUpgradeDlg.h"
#include "shop/store/Deliveries.h"
#include "shop/store/PurchaseDlgCtr.h"
#include "ui/FoundMatch.h"
#include "ui/Screens.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

using testing::ElementsAre;

namespace {
class ShopTest : public Screens {
 protected:
  ShopTest() {
    GameData::Restart();
    GameData::Load();
    if (!types().find("DoTweenAnimationPanel")) addCoreTypes(types());
    if (!types().find("DlgQueue")) addDialogTypes();
    if (!types().find("PurchaseItem")) addShopTypes();
  }
};

TEST_F(ShopTest, EveryCueIsInATabAndTheCueInUseComesFirst) {
  GameData& data = GameData::Instance();
  const CueData& festival =
      *CueData::Datas().Find([](const CueData& cue) { return cue.m_Type == CueData::TYPE_FESTIVAL; });
  CCPlayer player;
  player.set_id(data.playerData.id);
  constexpr int kCueInUse = 3;
  for (const int id : {0, kCueInUse, 5, festival.m_Id}) player.mutable_asset_data()->add_cues()->set_id(id);
  player.mutable_asset_data()->set_cue_id(kCueInUse);
  data.poolData.UpdateSelfData_Base(player);

  EXPECT_THAT(CueGroupCtr::CuesOf(CueGroupCtr::kOwned), ElementsAre(kCueInUse, festival.m_Id, 5, 0));
  const auto collection = CueGroupCtr::CuesOf(CueGroupCtr::kCollection);
  EXPECT_TRUE(std::ranges::is_sorted(collection, std::greater()))
      << "the cues must be in the reverse order of the data table";
  // A festival cue is only in the tab of the player's own cues, which isn't counted here.
  std::multiset<int> listed;
  for (int tab = 0; tab < CueGroupCtr::kOwned; ++tab)
    for (const int id : CueGroupCtr::CuesOf(tab)) listed.insert(id);
  for (const CueData& cue : CueData::Datas())
    EXPECT_EQ(listed.count(cue.m_Id), cue.m_Type == CueData::TYPE_FESTIVAL ? 0u : 1u) << cue.m_name;
}

TEST_F(ShopTest, ABoxWithoutAModelIsSkipped) {
  game.scene->node().add<BoxAnimationCtr>();  // has no models
  int callbacks = 0;
  for (const int id : {-1, 0, 7})
    EXPECT_FALSE(BoxAnimationCtr::PlayBoxAnimation(id, [&] { ++callbacks; }))
        << "there is no animation to play";
  EXPECT_EQ(callbacks, 3);
}

TEST_F(ShopTest, ThePriceOfAPackDoesNotChangeItsVipPoints) {
  auto packs = std::vector(PurchaseItemData::Datas().begin(), PurchaseItemData::Datas().end());
  constexpr int kPack = 1;
  packs[kPack].m_Price = 349;  // not the usual price
  PurchaseItemData::Datas().Replace(packs);
  auto* pack = stage.show("UI/CoinItem")->get<PurchaseItem>();
  pack->UpdateUI(kPack);
  EXPECT_EQ(pack->points->text, "+180");
}

TEST_F(ShopTest, APackShowsItsAmountWithTheVipFactor) {
  auto* pack = stage.show("UI/CoinItem")->get<PurchaseItem>();
  constexpr int kLargestCoinPack = 5, kSmallestGemPack = 6, kSecondCard = 1, kTopCard = 5;
  auto& vip = GameData::Instance().playerData.vipData;
  vip.level = kSecondCard;
  pack->UpdateUI(kSmallestGemPack);
  EXPECT_EQ(pack->result->text, "53") << "50 x 1.05 = 52.5, and halves are rounded up";
  vip.level = kTopCard;
  vip.exp = 75000;  // a quarter of the points that add 0.05 to the factor 1.75
  pack->UpdateUI(kLargestCoinPack);
  EXPECT_EQ(pack->result->text, "1,762,500");
}

TEST_F(ShopTest, ALateUpgradeIsNotShownOnAnotherCue) {
  LoadDialogs();
  GameData::Instance().playerData.cuePieceNum = 1000;  // enough for each upgrade
  auto& page = mustExist(DlgPanelCtr::Open<CueUpgradeDlg>(0.5f, /*cueId=*/1));
  /// Answers the request to upgrade a cue, and returns whether the page shows an upgrade.
  const auto showsUpgrade = [&page](int cue) {
    CCUpgradeCueRequest request;
    request.set_cue_id(cue);
    NetMessage answer;  // without the cue, which the server may omit
    answer.api = CodeOf<CCUpgradeCueResponse>;
    answer.answeredRequest = std::make_shared<PendingRequest>(
        PendingRequest{.api = CodeOf<CCUpgradeCueRequest>, .body = request.SerializeAsString()});
    NetMgr::Instance().messages.Handle(answer);
    return page.sparks->activeSelf();
  };
  EXPECT_FALSE(showsUpgrade(0));
  CCUpgradeCueResponse late;  // after the timeout, the answer has no request
  late.set_result(Var::RESULT_OK);
  late.set_cue_id(0);
  NetMgr::Instance().messages.Simulate(late);
  EXPECT_FALSE(page.sparks->activeSelf()) << "the page has shown the upgrade of another cue";
  EXPECT_TRUE(page.upgradeBtn->isClickable());
  EXPECT_TRUE(showsUpgrade(1));
  EXPECT_FALSE(page.upgradeBtn->isClickable()) << "the next upgrade must wait until this one was shown";
  page.ShowIn(0.5f, /*cueId=*/0);
  EXPECT_FALSE(showsUpgrade(1)) << "a missing cue must not be read as cue 0";
}

TEST_F(ShopTest, ADataTableWithGapsIsShownWithoutEmptyCards) {
  LoadDialogs();
  for (const std::string table : {"FragmentBox", "Table"}) {
    // The data tables of the boxes and the pool tables get the rows 0 and 2: row 1 is missing.
    writeFile(dataFolder() + "/Resources/Config/" + table + ".txt",
              "new[sp]\n2[sp]\nm_Id,m_id,[sp]\n0,0,[sp]\n2,2,[sp]\n");
    GameData::Instance().ReloadData(table);
  }
  GameData::Instance().assetData.boxes[AssetData::Key(2)] = {.id = 2, .num = 3};
  const Ref<ShopPanelCtr> shop = DlgPanelCtr::Open<ShopPanelCtr>(0.5f);
  EXPECT_EQ(shop->categories->boxes->node().find("rule")->get<Label>()->text, "3 to open");
  shop->categories->tables->onClick();
  EXPECT_TRUE(shop->tables->cards[1]->active()) << "there must be no empty card between two";
  EXPECT_FALSE(shop->tables->cards[2]->active());
  for (int swipe = 0; swipe < 3; ++swipe) {  // more swipes than tables
    shop->tables->Drag(-200);                // design units, to the left: far enough to change the table
    shop->tables->DragOver();
    stage.seconds(1);
  }
  EXPECT_EQ(shop->tables->cards[1]->node().position().x, 0) << "the last card must stay in the middle";
}

TEST_F(ShopTest, ABoxMissingInANewDataTableIsNotBought) {
  LoadDialogs();
  const Ref<BuyCueBoxDlgCtr> dialog = DlgPanelCtr::Open<BuyCueBoxDlgCtr>(0.5f);
  stage.seconds(1);
  dialog->boxes->items[0]->buy->onClick();  // buys once the dialog has closed
  BoxData::Datas().Replace({});
  stage.seconds(1);  // the purchase begins, and must not read the missing row
  EXPECT_FALSE(dialog->M_IsVisible());
}

TEST_F(ShopTest, AnOpenTabFollowsANewDataTable) {
  LoadDialogs();
  const Ref<ShopPanelCtr> shop = DlgPanelCtr::Open<ShopPanelCtr>(0.5f, /*showCue=*/true);
  constexpr int kCount = 120;           // more cues than in the built-in table
  for (const int firstId : {0, 200}) {  // the second table has other cues than the first
    std::string table = fmt::format("new[sp]\n{}[sp]\nm_Id,m_name,m_Type,[sp]\n", kCount);
    for (int id = firstId; id < firstId + kCount; ++id)
      table += fmt::format("{0},Cue {0},{1},[sp]\n", id, CueData::TYPE_STANDARD);
    writeFile(dataFolder() + "/Resources/Config/Cue.txt", table);
    GameData::Instance().ReloadData("Cue");
    EXPECT_EQ(shop->cues->list->rows->Count(), kCount);
    EXPECT_EQ(shop->cues->list->rows->RowAt(0)->get<CueCard>()->front->title->text,
              fmt::format("Cue {}", firstId));
  }
}

/// The close button of a department, here the cues, leads back to the shop's first page. There, the same
/// button closes the shop.
TEST_F(ShopTest, ADoubleClickThatClosesADepartmentStaysInTheShop) {
  LoadDialogs();
  const Ref<ShopPanelCtr> shop = DlgPanelCtr::Open<ShopPanelCtr>(0.5f, /*showCue=*/true);
  stage.seconds(1);
  for (int clicks = 0; clicks < 2; ++clicks) stage.tap("top/close");
  EXPECT_TRUE(shop->IsOpen() && shop->categories->active());
  stage.seconds(0.3f);  // the next tap is no longer part of the double click
  stage.tap("top/close");
  EXPECT_FALSE(shop->IsOpen());
}

TEST_F(ShopTest, SeveralCuesCanBeEquippedQuickly) {
  GameData& data = GameData::Instance();
  for (const int id : {0, 3, 5}) data.assetData.cues[AssetData::Key(id)] = {.id = id};
  LoadDialogs();
  const Ref<ShopPanelCtr> shop = DlgPanelCtr::Open<ShopPanelCtr>(0.5f, /*showCue=*/true);
  stage.seconds(1);
  for (const int wanted : {3, 5, 3}) {
    shop->cues->tabs->Open(CueGroupCtr::kOwned);
    stage.seconds(0.35f);  // after 0.3 s, the next tap is no longer part of a double tap
    const auto& listed = shop->cues->list->Cues();
    const auto row = std::ranges::find(listed, wanted) - listed.begin();
    // On the card of an owned cue, the button "buy" equips the cue.
    stage.tap(fmt::format("rows/row{}/front/buy", row));
    EXPECT_EQ(data.playerData.cue_id, wanted);
  }
}

// ---- Purchases with money

/// The device's store, with receipts that the test sets.
struct Store : Payment {
  std::string PriceOf(const std::string&) override { return "$0.99"; }
  void Pay(const Receipt&, std::function<void(Result)>) override { ++payments; }
  std::vector<Receipt> OpenReceipts() override { return open; }
  void CloseReceipt(const Receipt& receipt, bool delivered) override {
    std::erase(open, receipt);
    closed += receipt.token + (delivered ? "+" : "-");
  }
  int payments = 0;
  std::vector<Receipt> open;
  std::string closed;  ///< tokens of the closed receipts, each with "+" if delivered or "-" if refused
};

Receipt ReceiptOf(const char* token, const char* product = "pack_0_99", const char* account = "me") {
  return {.product = product, .token = token, .type = 0, .id = 0, .account = account};
}

class DeliveriesTest : public ShopTest {
 protected:
  DeliveriesTest() {
    Payment::Set(std::make_unique<Store>());
    GameData::Instance().playerData.id = "me";
    game.scene->node().add<Deliveries>();
    stage.steps(1);
  }
  ~DeliveriesTest() override { Payment::Set(nullptr); }
  static Store& store() { return static_cast<Store&>(*Payment::Current()); }
  static void Answer(int result, const std::string& product = "pack_0_99") {
    CCBuyItemResponse answer;
    answer.set_type(0);
    answer.set_id(0);
    answer.set_result(result);
    answer.set_product_id(product);
    NetMessage message;
    message.api = CodeOf<CCBuyItemResponse>;
    message.content = answer.SerializeAsString();
    NetMgr::Instance().messages.Handle(message);
  }
};

TEST_F(DeliveriesTest, OnlySettledReceiptsAreClosed) {
  const std::pair<int, const char*> cases[] = {
      {Var::RESULT_OK, "a+"},          {Var::RESULT_ERR_CONSUMED, "a+"},
      {Var::RESULT_ERR_INVALID, "a-"}, {Var::RESULT_ERR_USER_NOT_FOUND, "a-"},
      {Var::RESULT_ERR_OTHER, "a-"},   {Var::RESULT_ERR_COIN_NOT_EH, ""},
      {Var::RESULT_ERR_BAD_DATA, ""}};
  for (const auto& [result, closed] : cases) {
    store().open = {ReceiptOf("a")};
    store().closed.clear();
    GlobalEvent::onLoginSuccess.Invoke();
    Answer(result);
    EXPECT_EQ(store().closed, closed) << "result " << result;
  }
}

TEST_F(DeliveriesTest, ReceiptsAreSentOneByOneAndOnlyForTheirAccount) {
  store().open = {ReceiptOf("a"), ReceiptOf("of another account", "pack_0_99", "you"), ReceiptOf("b")};
  GlobalEvent::onLoginSuccess.Invoke();
  // The answer to a purchase that was paid with coins. Instead of a product of the store, the game always
  // sends "productId" for it.
  Answer(Var::RESULT_OK, "productId");
  EXPECT_EQ(store().closed, "");
  Answer(Var::RESULT_OK);
  EXPECT_EQ(store().closed, "a+");
  Answer(Var::RESULT_OK);
  Answer(Var::RESULT_OK);  // no receipt waits for this answer
  EXPECT_EQ(store().closed, "a+b+");

  store().closed.clear();
  store().open = {ReceiptOf("never answered"), ReceiptOf("c", "pack_1_499")};
  GlobalEvent::onLoginSuccess.Invoke();
  Answer(Var::RESULT_OK, "pack_1_499");
  EXPECT_EQ(store().closed, "c+") << "an unanswered receipt must not block another product";
}

/// The device's store needs a moment to open its own dialog. Until then, the price is still there.
TEST_F(DeliveriesTest, ADoubleTapStartsOnePayment) {
  LoadDialogs();
  DlgPanelCtr::OpenAs<PurchaseDlgCtr>("CoinDlg", 0.5f);
  stage.seconds(1);
  for (int taps = 0; taps < 2; ++taps) stage.tap("packs/pack0");
  EXPECT_EQ(store().payments, 1);
  stage.seconds(0.3f);  // the next tap is no longer part of the double tap
  stage.tap("packs/pack0");
  EXPECT_EQ(store().payments, 2);
}

TEST_F(DeliveriesTest, ALateRefusalWaitsForTheEndOfTheSearch) {
  LoadDialogs();
  const auto isRefusalShown = [this] {
    stage.steps(2);
    return DlgPanelCtr::Instance()->isVisible<TipDlgCtr>();
  };
  // As in the game, a text of `onShowTip` is shown at once, even during a search. So the refusal must wait in
  // the `DlgQueue` instead.
  DealMgr::Instance().onShowTip.AddListener(stage, [](auto& text) { DlgPanelCtr::Open<TipDlgCtr>(text); });
  const Alive search;
  FoundMatch::SetScreen(search);
  CCBuyItemResponse answer;
  answer.set_type(Var::ITEM_TYPE_PIGGY);
  answer.set_id(0);
  answer.set_result(Var::RESULT_ERR_INVALID);
  NetMgr::Instance().messages.Simulate(answer);
  EXPECT_FALSE(isRefusalShown());
  FoundMatch::ClearScreen(search);
  EXPECT_TRUE(isRefusalShown());
}
}  // namespace
