#include "dialogs/rewards/UniverseDlgCtr.h"

namespace {
constexpr float kSpinnerDelay = 0.7f;       // seconds until a waiting dialog shows its spinner
constexpr float kCloseBetweenLists = 0.2f;  // seconds to close the dialog between two lists of rewards

/// Shows the text, or hides the label if the text is empty.
void ShowText(const Ref<Label>& label, const std::string& text) {
  label->setText(text);
  SetItemVisible(label, !text.empty());
}
}  // namespace

void UniverseDlgCtr::SetTexts(const std::string& newTitle, const std::string& subTitle,
                              const std::string& newContent) {
  title->setText(newTitle);
  ShowText(text, subTitle);
  ShowText(content, newContent);
}

void UniverseDlgCtr::StopWaiting() {
  spinnerDelay_.kill();
  SetItemVisible(spinner, false);
  SetItemVisible(closeBtn, false);
}

void UniverseDlgCtr::ShowIn(const std::string& newTitle, const std::string& subTitle,
                            const std::string& newContent, bool waiting, float) {
  Open(/*keepsLightOn=*/!waiting);  // while the dialog waits for an answer, its window is dark
  HideThings();                     // the rewards that the dialog showed before
  StopWaiting();
  SetTexts(newTitle, subTitle, newContent);
  if (!waiting) return;
  SetItemVisible(closeBtn, true);  // so that the player can close the dialog if no answer arrives
  spinnerDelay_ = after(*this, kSpinnerDelay, [this] { SetItemVisible(spinner, true); });
}

void UniverseDlgCtr::ShowRewards(std::vector<RewardItem1> rewards, const std::string& newTitle,
                                 const std::string& subTitle, bool isSequence) {
  if (!IsOpen()) {
    if (!isSequence) return;
    ShowIn(newTitle, subTitle, "", /*waiting=*/false);
  }
  title_ = newTitle;
  subTitle_ = subTitle;
  StopWaiting();
  SetTexts(newTitle, subTitle, "");
  ShowRewardRow(std::move(rewards));
}

void UniverseDlgCtr::ShowInfo(const std::string& newTitle, const std::string& subTitle,
                              const std::string& newContent) {
  if (!IsOpen()) return;
  StopWaiting();
  SetTexts(newTitle, subTitle, newContent);
  ShowButton();
}

void UniverseDlgCtr::ShowRewardsSequence(std::vector<std::vector<RewardItem1>> rewardsList,
                                         const std::string& newTitle, const std::string& subTitle) {
  std::erase_if(rewardsList, [](const auto& rewards) { return rewards.empty(); });
  if (rewardsList.empty()) return;
  nextLists_.assign(rewardsList.begin() + 1, rewardsList.end());
  ShowRewards(std::move(rewardsList.front()), newTitle, subTitle, /*isSequence=*/true);
}

void UniverseDlgCtr::ShowNext(std::vector<RewardItem1> rewards) {
  ShowRewards(std::move(rewards), title_, subTitle_, /*isSequence=*/true);
}

void UniverseDlgCtr::HideOut(float duration) {
  RewardListDlg::HideOut(nextLists_.empty() ? duration : kCloseBetweenLists);
}

void UniverseDlgCtr::HideOver() {
  spinnerDelay_.kill();
  RewardListDlg::HideOver();
}

void UniverseDlgCtr::ForceHide() {
  spinnerDelay_.kill();
  RewardListDlg::ForceHide();
}
