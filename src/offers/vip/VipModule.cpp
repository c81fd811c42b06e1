#include "offers/vip/VipModule.h"

#include "core/module/GlobalEvent.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/VipBonusData.h"
#include "dialogs/DlgQueue.h"
#include "net/NetMgr.h"
#include "offers/vip/VipDlgs.h"
#include "offers/vip/VipViews.h"
#include "ui/host/DlgPanelCtr.h"

void VipModel::Update(int lv, int points) {
  const int level = VipBonusData::CardOf(lv);
  if (level > Level && !isFirst_) {
    if (!LevelUpgraded) LevelBefore = Level;  // several upgrades are shown as a single upgrade
    LevelUpgraded = true;
  }
  isFirst_ = false;
  Level = level;
  CurrPoints = points;
  NextLevelNeedPoints = level < VipBonusData::kTopCard ? VipBonusData::kPointsForCard[level - 1] : -1;
}

VipModule::VipModule() { MESSAGE_HANDLERS(Show) }

void VipModule::Create(const Args& args) {
  BusinessModule::Create(args);
  GlobalEvent::onUpdateVipData.AddListener(*this, [this] { UpdateModel(); });
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { LoginSuccess(); });
  // Called when the dialog for a new player level has closed. If the VIP card is higher, too, its dialog
  // follows.
  GlobalEvent::onLevelUpgraded.AddListener(*this, [this] { ShowUpgrade(/*isPurchase=*/false); });
  GlobalEvent::onPurchased.AddListener(*this, [this](int, int) { ShowUpgrade(/*isPurchase=*/true); });
}

void VipModule::UpdateModel() {
  const PlayerData& player = GameData::Instance().playerData;
  if (std::exchange(account_, player.id) != player.id) {  // another account's card isn't an upgrade
    model_ = {};
    inheritanceShown_ = false;
  }
  const VipData& vip = player.vipData;
  model_.Update(vip.level, vip.exp);
}

void VipModule::ShowUpgrade(bool isPurchase) {
  if (!std::exchange(model_.LevelUpgraded, false)) return;
  // The dialog's button opens the page with the privileges. What comes next, such as the result's buttons or
  // the tournament's bracket, also waits until that page has closed.
  const auto show = [before = model_.LevelBefore]() -> DlgQueue::Opened {
    DlgPanelCtr::Open<VipLevelUpDlgCtr>(/*duration=*/0.5f, before);
    return std::function<bool()>([] {
      DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
      return dialogs && (dialogs->isVisible<VipLevelUpDlgCtr>() || dialogs->isVisible<VipPrivilegeView>());
    });
  };
  // The answer to a purchase may arrive when the player has already started the next match. Then
  // `AddAnswerDialog` waits for the menu.
  isPurchase ? DlgQueue::AddAnswerDialog(*this, show) : DlgQueue::AddFollowUpDialog(*this, show);
}

/// Tells the player that the points of an earlier card were moved to the VIP card, once for each account.
void VipModule::LoginSuccess() {
  VipData& vip = GameData::Instance().playerData.vipData;
  if (!vip.showTransferResult || inheritanceShown_) return;
  inheritanceShown_ = true;
  DlgQueue::Add(*this, [&vip] {
    vip.showTransferResult = false;
    NetMgr::Instance().VipDataTransferedShownRequest();
    return DlgPanelCtr::Open<VipInheritDlgCtr>(0.5f);
  });
}

void VipModule::Show(const Arg&) { DlgPanelCtr::Open<VipView>(0.1f); }
