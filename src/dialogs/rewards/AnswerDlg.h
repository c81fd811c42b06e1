#pragma once
#include "core/time/Timer.h"
#include "dialogs/rewards/RewardStageDlg.h"
#include "net/DealMgr.h"

/// Waits for the server's answer, then shows the reward that the answer contains.
class AnswerDlg : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, thing)
  Ref<PackRewardItem> thing;

  bool IOnBackHide() override;
  virtual void OnNoAnswer() = 0;  ///< called when the connection is lost or no answer arrives in time

 protected:
  /// Calls `OnNoAnswer` after this time, unless `timeout_` is stopped before.
  void StartTimeout(float seconds = DealMgr::ANSWER_TIMEOUT);
  bool isRewardShown_ = false;  ///< a reward is shown; it flies to its balance when the dialog closes
  Timer timeout_;
};
