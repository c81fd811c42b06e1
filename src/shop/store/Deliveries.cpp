#include "shop/store/Deliveries.h"

#include <utility>

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/poolproto.pb.h"
#include "shop/store/TestPayment.h"

void Deliveries::Create() {
  if (!Payment::Here() && Platform::HasStandIns()) Payment::Set(std::make_unique<TestPayment>());
  DealMgr::Instance().onPaid.AddListener(*this, [this] { SendNext(true); });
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
  if (sent_.token.empty() || answer.product_id() != sent_.product || answer.type() != sent_.type) return;
  const Receipt receipt = std::exchange(sent_, {});
  switch (answer.result()) {
    case Var::RESULT_OK:
    case Var::RESULT_ERR_CONSUMED:  // delivered before
      Payment::Here()->Close(receipt, true);
      break;
    case Var::RESULT_ERR_USER_NOT_FOUND:
    case Var::RESULT_ERR_INVALID:
    case Var::RESULT_ERR_OTHER:
      Debuger::LogError("Deliveries", "{} was refused: {}", receipt.product, answer.result());
      Payment::Here()->Close(receipt, false);
      break;
  }
  SendNext(false);
}
