#pragma once
#include <deque>
#include <vector>

#include "core/time/Timer.h"
#include "data/downloads/AssetFileInfo.h"
#include "offers/promotions/PromotionDlgCtr.h"
#include "proto/offers.fwd.h"
#include "proto/shop.fwd.h"
#include "ui/drag/SimpleScrollDragPanel.h"
#include "ui/panel/DlgPanel.h"

/// The row of posters. A short drag turns to the next poster, because each poster is as wide as the screen.
class PromotStrip : public SimpleScrollDragPanel {
 protected:
  void _TouchDown() override;
  void _TouchUp() override;

 private:
  float from_ = 0;
};

/// Shows the posters of all offers side by side. Requests the offers from the server, downloads their
/// posters, and removes offers that were bought or are over. The menu's button (`PromotBtn`) shows the same
/// list.
class PromotionPanelCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, strip, veil, leftButton, rightButton)
  Ref<PromotStrip> strip;
  Ref<Widget> veil;
  Ref<Button> leftButton, rightButton;

  /// Returns null while there is no user interface.
  static PromotionPanelCtr* Instance();
  void Create() override;

  // ---- getting the offers
  /// Requests the offers, once per start and account. During the tutorial, the request waits.
  void Request();
  void OnResponse(const CCPromotionResponse& answer);
  /// Adds the offer of `ChipPromotMgr`. Its poster is part of the game.
  void AddChipPromotionDlg(PromotionOffer offer);

  // ---- the list
  const std::vector<Ref<PromotionDlgCtr>>& Posters() const { return promotionDlgCtrs_; }
  bool HasPromot() const { return !promotionDlgCtrs_.empty(); }
  bool ContainsChipPromotionDlg() const;
  /// Removes the offer that was bought.
  void ResponseBuying(const CCBuyItemResponse& answer);
  /// Removes all offers. Call when the account has changed.
  void ClearAll();

  // ---- showing the posters
  void ShowIn(float duration) override;  ///< opens at the offer that the menu's button shows
  void ShowOnlyChipPromot();
  void HideOut(float duration) override;

 private:
  struct Package {
    CompressedAssetFileInfo file;
    PromotionOffer offer;
  };
  void SpaceOut();
  void DownloadPromotDlg();
  void LoadPromotionDlg(const Package& package);
  PromotionDlgCtr* Register(Node* poster, PromotionOffer offer);
  void RemovePromtCtr(PromotionDlgCtr& poster);
  void UpdateLeftTimes();
  void SlideIn(float duration);
  void Turn(int way);
  /// Shows only this poster, or all posters with null.
  void ShowOnly(const PromotionDlgCtr* alone);
  void UpdateLink();

  std::vector<Ref<PromotionDlgCtr>> promotionDlgCtrs_;  ///< in the order of `strip`
  std::deque<Package> packages_;  ///< posters to download; the first is being downloaded
  bool inited_ = false;
  Timer checkInTutorialTimer_;
  int hung_ = 0;  ///< number of posters so far; the id of the newest in `strip`
};
