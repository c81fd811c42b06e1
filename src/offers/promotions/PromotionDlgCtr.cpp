/*
 * Connects a poster's layout with its offer: `Init` stores the offer and gives each buy button a
 * product, and a click on the button starts the purchase. The poster doesn't watch its own time or
 * close itself; `PromotionPanelCtr` does both. The time left is calculated from the end and the
 * device's clock on each call.
 */
#include "offers/promotions/PromotionDlgCtr.h"

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "engine/draw/Atlas.h"
#include "engine/input/Touch.h"
#include "net/DealMgr.h"
#include "offers/promotions/PromotionPanelCtr.h"
#include "platform/Payment.h"

int64_t PromotionOffer::TimeLeft() const {
  // Adding 999 rounds up: 1 ms left gives 1000 / 1000 = 1. So 0 appears only when the end is
  // reached, and the panel removes posters at 0.
  return std::max<int64_t>((end - TimeUtil::CurrentTimeMills() + 999) / 1000, 0);
}
std::string PromotionOffer::TimeText() const { return TimeUtil::GetTimeWithColonFormat(TimeLeft() * 1000); }

// ---- the poster

void PromotionDlgCtr::Create() {
  if (closeButton) closeButton->onClick.connect(*this, [this] { OnClose(); });
}

void PromotionDlgCtr::Destroy() {
  // Only posters that were given an atlas through `KeepAtlas` have one to remove.
  if (atlas_) atlases().remove(atlas_->name());
}

void PromotionDlgCtr::Init(PromotionOffer offer) {
  offer_ = std::move(offer);
  const auto& products = offer_.promotions;
  for (size_t i = 0; i < buyButtons.size(); ++i) {
    // A layout may have more buttons than the offer has products: with two products, a third
    // button is hidden.
    SetItemVisible(&buyButtons[i]->node(), i < products.size());
    if (i < products.size()) buyButtons[i]->Init(offer_.itemType, products[i]);
  }
  UpdateTimeLeft();
}

void PromotionDlgCtr::UpdateTimeLeft() {
  if (timeLeftLabel) timeLeftLabel->setText(offer_.TimeText());
}

void PromotionDlgCtr::OnClose() {
  if (auto* panel = node().above<PromotionPanelCtr>()) panel->OnClose();
}

bool PromotionDlgCtr::Sells(std::string_view sku) const {
  return std::any_of(offer_.promotions.begin(), offer_.promotions.end(),
                     [sku](const Promotion& product) { return product.Sku == sku; });
}

// ---- the buy button

void PromotBuyBtn::Create() {
  node().get<Button>()->onClick.connect(*this, [this] {
    touch().ignoreOutdatedClicks(node());  // a double tap must not start two payments
    DealMgr::Instance().BuyForMoney(itemType_, promotion_.Id, promotion_.Sku);
  });
}

void PromotBuyBtn::Init(int itemType, const Promotion& promotion) {
  itemType_ = itemType;
  promotion_ = promotion;
  // The price is also empty if there is no payment service. Then the label says so and the button
  // can't be clicked.
  const std::string price = Payment::Current() ? Payment::Current()->PriceOf(promotion.Sku) : "";
  priceLabel->setText(price.empty() ? "Not here" : price);
  node().get<Button>()->setClickable(!price.empty());
}
