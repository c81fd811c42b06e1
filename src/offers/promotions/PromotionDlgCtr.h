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

/// What one button of a poster sells.
struct Promotion {
  int Id = 0;
  std::string Sku;  ///< the store's name for it
};

/// An offer for a limited time.
struct PromotionOffer {
  int Id = 0, SubId = 0;
  int itemType = Var::ITEM_TYPE_PROMOTION;  ///< as the server sells it
  std::vector<Promotion> promotions;
  int64_t end = 0;      ///< device time, ms
  std::string picture;  ///< on the menu's button

  int64_t TimeLeft() const;      ///< seconds, never below 0
  std::string TimeText() const;  ///< "1d 23:12:09"
};

/// An offer's poster. Its layout may come in a package: what it names here is all that it can do.
class PromotionDlgCtr : public Component {
 public:
  FIELDS(Component, buyButtons, closeButton, timeLeftLabel)
  ACTIONS(Component, OnClose)
  std::vector<Ref<PromotBuyBtn>> buyButtons;  ///< the first sells the first thing
  Maybe<Button> closeButton;
  Maybe<Label> timeLeftLabel;

  const PromotionOffer& Offer() const { return offer_; }
  void Create() override;
  void Destroy() override;
  void Init(PromotionOffer offer);
  /// Pictures that go when the poster does.
  void Bring(std::shared_ptr<Atlas> pictures) { pictures_ = std::move(pictures); }
  void UpdateTimeLeft();
  void OnClose();
  bool Sells(std::string_view sku) const;
  /// It was bought, or its time is over.
  virtual void BeforeDestroy() {}

 private:
  PromotionOffer offer_;
  std::shared_ptr<Atlas> pictures_;
};

/// The price on a poster.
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
