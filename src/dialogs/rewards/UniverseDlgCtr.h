#pragma once
#include <string>

#include "dialogs/rewards/PackRewardDlgCtr.h"

/// Waits for the server's answer, then shows the rewards that the answer contains, or why there are none.
/// Used for mail, gifts, events and festivals.
///   dialog->ShowIn("WAITING", "", "", /*waiting=*/true);
///   ... dialog->ShowRewards(RewardItem1::ConvertFrom(answer.items()), "CONGRATULATIONS",
///                           "You received the rewards");
class UniverseDlgCtr : public RewardListDlg {
 public:
  FIELDS(RewardListDlg, title, content, spinner)
  Ref<Label> title, content;
  Ref<Node> spinner;

  /// `subTitle` and `content` may be empty. `waiting`: the dialog waits for an answer, and soon shows a
  /// spinner. `duration` has no effect.
  void ShowIn(const std::string& title, const std::string& subTitle, const std::string& content, bool waiting,
              float duration = 0.5f);
  void ShowIn(float) override { ShowIn("WAITING", "", "", /*waiting=*/true); }
  /// Shows the rewards. If the dialog is closed, opens it if `isSequence` is true, otherwise does nothing.
  void ShowRewards(std::vector<RewardItem1> rewards, const std::string& title, const std::string& subTitle,
                   bool isSequence = false);
  /// Shows in the open dialog why there are no rewards.
  void ShowInfo(const std::string& title, const std::string& subTitle, const std::string& content);
  /// Shows several lists of rewards. Each time the player presses OK, the next list appears.
  void ShowRewardsSequence(std::vector<std::vector<RewardItem1>> rewardsList, const std::string& title,
                           const std::string& subTitle);

  void HideOut(float duration) override;
  void HideOver() override;
  void ForceHide() override;

 private:
  void SetTexts(const std::string& newTitle, const std::string& subTitle, const std::string& newContent);
  void StopWaiting();
  void ShowNext(std::vector<RewardItem1> rewards) override;

  std::string title_, subTitle_;  ///< texts for the next lists of rewards
  Tween spinnerDelay_;
};
