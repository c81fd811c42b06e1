#pragma once
#include "core/base/Notice.h"
#include "dialogs/rewards/RewardStageDlg.h"

/// A higher VIP card: the old one turns over and is the new one.
class VipLevelUpDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, card, title, gains, confetti)
  Ref<Sprite> card;
  Ref<Label> title;
  std::vector<Ref<Node>> gains;  ///< `rewards/VipGain`
  Ref<Node> confetti;

  /// `before`: the card that it was.
  void ShowIn(float duration, int before);
  void ShowIn(float duration) override;
  /// To the privileges.
  void OnDone() override;
  static inline Notice<> onPrivileges;  ///< they come now: the store would lie between them and the player

 private:
  Tween turn_;
};

/// What the VIP card is good for, in three lines; leads to its page.
class VipWelcomeDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, card)
  Ref<Sprite> card;
  void ShowIn(float duration) override;
  void OnDone() override;
};

/// The points of a former card are on the new one.
class VipInheritDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, card, title, points)
  Ref<Sprite> card;
  Ref<Label> title, points;
  void ShowIn(float duration) override;
};
