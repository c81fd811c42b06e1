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
  DealMgr::Instance().onPaid.AddListener(*this, [this] {
    if (!Send(true)) DealMgr::Instance().onTip.Invoke(Dsp::ON_ITS_WAY);
  });
  DealMgr::Instance().onWaiting.AddListener(*this,
                                            [this](const char* late) { NetWaiting::Show(*this, {}, late); });
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { Begin(); });
  NetMgr::Instance().messages.On<CCBuyItemResponse>(*this, [this](auto& answer) { OnAnswer(answer); });
}

void Deliveries::Begin() {
  const int line = NetMgr::Instance().ConnectionId();
  if (std::exchange(line_, line) != line) sent_.clear();
  tried_.clear();
  Send(false);
}

bool Deliveries::Send(bool now) {
  const size_t before = sent_.size();
  if (!Payment::Current()) return false;
  for (const Receipt& receipt : Payment::Current()->Open()) {
    if (receipt.account != GameData::Instance().playerData.id ||
        std::ranges::count(sent_, receipt.product, &Receipt::product) || !tried_.insert(receipt.token).second)
      continue;
    sent_.push_back(receipt);
    DealMgr::Instance().Deliver(receipt, now);
  }
  return sent_.size() > before;
}

void Deliveries::OnAnswer(const CCBuyItemResponse& answer) {
  if (answer.type() == Var::ITEM_TYPE_PIGGY) {  // the operation dialog doesn't show the piggy bank
    NetWaiting::Hide(*this);
    const bool isPaidBack = DealMgr::IsPaidBack(answer.result());
    if (!Var::IsDelivered(answer.result()))
      DlgQueue::Answer(*this, [text = isPaidBack ? Dsp::OPERATION_BUY_ITEM_TITLE_FAILED : Dsp::ON_ITS_WAY] {
        return DlgPanelCtr::Open<TipDlgCtr>(text);
      });
  }
  const auto found = std::ranges::find_if(sent_, [&answer](const Receipt& one) {
    const std::string& product = answer.product_id();  // may be empty
    return one.type == answer.type() && (product.empty() ? one.id == answer.id() : one.product == product);
  });
  if (found == sent_.end()) return;
  const Receipt receipt = *found;
  sent_.erase(found);
  const int result = answer.result();
  const bool refused = DealMgr::IsPaidBack(result);
  if (refused) Debuger::LogError("Deliveries", "{} was refused: {}", receipt.product, result);
  if (refused || Var::IsDelivered(result)) Payment::Current()->Close(receipt, !refused);
  Send(false);
}
