/*
 * Makes the classes of the offers known to the type list, the module manager and the dialog host,
 * each dialog under the name of its layout. It also sets up sample data for three dialogs and the
 * menu entry for VIP. The samples write into the live player data, so each one first checks that
 * nothing real is there.
 */
#include "offers/OfferTypes.h"

#include "core/module/ModuleManager.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "engine/scene/Scenes.h"
#include "offers/OfferAnswers.h"
#include "offers/piggy/PiggyModule.h"
#include "offers/piggy/PiggyView.h"
#include "offers/promotions/ChipPromotMgr.h"
#include "offers/promotions/PromotBtn.h"
#include "offers/promotions/PromotionPanelCtr.h"
#include "offers/vip/VipDlgs.h"
#include "offers/vip/VipModule.h"
#include "offers/vip/VipViews.h"
#include "offers/wheel/WheelTypes.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

void addOfferTypes() {
  AddWheel();
  TYPES(types(), VipLevelUpDlgCtr, VipWelcomeDlgCtr, VipInheritDlgCtr, VipView, VipPrivilegeItem,
        VipPrivilegeView, PiggyView, PiggyInfoDlgCtr, UIPiggyBtn, PiggySign)
  TYPES(types(), OfferAnswers, PromotionPanelCtr, PromotStrip, PromotionDlgCtr, PromotBuyBtn, PromotBtn,
        ChipPromotDlgCtr)
  ModuleManager::Instance().AddType<VipModule>();
  ModuleManager::Instance().AddType<PiggyModule>();
  DlgPanelCtr::Add<VipLevelUpDlgCtr>("_Vip/VipLevelUpDlg", BackKey::Ignored);
  DlgPanelCtr::Add<VipWelcomeDlgCtr>("_Vip/VipWelcomeDlg");
  DlgPanelCtr::Add<VipInheritDlgCtr>("_Vip/VipInheritDlg");
  DlgPanelCtr::Add<VipView>("Page/VipView");
  DlgPanelCtr::Add<VipPrivilegeView>("Page/VipPrivilegeView");
  DlgPanelCtr::Add<PiggyView>("Page/PiggyView");
  DlgPanelCtr::Add<PiggyInfoDlgCtr>("PiggyInfoDlg");
  DlgPanelCtr::Add<PromotionPanelCtr>("PromotionPanel");
  // Sample data for dialogs that a script opens without a server.
  DlgPanelCtr::SetSample<PromotionPanelCtr>([](auto& panel) {
    // A promotion that is already present is shown as it is.
    if (!panel.HasPromot()) ChipPromotMgr::ShowSample();
    panel.ShowIn(0.3f);
  });
  DlgPanelCtr::SetSample<PiggyView>([](auto& page) {
    OtherData& record = GameData::Instance().playerData.other_data;
    // The page reads its numbers from this record, so the record must be filled before the page is
    // shown. The sample values stay in it afterwards.
    if (record.PiggyCoinNum == 0) {
      record.PiggyLevel = 1;
      record.PiggyCoinNum = 12500;
    }
    page.ShowIn(0.4f);
  });
  DlgPanelCtr::SetSample<VipLevelUpDlgCtr>([](auto& dialog) {
    VipData& vip = GameData::Instance().playerData.vipData;
    // The assignment replaces the whole struct, so members not named here return to their
    // defaults.
    if (vip.level == 0) vip = {.level = 3, .exp = 2400};
    dialog.ShowIn(0.5f);
  });
  MenuLink::Register("VIP", [] { DlgPanelCtr::Open<VipWelcomeDlgCtr>(0.5f); });
}
