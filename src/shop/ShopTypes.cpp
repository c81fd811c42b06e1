/*
 * Makes the shop's components, dialogs and links known to the program in one call. `TYPES` takes
 * the component classes, `DlgPanelCtr::Add` pairs a dialog class with a name, and
 * `MenuLink::Register` ties a phrase to a function that opens a screen. Through these phrases
 * other code can open a screen without including its class, as `CueBuyBtn` does with "cue boxes".
 */
#include "shop/ShopTypes.h"

#include "core/values/Var.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "proto/shop.h"
#include "shop/ShopAnswers.h"
#include "shop/ShopPanelCtr.h"
#include "shop/boxes/BoxAnimationCtr.h"
#include "shop/boxes/CueBoxInfDlgCtr.h"
#include "shop/boxes/CueBoxes.h"
#include "shop/boxes/CueDlgCtr.h"
#include "shop/cues/CueDurabilityDlgCtr.h"
#include "shop/cues/CueInfoDlgCtr.h"
#include "shop/cues/CueUpgradeDlg.h"
#include "shop/store/Deliveries.h"
#include "shop/store/PurchaseDlgCtr.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// Both dialogs need a cue id from their caller, so each sample calls `ShowIn` with a fixed one.
void addSamples() {
  constexpr int kCueFromBoxes = 41, kUpgradableCue = 44;
  DlgPanelCtr::SetSample<CueDlgCtr>([](auto& dialog) {
    // With a replacement, the dialog takes its "A spare piece" branch: 8 piece coins slide in and
    // no cover lifts off.
    dialog.ShowIn(0.5f, kCueFromBoxes, RewardItem1{.Type = Var::ITEM_TYPE_CUE_FRAG_COIN, .Num = 8});
  });
  DlgPanelCtr::SetSample<CueUpgradeDlg>([](auto& dialog) {
    dialog.ShowIn(0.5f, kUpgradableCue);
    // When the dialog is open, this simulates the answer to an upgrade, which starts the animation.
    after(dialog, 1.2f, [] {
      CCUpgradeCueResponse answer;
      answer.set_cue_id(kUpgradableCue);
      NetMgr::Instance().messages.Simulate(answer);
    });
  });
}
}  // namespace

void addShopTypes() {
  TYPES(types(), ShopAnswers, ShopPanelCtr, CueGroupCtr, CueItemCtr, CueCard, CueItem, CueItemBack, CueBuyBtn,
        ShopGroupCategoryCtr, TableGroupCtr, TableItem, TableScrollCtr, CueBoxItem, ItemGroupCtr,
        BuyCueBoxDlgCtr, CueDlgCtr, BoxModel, BoxAnimationCtr, CueDurabilityDlgCtr, UICueProperty,
        CueUpgradeDlg, CueInfoDlgCtr, CueBoxInfDlgCtr, Deliveries, PurchaseItem, PurchaseDlgCtr)
  DlgPanelCtr::Add<ShopPanelCtr>("/shop/Shop");
  // One class serves two dialogs, so its type alone doesn't tell which to open. The links below
  // therefore use `OpenAs`, with the same names as here.
  DlgPanelCtr::Add<PurchaseDlgCtr>("CoinDlg");
  DlgPanelCtr::Add<PurchaseDlgCtr>("GemDlg");
  DlgPanelCtr::Add<BuyCueBoxDlgCtr>("BuyCueBoxDlg");
  DlgPanelCtr::Add<CueDlgCtr>("CueDlg");
  DlgPanelCtr::Add<CueDurabilityDlgCtr>("CueDurabilityDlg", BackKey::Ignored);
  DlgPanelCtr::Add<CueUpgradeDlg>("CueUpgradeDlg");
  DlgPanelCtr::Add<CueInfoDlgCtr>("CueInfoDlg");
  DlgPanelCtr::Add<CueBoxInfDlgCtr>("CueBoxInfDlg");
  addSamples();
  MenuLink::Register("cue energy", [] { DlgPanelCtr::Open<CueDurabilityDlgCtr>(0.5f); });
  MenuLink::Register("cue boxes", [] { DlgPanelCtr::Open<BuyCueBoxDlgCtr>(0.5f); });
  MenuLink::Register("shop", [] { ShopPanelCtr::Open(); });
  MenuLink::Register("packs", [] { ShopPanelCtr::ShowPack(); });
  MenuLink::Register("coin store", [] { DlgPanelCtr::OpenAs<PurchaseDlgCtr>("CoinDlg", 0.5f); });
  MenuLink::Register("gem store", [] { DlgPanelCtr::OpenAs<PurchaseDlgCtr>("GemDlg", 0.5f); });
}
