#pragma once
#include "dialogs/rewards/RewardStageDlg.h"

/// There is a newer version, and a gift for whoever takes it. When it must be, there is no "later".
class VersionUpdateDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, text, thing, later)
  ACTIONS(RewardStageDlg, OnLater)
  Ref<Label> text;
  Ref<PackRewardItem> thing;
  Ref<Button> later;

  void ShowIn(float duration) override;
  void OnDone() override;
  void OnLater() { OnClose(); }
};

/// The update, or what is new in it, told in one downloaded picture.
class VersionUpdateRomoteDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, force, update, later, ok)
  ACTIONS(DlgPanel, OnUpdateVersion)
  Ref<Label> title, force;
  Ref<Node> update, later, ok;

  /// An update to take now, or news about this version. Without the picture it does not open.
  void ShowIn(bool isGotoUpdate, float duration);
  void ShowIn(float duration) override { ShowIn(false, duration); }
  static bool IsMainTexAvailable();
  void OnUpdateVersion();

 private:
  using DlgPanel::Init;
};
