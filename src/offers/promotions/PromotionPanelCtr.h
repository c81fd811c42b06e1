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

/// The row of posters. Each poster is as wide as the screen, so a short drag is enough to turn to the next.
class PromotStrip : public SimpleScrollDragPanel {
 protected:
  void _TouchDown() override;
  void _TouchUp() override;

 private:
  float startOffset_ = 0;  ///< of the strip, when the finger touched it
};

/// Shows the posters of all offers side by side. Requests the offers from the server, downloads their
/// posters, and removes offers that were bought or are over. The menu's button (`PromotBtn`) shows the same
/// list.
class PromotionPanelCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, strip, veil, leftButton, rightButton)
  Ref<PromotStrip> strip;
  Ref<Widget> veil;  ///< darkens the screen behind the posters
  Ref<Button> leftButton, rightButton;

  /// Returns null while there is no user interface.
  static PromotionPanelCtr* Instance();
  void Create() override;

  // ---- getting the offers
  /// Requests the offers if the server hasn't sent them since the start or the last change of the account.
  /// During the tutorial, the request waits.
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
  void WidenPosters();
  void DownloadPromotDlg();
  void LoadPromotionDlg(const Package& package);
  PromotionDlgCtr* AddPoster(Node* posterNode, PromotionOffer offer);
  void RemovePromtCtr(PromotionDlgCtr& poster);
  void UpdateLeftTimes();
  void SlideIn(float duration);
  void TurnBy(int posters);
  void ShowAll() { ShowOnly(nullptr); }
  void ShowOnly(const PromotionDlgCtr* single);  ///< null: shows all posters
  void UpdateMenuLink();

  std::vector<Ref<PromotionDlgCtr>> promotionDlgCtrs_;  ///< in the order of `strip`
  std::deque<Package> packages_;  ///< posters to download; the first is being downloaded
  bool isReceived_ = false;       ///< the server's offers have arrived
  Timer checkInTutorialTimer_;    ///< repeats `Request` until the tutorial is over
  int lastPosterId_ = 0;          ///< id of the newest poster in `strip`
};
