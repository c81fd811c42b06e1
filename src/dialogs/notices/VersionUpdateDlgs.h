#pragma once
#include "dialogs/rewards/RewardStageDlg.h"

/// Offers a newer version of the game, with a gift for the update. A forced update has no "later" button.
class VersionUpdateDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, text, thing, later)
  ACTIONS(RewardStageDlg, OnLater)
  Ref<Label> text;
  Ref<PackRewardItem> thing;  ///< the gift for the update
  Ref<Button> later;

  void ShowIn(float duration) override;
  void OnDone() override;
  void OnLater() { OnClose(); }
};

/// Shows a downloaded image about an update, or about what is new in this version.
class VersionUpdateRomoteDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, force, update, later, ok)
  ACTIONS(DlgPanel, OnUpdateVersion)
  Ref<Label> title;
  Ref<Label> force;  ///< says that the player can't continue without the update
  Ref<Node> update, later, ok;

  /// `isGotoUpdate`: offers an update, otherwise shows news. Without the image, the dialog doesn't open.
  void ShowIn(bool isGotoUpdate, float duration);
  void ShowIn(float duration) override { ShowIn(/*isGotoUpdate=*/false, duration); }
  /// Returns whether the image is available. Loads it from its downloaded package if necessary; then it stays
  /// loaded.
  static bool IsMainTexAvailable();
  void OnUpdateVersion();
};
