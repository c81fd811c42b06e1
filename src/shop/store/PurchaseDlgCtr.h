#pragma once
#include <array>
#include <functional>

#include "ui/VipBadge.h"
#include "ui/panel/DlgPanel.h"

/// A pack of coins or gems.
class PurchaseItem : public Component {
 public:
  FIELDS(Component, icon, result, calculation, points, price, priceBack, festival, festivalCoins, noAdverts)
  Ref<Sprite> icon, priceBack;
  Ref<Label> result, calculation, points, price;
  Ref<Node> festival;  ///< the festival's coins that come with it
  Ref<Label> festivalCoins;
  Ref<Node> noAdverts;  ///< all packs but the smallest take the adverts away

  void Create() override;
  /// 0 to 5 are coins, 6 to 11 gems.
  void UpdateUI(int pack);
  bool IsSold() const { return isSold_; }
  /// What a festival adds to a pack while it runs; 0 without one.
  static inline std::function<int(int pack)> festivalCoinsOf = [](int) { return 0; };

 private:
  void UpdateUI_Festival();
  int pack_ = 0;
  bool isSold_ = false;
};

/// The gold store: coins in the layout "CoinDlg", gems in "GemDlg".
class PurchaseDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, id, items, vip, vipBadge, notSold, videoBtn)
  int id = 0;  ///< 0 coins, 1 gems
  std::array<Ref<PurchaseItem>, 6> items;
  Ref<Node> vip, notSold;  ///< the card's part in each pack; or that none can be had
  Ref<VipBadge> vipBadge;
  Ref<Button> videoBtn;

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  static void OnVideo();
};
