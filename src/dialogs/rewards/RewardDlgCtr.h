#pragma once
#include <deque>
#include <string>

#include "core/values/Dsp.h"
#include "dialogs/rewards/RewardStageDlg.h"

/// Shows rewards one after another, each in the large layout.
class RewardDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, text, thing)
  Ref<Label> text;
  Ref<PackRewardItem> thing;

  /// Does nothing for an empty list. If the dialog is already open, its rewards come before the new rewards.
  /// A `callBack_HideOver` that is set after this call runs once, after the last reward.
  void StartShowRewardData(const std::vector<RewardItem1>& rewards,
                           const std::string& dsp = Dsp::REWARD_DSP_BONUS, bool playSound = true);
  bool IsShowing() const { return M_IsVisible(); }
  /// Shows the rewards by `DlgQueue::Follow`.
  static void Follow(const Alive& owner, std::vector<RewardItem1> rewards);

  void OnClose() override;
  void ForceHide() override;

 private:
  struct Entry {
    RewardItem1 reward;
    std::string text;
    bool sound;
  };
  void ShowNext();
  std::deque<Entry> waiting_;
  bool changing_ = false;  ///< a reward is disappearing, and the next will follow
};
