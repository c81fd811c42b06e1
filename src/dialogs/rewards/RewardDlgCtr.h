#pragma once
#include <deque>
#include <string>

#include "core/values/Dsp.h"
#include "dialogs/rewards/RewardStageDlg.h"

/// Things that were won, one after the other, each large.
class RewardDlgCtr : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, text, thing)
  Ref<Label> text;
  Ref<PackRewardItem> thing;

  /// With nothing in the list nothing is shown; a list that comes while another is shown goes on after it.
  /// `callBack_HideOver`, set after this, runs once, at the end.
  void StartShowRewardData(const std::vector<RewardItem1>& rewards,
                           const std::string& dsp = Dsp::REWARD_DSP_BONUS, bool playSound = true);
  bool IsShowing() const { return M_IsVisible(); }
  /// The same as a step of the `DlgQueue`.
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
  bool changing_ = false;  ///< the last thing is on its way out, the next one comes
};
