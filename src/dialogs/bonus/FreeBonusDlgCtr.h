#pragma once
#include "dialogs/bonus/VideoBtn.h"
#include "dialogs/rewards/AnswerDlg.h"
#include "proto/offers.fwd.h"
#include "ui/VipBadge.h"

/// Shows the hourly free coins or the reward for a video ad, and below that the button for the next video.
class FreeBonusDlgCtr : public AnswerDlg {
 public:
  FIELDS(AnswerDlg, title, operation, reason, waiting, success, more, videoBtn, done, vipBadge)
  Ref<Label> title;
  Ref<Label> operation, reason;  ///< what the dialog waits for, or what has failed; the reason of the failure
  Ref<Label> success, more;      ///< the reward as a sentence; an invitation to watch the next video
  Ref<Node> waiting;             ///< visible until the answer arrives
  Ref<VideoBtn> videoBtn;
  Ref<Button> done;  ///< replaces the video button when there is no other video ad today
  Ref<VipBadge> vipBadge;

  /// `type`: Var::REWARD_TYPE_AD or REWARD_TYPE_FREECOIN.
  void ShowIn(float duration, int type);
  void ShowIn(float duration) override;
  void OnResponse_GetFreeReward(const CCGetRewardResponse& answer);
  void OnNoAnswer() override;
  void Refresh() override;  ///< updates the button for the next video, and chooses the button

  void Create() override;
  /// Called by the video button: closes the dialog, then plays the next video.
  void OnDone() override;

 private:
  void ShowFailure(const char* status, const char* reasonText);
  int rewardType_ = 0;  ///< type of the reward that the dialog waits for or shows
  bool isVideoAvailable_ = false;
};
