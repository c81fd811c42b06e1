#pragma once
#include "core/time/Timer.h"
#include "dialogs/rewards/RewardStageDlg.h"
#include "net/DealMgr.h"

/// Waits for the server's word, and holds the thing that it brings.
class AnswerDlg : public RewardStageDlg {
 public:
  FIELDS(RewardStageDlg, thing)
  Ref<PackRewardItem> thing;

  bool IOnBackHide() override;
  virtual void OnNoAnswer() = 0;  ///< the line was lost, or the server takes its time

 protected:
  void Await(float seconds = DealMgr::ANSWER_TIMEOUT);
  bool given_ = false;  ///< something lies on the cloth, and flies home when it closes
  Timer timeout_;
};
