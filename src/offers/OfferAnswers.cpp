#include "offers/OfferAnswers.h"

#include "core/module/GlobalEvent.h"
#include "core/time/Timer.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "net/NetMgr.h"
#include "offers/promotions/PromotionPanelCtr.h"
#include "proto/offers.h"
#include "proto/shop.h"

void OfferAnswers::Create() {
  constexpr float kRequestDelay = 3;  // seconds between the login and the request for offers
  /// Calls `call` with the promotion panel, if there is a user interface.
  const auto withPanel = [](auto call) {
    if (auto* panel = PromotionPanelCtr::Instance()) call(*panel);
  };
  GlobalEvent::onLoginSuccess.AddListener(*this, [=, this] {
    Timer::Start(*this, kRequestDelay, [=] { withPanel([](auto& panel) { panel.Request(); }); });
  });
  GlobalEvent::onAccountChanged.AddListener(*this, [=] {
    GameData::Instance().playerData.chipPromotPrefsData.reset();  // the offer belongs to the old account
    withPanel([](auto& panel) { panel.ClearAll(); });
  });
  auto& messages = NetMgr::Instance().messages;
  messages.On<CCPromotionResponse>(
      *this, [=](auto& answer) { withPanel([&](auto& panel) { panel.OnResponse(answer); }); });
  messages.On<CCBuyItemResponse>(*this, [=](auto& answer) {
    const bool isOffer =
        answer.type() == Var::ITEM_TYPE_PROMOTION || answer.type() == Var::ITEM_TYPE_CHIP_PROMOTION;
    if (isOffer && Var::IsDelivered(answer.result()))
      withPanel([&](auto& panel) { panel.ResponseBuying(answer); });
  });
}
