#include "offers/piggy/PiggyModule.h"

#include <algorithm>
#include <utility>

#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "core/time/Timer.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/records/RecordJson.h"
#include "data/records/SettingData.h"
#include "data/tables/offers/PiggyData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "offers/piggy/PiggyModel.h"
#include "offers/piggy/PiggyView.h"
#include "platform/Payment.h"
#include "proto/offers.h"
#include "proto/shop.h"
#include "ui/MenuLink.h"
#include "ui/UIMsgBox.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"

namespace {
/// After the server has switched the bank off, the player can still break it for this time.
constexpr int64_t kGracePeriodMs = 48 * TimeUtil::SECONDS_IN_HOURS * 1000;

SettingData& Settings() { return GameData::Instance().settingData; }
/// Returns the bank's page if it is open, otherwise null.
PiggyView* FindOpenPage() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  PiggyView* page = dialogs ? dialogs->getIfLoaded<PiggyView>() : nullptr;
  return page && page->IsOpen() ? page : nullptr;
}
}  // namespace

PiggyModel PiggyModel::Current() {
  const OtherData& record = GameData::Instance().playerData.other_data;
  PiggyModel bank{.CurrLevel = record.PiggyLevel, .CoinNum = record.PiggyCoinNum};
  bank.data = PiggyData::GetDataByLevel(bank.CurrLevel);
  if (!bank.data) return bank;
  bank.MaxCoinNum = bank.data->Capacity();
  bank.BreakCost = PriceText(*bank.data);
  return bank;
}

int64_t PiggyModel::CoinsFromFee(int64_t fee) const {
  if (!data) return 0;
  const auto partOfFee = int64_t(double(data->m_EntryFeeP) * double(fee));
  const int freeSpace = std::max(MaxCoinNum - CoinNum, 0);
  return std::clamp<int64_t>(std::min<int64_t>(partOfFee, data->m_EntryFeeMax), 0, freeSpace);
}

std::string PiggyModel::PriceText(const PiggyData& level) {
  if (level.IsFree()) return "Free";
  return Payment::Current() ? Payment::Current()->PriceOf(level.m_BillPrice) : "";
}

// ---- availability

PiggyModule* PiggyModule::Get() { return ModuleManager::Instance().GetModule<PiggyModule>(); }

PiggyModule::PiggyModule() { MESSAGE_HANDLERS(Show, ResponseGetPiggyState) }

void PiggyModule::Create(const Args& args) {
  BusinessModule::Create(args);
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { LoginSuccess(); });
  GlobalEvent::onEnterMenuScene.AddListener(*this, [this] { UpdateModel(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [] { Settings().PiggyHideTime.clear(); });
  NetMgr::Instance().messages.On<CCBuyItemResponse>(*this, [this](auto& answer) { OnBought(answer); });
  Timer::Start(
      *this, 1, [this] { UpdateVisibility(); }, /*loop=*/true);
}

void PiggyModule::Release() {
  HideBank();
  BusinessModule::Release();
}

void PiggyModule::HideBank() {
  if (!MenuLink::IsRegistered("piggy bank")) return;
  MenuLink::Remove("piggy bank");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
  if (PiggyView* page = FindOpenPage()) page->OnClose();
}

void PiggyModule::LoginSuccess() {
  UpdateModel();
  NetMgr::Instance().GetPiggyStateRequest();
}

void PiggyModule::ResponseGetPiggyState(const std::shared_ptr<const CCGetPiggyStateResponse>& answer) {
  if (answer->result() != Var::RESULT_OK) return;
  isStateKnown_ = true;
  Switcher = answer->switch_();
  UpdateVisibility();
}

void PiggyModule::UpdateModel() {
  constexpr int kNoBadge = 0, kExclamationMark = -1;
  MenuLink::SetBadge("piggy bank", PiggyModel::Current().IsHalfFull() ? kExclamationMark : kNoBadge);
  UpdateVisibility();
}

/// Without a store, only a free bank is visible, because the player couldn't pay for another.
bool PiggyModule::CanShowPiggy() const {
  const PiggyModel bank = PiggyModel::Current();
  return isStateKnown_ && !bank.BreakCost.empty() &&
         (Switcher || (bank.CoinNum > 0 && GetRemainingTime().ms >= 0));
}

TimeSpan PiggyModule::GetRemainingTime() const {
  StoredTime end;
  return ReadStoredTime(Settings().PiggyHideTime, end) ? TimeSpan{end.ms - TimeUtil::CurrentTimeMills()}
                                                       : kNoEnd;
}

void PiggyModule::UpdateVisibility() {
  if (!isStateKnown_) return;
  if (Switcher) {
    Settings().PiggyHideTime.clear();
  } else if (CanShowPiggy() && GetRemainingTime().ms > kGracePeriodMs) {
    // No end is set yet, or it was set while the device's clock was wrong.
    Settings().PiggyHideTime = StoredTimeText({TimeUtil::CurrentTimeMills() + kGracePeriodMs});
  }
  // `HideBank` closes the bank's page, except while the animation of the breaking bank runs. If the player
  // has just broken the bank, this animation starts later in this step. So wait for the end of the step.
  if (!CanShowPiggy()) return loop().atStepEnd(*this, [this] { HideBank(); });
  if (MenuLink::IsRegistered("piggy bank")) return;
  MenuLink::Register("piggy bank", [] {
    ModuleManager::Instance().SendMessage(ModuleDef::PiggyModule, "Show", std::string());
  });
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
}

void PiggyModule::Show(const Arg&) {
  UpdateModel();
  DlgPanelCtr::Open<PiggyView>(0.4f);
}

// ---- breaking the bank

void PiggyModule::OnBreakPiggy() {
  const PiggyModel bank = PiggyModel::Current();
  if (!bank.data || bank.CoinNum <= 0) return;
  if (bank.IsHalfFull()) return StartPurchase();
  UIAPI::ShowMsgBox("Warning",
                    "There are only a few coins in the piggy bank. It is not worth it yet. Break it anyway?",
                    "Break it!|No", [self = Ref<PiggyModule>(this)](int button) {
                      if (self && button == 0) self->StartPurchase();
                    });
}

void PiggyModule::StartPurchase() {
  const PiggyModel bank = PiggyModel::Current();
  // While the player read the warning, a late answer may have emptied the bank. The next bank costs money.
  if (!bank.data || bank.CoinNum <= 0) return;
  coinsAtPurchase_ = bank.CoinNum;
  DealMgr::Instance().BuyForMoney(Var::ITEM_TYPE_PIGGY, bank.data->m_Level, bank.data->m_BillPrice);
}

/// The server's answer may arrive only at a later login. Then the bank's page isn't open, and the dialog with
/// the coins opens without the animation.
void PiggyModule::OnBought(const CCBuyItemResponse& answer) {
  if (answer.type() != Var::ITEM_TYPE_PIGGY || !Var::IsDelivered(answer.result())) return;
  ++Settings().BreakPiggyCnt;
  Settings().PiggyHideTime.clear();
  UpdateModel();
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  if (!dialogs) return;
  if (PiggyView* page = FindOpenPage())
    DlgQueue::AddFollowUpDialog(*page, [page]() -> DlgQueue::Opened {
      if (FindOpenPage()) page->PlayBreak();
      // The next dialog of the queue waits while this function returns true.
      return std::function<bool()>([page = Ref<PiggyView>(page)] { return page && page->IsBreaking(); });
    });
  const int64_t num = answer.has_item() ? answer.item().num() : coinsAtPurchase_;
  const RewardItem1 coins{Var::ITEM_TYPE_COIN, 0, num};
  // If the player has already started the next match, this dialog waits for the menu.
  DlgQueue::AddAnswerDialog(*dialogs, [dialogs, coins] {
    auto* dialog = dialogs->get<RewardDlgCtr>();
    if (dialog) dialog->StartShowRewardData({coins}, "Congratulations!", /*playSound=*/false);
    return dialog;
  });
}
