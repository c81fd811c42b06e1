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
  constexpr float kAfterLogin = 3;
  const auto tell = [](auto call) {
    if (auto* panel = PromotionPanelCtr::Instance()) call(*panel);
  };
  GlobalEvent::onLoginSuccess.AddListener(*this, [=, this] {
    Timer::Start(*this, kAfterLogin, [=] { tell([](auto& panel) { panel.Request(); }); });
  });
  GlobalEvent::onAccountChanged.AddListener(*this, [=] {
    GameData::Instance().playerData.chipPromotPrefsData.reset();  // belongs to the old account
    tell([](auto& panel) { panel.ClearAll(); });
  });
  auto& messages = NetMgr::Instance().messages;
  messages.On<CCPromotionResponse>(
      *this, [=](auto& answer) { tell([&](auto& panel) { panel.OnResponse(answer); }); });
  messages.On<CCBuyItemResponse>(*this, [=](auto& answer) {
    const bool offer =
        answer.type() == Var::ITEM_TYPE_PROMOTION || answer.type() == Var::ITEM_TYPE_CHIP_PROMOTION;
    if (offer && Var::IsDelivered(answer.result())) tell([&](auto& panel) { panel.ResponseBuying(answer); });
  });
}
