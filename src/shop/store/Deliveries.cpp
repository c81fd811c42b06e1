/*
 * Three events lead to `SendReceipts`: a new receipt, a login and an answer from the server. It
 * picks those of the store's open receipts that may go out now. `pendingReceipts_` holds back a
 * second receipt for the same product, and `sentTokens_` prevents a second request for the same
 * receipt until the next login. `OnAnswer` finds the pending receipt for an answer, closes it if
 * the result is final, and so makes room for the next one.
 */
#include "shop/store/Deliveries.h"

#include <algorithm>

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "dialogs/DlgQueue.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/shop.h"
#include "shop/store/TestPayment.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/NetWaiting.h"
#include "ui/prompts/TipDlgCtr.h"

void Deliveries::Create() {
  if (!Payment::Current() && Platform::HasStandIns()) Payment::Set(std::make_unique<TestPayment>());
  DealMgr::Instance().onNewReceipt.AddListener(*this, [this] {
    // The new receipt must wait when another receipt for the same product is still unanswered.
    const bool isSent = SendReceipts(/*isPlayerWaiting=*/true);
    if (!isSent) DealMgr::Instance().onShowTip.Invoke(Dsp::ON_ITS_WAY);
  });
  DealMgr::Instance().onPiggyBankBought.AddListener(
      *this, [this](const char* timeoutText) { NetWaiting::Show(*this, /*overTime=*/{}, timeoutText); });
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { ResendReceipts(); });
  NetMgr::Instance().messages.On<CCBuyItemResponse>(*this, [this](auto& answer) { OnAnswer(answer); });
}

void Deliveries::ResendReceipts() {
  const int connection = NetMgr::Instance().ConnectionId();
  // After a login on the same connection, the pending receipts stay, and `SendReceipts` goes on
  // skipping their products.
  const bool isNewConnection = std::exchange(connectionId_, connection) != connection;
  if (isNewConnection) pendingReceipts_.clear();  // their answers are lost
  // Gives receipts another try that were answered with neither a delivery nor a refusal.
  sentTokens_.clear();
  SendReceipts(/*isPlayerWaiting=*/false);
}

bool Deliveries::SendReceipts(bool isPlayerWaiting) {
  const size_t pendingBefore = pendingReceipts_.size();
  if (!Payment::Current()) return false;
  for (const Receipt& receipt : Payment::Current()->OpenReceipts()) {
    if (receipt.account != GameData::Instance().playerData.id) continue;
    if (std::ranges::count(pendingReceipts_, receipt.product, &Receipt::product)) continue;
    // Must come after the check of the product: a receipt that has to wait must not leave its
    // token here, or it would be skipped when its turn comes.
    if (!sentTokens_.insert(receipt.token).second) continue;
    pendingReceipts_.push_back(receipt);
    DealMgr::Instance().RequestPaidGoods(receipt, isPlayerWaiting);
  }
  return pendingReceipts_.size() > pendingBefore;
}

void Deliveries::OnAnswer(const CCBuyItemResponse& answer) {
  const int result = answer.result();
  const bool isRefunded = DealMgr::IsRefunded(result);
  // `OperationResponseDlgCtr` shows the results of all other purchases. For the piggy bank, `PiggyModule`
  // shows the delivered coins, and a failure is shown here.
  if (answer.type() == Var::ITEM_TYPE_PIGGY) {
    NetWaiting::Hide(*this);
    if (!Var::IsDelivered(result))
      DlgQueue::AddAnswerDialog(*this,
                                [text = isRefunded ? Dsp::OPERATION_BUY_ITEM_TITLE_FAILED : Dsp::ON_ITS_WAY] {
                                  return DlgPanelCtr::Open<TipDlgCtr>(text);
                                });
  }
  const auto found = std::ranges::find_if(pendingReceipts_, [&answer](const Receipt& receipt) {
    const std::string& product = answer.product_id();  // may be empty
    return receipt.type == answer.type() &&
           (product.empty() ? receipt.id == answer.id() : receipt.product == product);
  });
  if (found == pendingReceipts_.end()) return;
  // A copy, because `erase` invalidates `found`.
  const Receipt receipt = *found;
  pendingReceipts_.erase(found);
  if (isRefunded)
    Debuger::LogError("Deliveries", "the server has refused the purchase of {}: {}", receipt.product, result);
  // With other results, the receipt stays open in the store. Its token is still in `sentTokens_`,
  // so the call below doesn't send it again at once; the next login does.
  if (isRefunded || Var::IsDelivered(result))
    Payment::Current()->CloseReceipt(receipt, /*delivered=*/!isRefunded);
  SendReceipts(/*isPlayerWaiting=*/false);
}
