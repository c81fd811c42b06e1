#include "dialogs/DialogAnswers.h"

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/bonus/DailyBounsDlgCtr.h"
#include "dialogs/bonus/FreeBonusDlgCtr.h"
#include "dialogs/bonus/VideoDlgs.h"
#include "dialogs/notices/NoticeRewardDlg.h"
#include "dialogs/notices/OutsideDlgs.h"
#include "dialogs/notices/VersionUpdateDlgs.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "net/DealMgr.h"
#include "proto/account.h"
#include "proto/offers.h"
#include "proto/ranking.h"
#include "proto/shared.h"
#include "proto/shop.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
using Operation = OperationResponseDlgCtr;

/// Returns the dialog; null if it was never opened, because then it can't wait for an answer.
template <class T>
T* Loaded() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  return dialogs ? dialogs->getIfLoaded<T>() : nullptr;
}

/// Passes each message of type `M` to `OperationResponseDlgCtr`.
template <class M>
void ForwardToOperation(const Alive& owner, void (Operation::*answer)(const M&),
                        NetScene scene = NetScene::Any) {
  NetMgr::Instance().messages.On<M>(
      owner,
      [answer](const M& message) {
        if (auto* dialog = Loaded<Operation>()) (dialog->*answer)(message);
      },
      scene);
}

void HandleBuyItem(const CCBuyItemResponse& answer) {
  // The piggy bank needs no dialog here, because `PiggyModule` shows its coins.
  auto* dialog = answer.type() == Var::ITEM_TYPE_PIGGY ? nullptr : DlgPanelCtr::Instance()->get<Operation>();
  const auto show = [dialog, answer]() -> BasePanel* {
    dialog->OnResponse_BuyItem(answer, /*showForce=*/true);
    return dialog;
  };
  // If the player has started a search or a match since the purchase, the dialog waits for the menu.
  if (dialog && DlgQueue::HasStartedNextMatch())
    DlgQueue::Add(*dialog, show);
  else if (dialog)
    show();
  if (Var::IsDelivered(answer.result())) GlobalEvent::onPurchased.Invoke(answer.type(), answer.id());
}

void HandleGetReward(const CCGetRewardResponse& answer) {
  if (answer.type() == Var::REWARD_TYPE_AD || answer.type() == Var::REWARD_TYPE_FREECOIN) {
    if (auto* dialog = Loaded<FreeBonusDlgCtr>()) dialog->OnResponse_GetFreeReward(answer);
    return;
  }
  if (auto* days = Loaded<DailyBounsDlgCtr>(); days && days->OnResponse_GetReward(answer)) return;
  if (auto* dialog = DlgPanelCtr::Instance()->get<Operation>()) dialog->OnResponse_GetFreeReward(answer);
}
}  // namespace

void DialogAnswers::Create() {
  DealMgr& deals = DealMgr::Instance();
  deals.onOpenOperationDialog.AddListener(*this, [](int type, int variant) {
    DlgPanelCtr::Open<Operation>(/*duration=*/0.5f, type, /*scaleShake=*/false, variant);
  });
  NetMgr& net = NetMgr::Instance();
  deals.onOpenFreeBonusDialog.AddListener(*this, [&net](int type) {
    auto* dialog = DlgPanelCtr::Instance()->get<FreeBonusDlgCtr>();
    // If a match has begun during a video ad, the dialog stays closed. But it must be loaded, because it
    // receives the reward and shows it later, in the menu.
    const bool isInOnlineMatch =
        net.messages.Scene() == NetScene::Play && GameData::Instance().poolData.isNetVs;
    if (dialog && !isInOnlineMatch) dialog->ShowIn(0.5f, type);
  });
  net.onShowUpdate.AddListener(*this, [this](const NetMgr::UpdateDialog& update) { ShowUpdate(update); });
  net.onLoginBonus.AddListener(
      *this, [this](NetMgr::LoginBonus reason, const CCBonus& bonus) { ShowLoginBonus(reason, bonus); });

  net.onDisConnect.AddListener(*this, [] {
    if (auto* dialog = Loaded<Operation>()) dialog->OnNoAnswer();
    if (auto* dialog = Loaded<FreeBonusDlgCtr>()) dialog->OnNoAnswer();
  });
  net.messages.On<CCBuyItemResponse>(*this, HandleBuyItem);
  net.messages.On<CCGetRewardResponse>(*this, HandleGetReward);
  ForwardToOperation<CCGetTaskRewardResponse>(*this, &Operation::OnResponse_GetReward, NetScene::Menu);
  ForwardToOperation(*this, &Operation::OnResponse_OpenBox);
  ForwardToOperation(*this, &Operation::OnResponse_ComposeCue);
  ForwardToOperation(*this, &Operation::OnResponse_GetWeekRankReward);
  ForwardToOperation(*this, &Operation::OnResponse_FacebookUnlink);
  ForwardToOperation(*this, &Operation::OnResponse_CueCharge);
  net.messages.On<CCGetVideoDataResponse>(
      *this,
      [](auto& answer) {
        auto* dialog = answer.result() == Var::RESULT_OK ? Loaded<MutilVideoDlgCtr>() : nullptr;
        if (dialog) dialog->SysnDataFinish();
      },
      NetScene::Menu);
  net.messages.On<CCSupportResponse, CCSupportRequest>(*this, [](auto& answer, auto* request) {
    if (auto* dialog = Loaded<SupportDlgCtr>()) dialog->OnResponse(answer.result(), request);
  });
}

/// Adds the dialog about an update or about news. News needs a downloaded image, an update doesn't. If
/// several logins call this before the player has closed the dialog, it opens only once.
void DialogAnswers::ShowUpdate(const NetMgr::UpdateDialog& update) {
  if (update.showsNews) {
    if (auto* dialog = Loaded<VersionUpdateRomoteDlgCtr>(); dialog && dialog->M_IsVisible()) return;
    newsStepOwner_.emplace();  // removes the step of an earlier login, which may still wait for the menu
    return DlgQueue::Add(*newsStepOwner_, [] {
      return DlgPanelCtr::Open<VersionUpdateRomoteDlgCtr>(/*isGotoUpdate=*/false, 0.4f);
    });
  }
  if (updateDialog_ && updateDialog_->M_IsVisible()) return;
  updateStepOwner_.emplace();  // destroys the previous owner, which removes its step from the queue
  DlgQueue::Add(*updateStepOwner_, [this, hasImage = update.hasImage]() -> BasePanel* {
    if (hasImage) updateDialog_ = DlgPanelCtr::Open<VersionUpdateRomoteDlgCtr>(/*isGotoUpdate=*/true, 0.4f);
    // Without its image, that dialog doesn't open. Then this dialog with a text opens.
    if (!updateDialog_ || !updateDialog_->M_IsVisible())
      updateDialog_ = DlgPanelCtr::Open<VersionUpdateDlgCtr>(0.5f);
    return updateDialog_.get();
  });
}

void DialogAnswers::ShowLoginBonus(NetMgr::LoginBonus reason, const CCBonus& bonus) {
  NoticeRewardDlg::Notice notice{.gift = {bonus.type(), 0, bonus.num()}};
  const char* layout = "VersionUpdateRewardDlg";
  if (reason == NetMgr::LoginBonus::EndedMatch) layout = "CompensateRewardDlg";
  if (reason == NetMgr::LoginBonus::ServerUpgrade) {
    layout = "ServerUpgradeRewardDlg";
    notice.title = bonus.title();
    notice.text = bonus.dsp();
    notice.bonus = bonus.dsp2();
  }
  DlgQueue::Add(*this, [=] { return DlgPanelCtr::OpenAs<NoticeRewardDlg>(layout, 0.5f, notice); });
}
