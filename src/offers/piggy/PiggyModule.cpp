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
constexpr int64_t kLeaves = 48 * TimeUtil::SECONDS_IN_HOURS * 1000;

SettingData& Settings() { return GameData::Instance().settingData; }
PiggyView* OpenPage() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  PiggyView* page = dialogs ? dialogs->loaded<PiggyView>() : nullptr;
  return page && page->IsOpen() ? page : nullptr;
}
}  // namespace

PiggyModel PiggyModel::Now() {
  const OtherData& record = GameData::Instance().playerData.other_data;
  PiggyModel bank{.CurrLevel = record.PiggyLevel, .CoinNum = record.PiggyCoinNum};
  bank.data = PiggyData::GetDataByLevel(bank.CurrLevel);
  if (!bank.data) return bank;
  bank.MaxCoinNum = bank.data->Capacity();
  bank.BreakCost = CostOf(*bank.data);
  return bank;
}

int64_t PiggyModel::ShareOf(int64_t fee) const {
  if (!data) return 0;
  const auto share = std::min<int64_t>(int64_t(double(data->m_EntryFeeP) * double(fee)), data->m_EntryFeeMax);
  return std::clamp<int64_t>(share, 0, std::max(MaxCoinNum - CoinNum, 0));
}

std::string PiggyModel::CostOf(const PiggyData& level) {
  if (level.IsFree()) return "Free";
  return Payment::Current() ? Payment::Current()->PriceOf(level.m_BillPrice) : "";
}

// ---- availability

PiggyModule* PiggyModule::Get() { return ModuleManager::Instance().GetModule<PiggyModule>(); }

PiggyModule::PiggyModule() { ANSWERS(Show, ResponseGetPiggyState) }

void PiggyModule::Create(const Args& args) {
  BusinessModule::Create(args);
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { LoginSuccess(); });
  GlobalEvent::onEnterMenuScene.AddListener(*this, [this] { UpdateModel(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [] { Settings().PiggyHideTime.clear(); });
  NetMgr::Instance().messages.On<CCBuyItemResponse>(*this, [this](auto& answer) { OnBought(answer); });
  Timer::Start(
      *this, 1, [this] { CheckLeaves(); }, true);
}

void PiggyModule::Release() {
  Leave();
  BusinessModule::Release();
}

void PiggyModule::Leave() {
  if (!MenuLink::Has("piggy bank")) return;
  MenuLink::Remove("piggy bank");
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
  if (PiggyView* page = OpenPage()) page->OnClose();
}

void PiggyModule::LoginSuccess() {
  UpdateModel();
  NetMgr::Instance().GetPiggyStateRequest();
}

void PiggyModule::ResponseGetPiggyState(const std::shared_ptr<const CCGetPiggyStateResponse>& answer) {
  if (answer->result() != Var::RESULT_OK) return;
  answered_ = true;
  Switcher = answer->switch_();
  CheckLeaves();
}

void PiggyModule::UpdateModel() {
  MenuLink::Badge("piggy bank", PiggyModel::Now().IsHalfFull() ? -1 : 0);
  CheckLeaves();
}

/// A bank that can't be bought is hidden: without a store, the player sees only the free bank.
bool PiggyModule::CanShowPiggy() const {
  const PiggyModel bank = PiggyModel::Now();
  return answered_ && !bank.BreakCost.empty() &&
         (Switcher || (bank.CoinNum > 0 && GetRemainingTime().ms >= 0));
}

TimeSpan PiggyModule::GetRemainingTime() const {
  StoredTime end;
  return ReadStoredTime(Settings().PiggyHideTime, end) ? TimeSpan{end.ms - TimeUtil::CurrentTimeMills()}
                                                       : kStays;
}

void PiggyModule::CheckLeaves() {
  if (!answered_) return;
  if (Switcher) {
    Settings().PiggyHideTime.clear();
  } else if (CanShowPiggy() && GetRemainingTime().ms > kLeaves) {
    // No end is set yet, or it was set while the device's clock was wrong.
    Settings().PiggyHideTime = StoredTimeText({TimeUtil::CurrentTimeMills() + kLeaves});
  }
  // Leave() closes the bank's page. At the end of the step, a bank that was just broken already plays its
  // animation, and that keeps the page open.
  if (!CanShowPiggy()) return loop().atStepEnd(*this, [this] { Leave(); });
  if (MenuLink::Has("piggy bank")) return;
  MenuLink::Register("piggy bank", [] {
    ModuleManager::Instance().SendMessage(ModuleDef::PiggyModule, "Show", std::string());
  });
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Menu();
}

void PiggyModule::Show(const Arg&) {
  UpdateModel();
  DlgPanelCtr::Open<PiggyView>(0.4f);
}

// ---- breaking it

void PiggyModule::OnBreakPiggy() {
  const PiggyModel bank = PiggyModel::Now();
  if (!bank.data || bank.CoinNum <= 0) return;
  if (bank.IsHalfFull()) return Break();
  UIAPI::ShowMsgBox("Warning",
                    "There are only a few coins in the piggy bank. It is not worth it yet. Break it anyway?",
                    "Break it!|No", [self = Ref<PiggyModule>(this)](int button) {
                      if (self && button == 0) self->Break();
                    });
}

void PiggyModule::Break() {
  const PiggyModel bank = PiggyModel::Now();
  if (!bank.data) return;
  coins_ = bank.CoinNum;
  DealMgr::Instance().BuyForMoney(Var::ITEM_TYPE_PIGGY, bank.data->m_Level, bank.data->m_BillPrice);
}

/// The answer may also arrive at a later login. Then the bank's page isn't open, and only the coins are
/// shown.
void PiggyModule::OnBought(const CCBuyItemResponse& answer) {
  if (answer.type() != Var::ITEM_TYPE_PIGGY || !Var::IsDelivered(answer.result())) return;
  ++Settings().BreakPiggyCnt;
  Settings().PiggyHideTime.clear();
  UpdateModel();
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  if (!dialogs) return;
  if (PiggyView* page = OpenPage())
    DlgQueue::Follow(*page, [page]() -> DlgQueue::Shown {
      if (OpenPage()) page->PlayBreak();
      return std::function<bool()>([page = Ref<PiggyView>(page)] { return page && page->Breaks(); });
    });
  const int64_t num = answer.has_item() ? answer.item().num() : coins_;
  const RewardItem1 coins{Var::ITEM_TYPE_COIN, 0, num, num};
  DlgQueue::Answer(*dialogs, [dialogs, coins] {
    auto* dialog = dialogs->get<RewardDlgCtr>();
    if (dialog) dialog->StartShowRewardData({coins}, "Congratulations!", false);
    return dialog;
  });
}
