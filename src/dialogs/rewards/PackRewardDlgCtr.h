#pragma once
#include <array>
#include <deque>

#include "dialogs/rewards/RewardStageDlg.h"

/// Several things side by side, five at a time; the next ones come when these have gone home.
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
  static constexpr float kPitch = 114;  ///< design units from one thing to the next

  void Lay(std::vector<RewardItem1> rewards);  ///< on the open dialog
  void HideThings();
  virtual void ShowNext(std::vector<RewardItem1> rewards) = 0;
  std::deque<std::vector<RewardItem1>> next_;  ///< what is still to come

 private:
  std::vector<PackRewardItem*> Laid() const;
  size_t laid_ = 0;
};

/// What was in a box or a pack.
class PackRewardDlgCtr : public RewardListDlg {
 public:
  void SetDatas(std::vector<RewardItem1> rewards) { rewards_ = std::move(rewards); }
  /// Does nothing when there is nothing to show.
  void ShowIn(float duration) override;
  /// The same as a step of the `DlgQueue`.
  static void Follow(const Alive& owner, std::vector<RewardItem1> rewards);
  /// Brought by an answer that nobody waits for any more: told in the menu.
  static void Tell(const Alive& owner, std::vector<RewardItem1> rewards);

 private:
  void ShowNext(std::vector<RewardItem1> rewards) override;
  std::vector<RewardItem1> rewards_;
};
