#pragma once
#include <array>
#include <functional>

#include "ui/VipBadge.h"
#include "ui/panel/DlgPanel.h"

/// A pack of coins or gems.
class PurchaseItem : public Component {
 public:
  FIELDS(Component, icon, result, calculation, points, price, priceBack, festival, festivalCoins, noAdverts)
  Ref<Sprite> icon;
  Ref<Sprite> priceBack;  ///< background of the price
  Ref<Label> result, price;
  Ref<Label> calculation;  ///< amount without the VIP bonus, and the factor of the bonus: "1,000 x 1.5"
  Ref<Label> points;       ///< VIP points for buying the pack
  Ref<Node> festival;      ///< visible if `festivalCoinsOf` returns any coins
  Ref<Label> festivalCoins;
  Ref<Node> noAdverts;  ///< visible on packs that remove the ads: all except the smallest

  void Create() override;
  /// `pack`: 0 to 5 coins, 6 to 11 gems.
  void UpdateUI(int pack);
  bool IsSold() const { return isSold_; }  ///< the device's store offers this pack
  /// Returns how many festival coins to show on a pack; 0: none. `AddFestivals` replaces this function.
  static inline std::function<int(int pack)> festivalCoinsOf = [](int) { return 0; };

 private:
  void UpdateUI_Festival();
  int pack_ = 0;
  bool isSold_ = false;
};

/// The store for real money: coins in the layout "CoinDlg", gems in "GemDlg".
class PurchaseDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, id, items, vip, vipBadge, notSold, videoBtn)
  int id = 0;  ///< 0 coins, 1 gems; also the id of their VIP bonus
  std::array<Ref<PurchaseItem>, 6> items;
  Ref<Node> vip, notSold;  ///< the VIP bonus for each pack, or the notice that this device has no store
  Ref<VipBadge> vipBadge;
  Ref<Button> videoBtn;

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  static void OnVideo();
};
