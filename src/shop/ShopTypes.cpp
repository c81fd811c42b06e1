#include "shop/ShopTypes.h"

#include "engine/scene/Scenes.h"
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
#include "ui/MenuDoor.h"
#include "ui/host/DlgPanelCtr.h"

void addShopTypes() {
  TYPES(types(), ShopAnswers, ShopPanelCtr, CueGroupCtr, CueItemCtr, CueCard, CueItem, CueItemBack, CueBuyBtn,
        ShopGroupCategoryCtr, TableGroupCtr, TableItem, TableScrollCtr, CueBoxItem, ItemGroupCtr,
        BuyCueBoxDlgCtr, CueDlgCtr, BoxModel, BoxAnimationCtr, CueDurabilityDlgCtr, UICueProperty,
        CueUpgradeDlg, CueInfoDlgCtr, CueBoxInfDlgCtr, Deliveries, PurchaseItem, PurchaseDlgCtr)
  DlgPanelCtr::Add<ShopPanelCtr>("/shop/Shop");
  DlgPanelCtr::Add<PurchaseDlgCtr>("CoinDlg");
  DlgPanelCtr::Add<PurchaseDlgCtr>("GemDlg");
  DlgPanelCtr::Add<BuyCueBoxDlgCtr>("BuyCueBoxDlg");
  DlgPanelCtr::Add<CueDlgCtr>("CueDlg");
  DlgPanelCtr::Add<CueDurabilityDlgCtr>("CueDurabilityDlg", BackKey::Rests);
  DlgPanelCtr::Add<CueUpgradeDlg>("CueUpgradeDlg");
  DlgPanelCtr::Add<CueInfoDlgCtr>("CueInfoDlg");
  DlgPanelCtr::Add<CueBoxInfDlgCtr>("CueBoxInfDlg");
  MenuDoor::Hang("cue energy", [] { DlgPanelCtr::Open<CueDurabilityDlgCtr>(0.5f); });
  MenuDoor::Hang("cue boxes", [] { DlgPanelCtr::Open<BuyCueBoxDlgCtr>(0.5f); });
  MenuDoor::Hang("shop", [] { ShopPanelCtr::Open(); });
  MenuDoor::Hang("packs", [] { ShopPanelCtr::ShowPack(); });
  MenuDoor::Hang("coin store", [] { DlgPanelCtr::OpenAs<PurchaseDlgCtr>("CoinDlg", 0.5f); });
  MenuDoor::Hang("gem store", [] { DlgPanelCtr::OpenAs<PurchaseDlgCtr>("GemDlg", 0.5f); });
}
