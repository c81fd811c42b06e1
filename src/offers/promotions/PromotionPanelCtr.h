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

/// A short pull turns to the next poster: they are as wide as the screen.
class PromotStrip : public SimpleScrollDragPanel {
 protected:
  void _TouchDown() override;
  void _TouchUp() override;

 private:
  float from_ = 0;
};

/// The offers' posters, side by side. It asks the server for them, brings their packages one after the other,
/// and takes down what was bought or is over. The menu's button shows the same list.
class PromotionPanelCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, strip, veil, leftButton, rightButton)
  Ref<PromotStrip> strip;
  Ref<Widget> veil;
  Ref<Button> leftButton, rightButton;

  /// The game's one; null while there is no interface.
  static PromotionPanelCtr* Instance();
  void Create() override;

  // ---- where they come from
  /// Once a run, and not during the tutorial.
  void Request();
  void OnResponse(const CCPromotionResponse& answer);
  /// One that the game has itself: coins after a heavy loss.
  void AddChipPromotionDlg(PromotionOffer offer);

  // ---- the list
  const std::vector<Ref<PromotionDlgCtr>>& Posters() const { return promotionDlgCtrs_; }
  bool HasPromot() const { return !promotionDlgCtrs_.empty(); }
  bool ContainsChipPromotionDlg() const;
  /// Something was bought: its offer is over.
  void ResponseBuying(const CCBuyItemResponse& answer);
  /// Another account has other offers.
  void ClearAll();

  // ---- showing them
  void ShowIn(float duration) override;  ///< the one that the menu's button shows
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
  /// Which posters can be seen now: all, or one alone.
  void ShowOnly(const PromotionDlgCtr* alone);
  void UpdateLink();

  std::vector<Ref<PromotionDlgCtr>> promotionDlgCtrs_;  ///< in the strip's order
  std::deque<Package> packages_;                        ///< the first one is on its way
  bool inited_ = false;
  Timer checkInTutorialTimer_;
  int hung_ = 0;  ///< posters so far: their order in the strip
};
