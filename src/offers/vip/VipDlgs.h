#pragma once
#include "core/base/Notice.h"
#include "dialogs/rewards/RewardStageDlg.h"

/// Shows that the player has got a higher VIP card: the old card turns over and becomes the new card.
class VipLevelUpDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, card, title, gains, confetti)
  Ref<Sprite> card;
  Ref<Label> title;
  std::vector<Ref<Node>> gains;  ///< privileges that have improved; layout `rewards/VipGain`
  Ref<Node> confetti;

  /// `before`: the number of the old card.
  void ShowIn(float duration, int before);
  void ShowIn(float duration) override;
  /// Closes the dialog and opens the page with the privileges.
  void OnDone() override;
  /// Called before the page with the privileges opens. The store must close, because it would cover that
  /// page.
  static inline Notice<> onOpenPrivileges;

 private:
  Tween cardAnimation_;
};

/// Explains the VIP card in three lines. The button opens the VIP page.
class VipWelcomeDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, card)
  Ref<Sprite> card;
  void ShowIn(float duration) override;
  void OnDone() override;
};

/// Tells the player that the points of an earlier card were moved to the present VIP card.
class VipInheritDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, card, title, points)
  Ref<Sprite> card;
  Ref<Label> title, points;
  void ShowIn(float duration) override;
};
