#include "shop/store/Deliveries.h"

#include <utility>

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/shop.h"
#include "shop/store/TestPayment.h"
#include "ui/inf/NetWaiting.h"

namespace {
bool IsDelivered(int result) {
  return result == Var::RESULT_OK || result == Var::RESULT_ERR_CONSUMED;  // the second: already before
}
}  // namespace

void Deliveries::Create() {
  if (!Payment::Here() && Platform::HasStandIns()) Payment::Set(std::make_unique<TestPayment>());
  DealMgr::Instance().onPaid.AddListener(*this, [this] {
    sent_.token.empty() ? SendNext(true) : DealMgr::Instance().onTip.Invoke(Dsp::ON_ITS_WAY);
  });
  DealMgr::Instance().onWaiting.AddListener(*this,
                                            [this](const char* late) { NetWaiting::Show(*this, {}, late); });
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { Begin(); });
  NetMgr::Instance().messages.On<CCBuyItemResponse>(*this, [this](auto& answer) { OnAnswer(answer); });
}

void Deliveries::Begin() {
  sent_ = {};
  tried_.clear();
  SendNext(false);
}

void Deliveries::SendNext(bool now) {
  if (!Payment::Here() || !sent_.token.empty()) return;
  for (const Receipt& receipt : Payment::Here()->Open()) {
    if (receipt.account != GameData::Instance().playerData.id || !tried_.insert(receipt.token).second)
      continue;
    sent_ = receipt;
    return DealMgr::Instance().Deliver(receipt, now);
  }
}

void Deliveries::OnAnswer(const CCBuyItemResponse& answer) {
  if (answer.type() == Var::ITEM_TYPE_PIGGY) {  // the operation dialog knows nothing of it
    NetWaiting::Hide(*this);
    if (!IsDelivered(answer.result()))
      DealMgr::Instance().onTip.Invoke(
          DealMgr::IsPaidBack(answer.result()) ? Dsp::OPERATION_BUY_ITEM_TITLE_FAILED : Dsp::ON_ITS_WAY);
  }
  if (sent_.token.empty() || answer.product_id() != sent_.product || answer.type() != sent_.type) return;
  const Receipt receipt = std::exchange(sent_, {});
  const int result = answer.result();
  const bool refused = DealMgr::IsPaidBack(result);
  if (refused) Debuger::LogError("Deliveries", "{} was refused: {}", receipt.product, result);
  if (refused || IsDelivered(result)) Payment::Here()->Close(receipt, !refused);
  SendNext(false);
}
