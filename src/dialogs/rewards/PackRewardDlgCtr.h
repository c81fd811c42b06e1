#pragma once
#include <array>
#include <deque>

#include "dialogs/rewards/RewardStageDlg.h"

/// Shows several rewards side by side, five at a time. The next five appear when the player closes the
/// dialog.
class RewardListDlg : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, text, things)
  Ref<Label> text;
  std::array<Ref<PackRewardItem>, 5> things;

  void OnClose() override;
  void HideOver() override;
  void ForceHide() override;
  bool IsEmpty() const { return shownCount_ == 0; }

 protected:
  static constexpr float kPitch = 114;  ///< distance between two rewards, in design units

  /// Shows the first five rewards now, and the others after them. Only for the open dialog.
  void ShowRewardRow(std::vector<RewardItem1> rewards);
  void HideThings();  ///< hides all rewards
  /// Opens the dialog again with the next list of rewards.
  virtual void ShowNext(std::vector<RewardItem1> rewards) = 0;
  std::deque<std::vector<RewardItem1>> nextLists_;  ///< lists that are shown after the current rewards

 private:
  std::vector<PackRewardItem*> ShownThings() const;
  size_t shownCount_ = 0;  ///< how many of `things` are visible
};

/// Shows the contents of a box or a pack, and rewards that arrive when no open dialog waits for them.
class PackRewardDlgCtr : public RewardListDlg {
 public:
  void SetDatas(std::vector<RewardItem1> rewards) { rewards_ = std::move(rewards); }
  /// Shows the rewards from `SetDatas`. Does nothing if there are none.
  void ShowIn(float duration) override;
  /// Shows the rewards after the current dialog of `DlgQueue`, also during a match.
  static void ShowAsFollowUp(const Alive& owner, std::vector<RewardItem1> rewards);
  /// Shows the rewards later, in the menu. Call when the server sends rewards and no open dialog waits for
  /// them.
  static void ShowInMenu(const Alive& owner, std::vector<RewardItem1> rewards);

 private:
  void ShowNext(std::vector<RewardItem1> rewards) override;
  std::vector<RewardItem1> rewards_;
};
