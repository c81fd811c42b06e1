#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/values/Var.h"
#include "engine/ui/Controls.h"

class Atlas;
class PromotBuyBtn;

/// A product of an offer. Each product has a button on the poster.
struct Promotion {
  int Id = 0;
  std::string Sku;  ///< product id in the store
};

/// An offer for a limited time.
struct PromotionOffer {
  int Id = 0, SubId = 0;                    ///< offer, and variant of the offer
  int itemType = Var::ITEM_TYPE_PROMOTION;  ///< type of the purchase for the server
  std::vector<Promotion> promotions;
  int64_t end = 0;          ///< ms, device time
  std::string buttonImage;  ///< image for the menu's button

  int64_t TimeLeft() const;      ///< seconds, rounded up; never below 0
  std::string TimeText() const;  ///< the time left, such as "1d 23:12:09"
};

/// The poster of an offer. Its layout may be downloaded: it contains no code, and works through the fields
/// and actions below.
class PromotionDlgCtr : public Component {
 public:
  FIELDS(Component, buyButtons, closeButton, timeLeftLabel)
  ACTIONS(Component, OnClose)
  std::vector<Ref<PromotBuyBtn>> buyButtons;  ///< in the order of `PromotionOffer::promotions`
  Maybe<Button> closeButton;
  Maybe<Label> timeLeftLabel;

  const PromotionOffer& Offer() const { return offer_; }
  void Create() override;
  void Destroy() override;
  void Init(PromotionOffer offer);
  /// Keeps the downloaded images until the poster is destroyed.
  void KeepAtlas(std::shared_ptr<Atlas> atlas) { atlas_ = std::move(atlas); }
  void UpdateTimeLeft();
  void OnClose();
  bool Sells(std::string_view sku) const;
  /// Called before the poster is removed, because the offer was bought or its time is over.
  virtual void BeforeDestroy() {}

 private:
  PromotionOffer offer_;
  std::shared_ptr<Atlas> atlas_;
};

/// A button of a poster: shows the price and starts the purchase.
class PromotBuyBtn : public Component {
 public:
  FIELDS(Component, priceLabel)
  Ref<Label> priceLabel;

  void Create() override;
  void Init(int itemType, const Promotion& promotion);

 private:
  int itemType_ = 0;
  Promotion promotion_;
};
