/*
 * Connects the winter festival and Midsummer to the rest of the program. AddFestivals registers
 * their types, modules and dialogs, and gives shared code three functions: for the amounts of
 * festival coins, for the choice of their images, and for the coins in the store's packs. These
 * functions look at the state of the festivals when they are called, not when they are registered.
 * AddFestivals is meant for a single call, since another would append the amount getter again.
 */
#include <fmt/format.h>

#include "core/module/ModuleManager.h"
#include "data/tables/events/ActivityContentData.h"
#include "engine/scene/Scenes.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/FestivalPrizes.h"
#include "events/festival/FestivalView.h"
#include "events/festival/LetterBox.h"
#include "events/festival/LetterDlgs.h"
#include "events/festival/UIFestivalBtn.h"
#include "events/hamper/HamperView.h"
#include "events/hamper/OpenHamperDlgCtr.h"
#include "events/midsummer/MidsummerModule.h"
#include "events/midsummer/MidsummerView.h"
#include "shop/store/PurchaseDlgCtr.h"
#include "ui/SpriteName.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// The amounts and the images both use this test, so they agree on the festival. If Midsummer isn't
// listed, the winter festival is assumed, even if that isn't running either.
bool IsMidsummer() { return ActivityState::Of(MidsummerModule::kActivity).IsListed(); }
}  // namespace

void AddFestivals() {
  TYPES(types(), LetterItem, LetterChangeableItem, LetterWord, FestivalGetCoinLimitItem, CoinTaskList,
        FestivalVideoBtn, UIFestivalBtn, LetterBoxModel, FestivalView, DDFestivalInfoDlgCtr,
        FestivalPrizeItem, FestivalGetPrizeDlgCtr, FestivalGetLetterDlgCtr, FestivalGetMissingLetterDlgCtr,
        FestivalSellLetterDlgCtr, FestivalGotLettersDlgCtr, MidsummerPlainTaskItem, MidsummerStageTaskItem,
        MidsummerView, FestivalInfoDlgCtr)
  // Both festivals have coins of the type FESTIVAL_ITEM_TYPE_COIN. Only one festival runs at a time, so
  // return the amount from that festival.
  ShowingWidgetMgr::amountGetters.push_back([](int type, int) {
    // The result is negative because 0 is a valid amount of coins. The cast is needed: both
    // returns of the lambda must have the same type.
    if (type != Var::FESTIVAL_ITEM_TYPE_COIN && type != Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN)
      return int64_t(-1);  // not a festival's coin
    return ActivityState::Of(IsMidsummer() ? MidsummerModule::kActivity : FestivalModel::kActivity)
        .AmountOf(type);
  });
  // Assigns the function itself, so that the answer can change while the program runs.
  SpriteName::areFestivalCoinsFlowers = IsMidsummer;
  // The store's packs show only the coins of the winter festival, not the flowers that they contain during
  // midsummer.
  PurchaseItem::festivalCoinsOf = [](int pack) {
    const FestivalModule* module = FestivalModule::Get();
    if (!module || !module->IsFestivalAvailable()) return 0;
    // Pack 3, for example, gives "ACT_VN_PURCHASE_ID3_0_" followed by the activity's id. The row's
    // m_VisitName must match this exactly.
    const std::string name = fmt::format("ACT_VN_PURCHASE_ID{}_0_{}", pack, FestivalModel::kActivity);
    const auto* bonus =
        ActivityContentData::Datas().Find([&](const auto& row) { return row.m_VisitName == name; });
    // Only the first reward of the row counts. A row that isn't found, a row without rewards and
    // an empty first entry all give 0.
    const bool hasCoins = bonus && !bonus->RewardItems.empty() && bonus->RewardItems[0];
    return hasCoins ? bonus->RewardItems[0]->Num : 0;
  };
  ModuleManager::Instance().AddType<FestivalModule>();
  ModuleManager::Instance().AddType<MidsummerModule>();
  // Other code opens a dialog by its class, as in DlgPanelCtr::Open<FestivalGetPrizeDlgCtr>, so
  // this list is where each class is paired with its path.
  DlgPanelCtr::Add<FestivalView>("/events/FestivalView");
  DlgPanelCtr::Add<FestivalGetPrizeDlgCtr>("/events/FestivalGetPrizeDlg");
  DlgPanelCtr::Add<FestivalGetLetterDlgCtr>("/events/FestivalGetLetterDlg");
  DlgPanelCtr::Add<FestivalGetMissingLetterDlgCtr>("/events/FestivalGetMissingLetterDlg");
  DlgPanelCtr::Add<FestivalSellLetterDlgCtr>("/events/FestivalSellLetterDlg");
  DlgPanelCtr::Add<FestivalGotLettersDlgCtr>("/events/FestivalGotLettersDlg");
  DlgPanelCtr::Add<MidsummerView>("/events/MidsummerView");
  // In spite of its name, FestivalInfoDlgCtr shows Midsummer's rules. DDFestivalInfoDlgCtr shows those of the
  // winter festival.
  DlgPanelCtr::Add<DDFestivalInfoDlgCtr>("/events/FestivalInfoDlg");
  DlgPanelCtr::Add<FestivalInfoDlgCtr>("/events/MidsummerInfoDlg");
  DlgPanelCtr::Add<OpenHamperDlgCtr>("/events/FestivalOpenHamperDlg");
  DlgPanelCtr::Add<HamperView>("/events/FestivalHamperView");
}
