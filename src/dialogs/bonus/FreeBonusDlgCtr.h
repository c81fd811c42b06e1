#pragma once
#include "dialogs/bonus/VideoBtn.h"
#include "dialogs/rewards/AnswerDlg.h"
#include "proto/offers.fwd.h"
#include "ui/VipBadge.h"

/// The hourly coins, or what a watched video has brought; below it the next video.
class FreeBonusDlgCtr : public AnswerDlg {
 public:
  FIELDS(AnswerDlg, title, operation, reason, waiting, success, more, videoBtn, done, vipBadge)
  Ref<Label> title, operation, reason, success, more;
  Ref<Node> waiting;
  Ref<VideoBtn> videoBtn;
  Ref<Button> done;  ///< in its place on a device without videos
  Ref<VipBadge> vipBadge;

  /// `type`: Var::REWARD_TYPE_AD or REWARD_TYPE_FREECOIN.
  void ShowIn(float duration, int type);
  void ShowIn(float duration) override;
  void OnResponse_GetFreeReward(const CCGetRewardResponse& answer);
  void OnNoAnswer() override;

  void Create() override;
  /// The next video.
  void OnDone() override;

 private:
  void Tell(const char* line, const char* why);
  int type_ = 0;  ///< what it waits for, or has got
  bool isVideoAvailable_ = false;
};
