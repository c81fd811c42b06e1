#pragma once
#include <array>
#include <deque>

#include "dialogs/rewards/RewardStageDlg.h"

/// Shows several rewards side by side, five at a time. The next five appear when the player has taken these.
class RewardListDlg : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, text, things)
  Ref<Label> text;
  std::array<Ref<PackRewardItem>, 5> things;

  void OnClose() override;
  void HideOver() override;
  void ForceHide() override;
  bool IsEmpty() const { return laid_ == 0; }

 protected:
  static constexpr float kPitch = 114;  ///< distance between two rewards, in design units

  void Lay(std::vector<RewardItem1> rewards);  ///< shows the rewards; only for the open dialog
  void HideThings();
  virtual void ShowNext(std::vector<RewardItem1> rewards) = 0;
  std::deque<std::vector<RewardItem1>> next_;  ///< lists that are shown after the current rewards

 private:
  std::vector<PackRewardItem*> Laid() const;
  size_t laid_ = 0;
};

/// Shows the contents of a box or a pack.
class PackRewardDlgCtr : public RewardListDlg {
 public:
  void SetDatas(std::vector<RewardItem1> rewards) { rewards_ = std::move(rewards); }
  /// Does nothing without rewards.
  void ShowIn(float duration) override;
  /// Shows the rewards by `DlgQueue::Follow`.
  static void Follow(const Alive& owner, std::vector<RewardItem1> rewards);
  /// Shows the rewards later, in the menu. For an answer that no open dialog waits for.
  static void Tell(const Alive& owner, std::vector<RewardItem1> rewards);

 private:
  void ShowNext(std::vector<RewardItem1> rewards) override;
  std::vector<RewardItem1> rewards_;
};
