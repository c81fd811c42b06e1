#pragma once
#include <deque>
#include <string>

#include "core/values/Dsp.h"
#include "dialogs/rewards/RewardStageDlg.h"

/// Shows rewards one after another, each as large as the dialog allows (layout `rewards/Large`).
class RewardDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, text, thing)
  Ref<Label> text;
  Ref<PackRewardItem> thing;

  /// Opens the dialog, or adds the rewards at the end if it is already open. Does nothing for an empty list.
  /// A `callBack_HideOver` that is set after this call runs once, after the last reward. `dsp`: the text that
  /// is shown with each reward.
  void StartShowRewardData(const std::vector<RewardItem1>& rewards,
                           const std::string& dsp = Dsp::REWARD_DSP_BONUS, bool playSound = true);
  bool IsShowing() const { return M_IsVisible(); }
  /// Shows the rewards after the current dialog of `DlgQueue`, also during a match.
  static void ShowAsFollowUp(const Alive& owner, std::vector<RewardItem1> rewards);

  void OnClose() override;
  void ForceHide() override;

 private:
  struct Entry {
    RewardItem1 reward;
    std::string text;
    bool hasSound;
  };
  void ShowNext();
  std::deque<Entry> entries_;      ///< rewards that aren't shown yet
  bool isChangingReward_ = false;  ///< a reward is disappearing, and the next will follow
};
