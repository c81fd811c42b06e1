/*
 * Shows a list of rewards in rows of up to five and reopens the dialog for what is left. `ShowIn`
 * opens the stage and gives the list to `ShowRewardRow`, which puts the rest into `nextLists_`.
 * When the dialog has closed, `HideOver` takes the next list from there and goes through
 * `ShowNext` to `ShowIn` again. The static methods wrap the same path in a step for the
 * `DlgQueue`.
 */
#include "dialogs/rewards/PackRewardDlgCtr.h"

#include "core/sound/SoundManager.h"
#include "dialogs/DlgQueue.h"
#include "ui/host/DlgPanelCtr.h"

std::vector<PackRewardItem*> RewardListDlg::ShownThings() const {
  std::vector<PackRewardItem*> shown;
  for (size_t i = 0; i < shownCount_; ++i) shown.push_back(things[i].get());
  return shown;
}

void RewardListDlg::HideThings() {
  shownCount_ = 0;
  for (auto& thing : things) SetItemVisible(&thing->node(), false);
}

void RewardListDlg::ShowRewardRow(std::vector<RewardItem1> rewards) {
  HideThings();
  SetItemVisible(closeBtn, false);
  shownCount_ = std::min(rewards.size(), things.size());
  for (size_t i = 0; i < shownCount_; ++i) {
    Node& thing = things[i]->node();
    SetItemVisible(&thing, true);
    const float middle = float(shownCount_ - 1) / 2;  // index of the middle of the row
    // Centres the row: three rewards get x = -114, 0 and 114, two get -57 and 57.
    thing.setX(kPitch * (float(i) - middle));
    things[i]->UpdateUI(rewards[i]);
  }
  // The rest goes to the front, before lists that already wait. So 12 rewards appear as 5, 5 and
  // 2.
  if (rewards.size() > shownCount_)
    nextLists_.emplace_front(rewards.begin() + ptrdiff_t(shownCount_), rewards.end());
  RevealRewards(ShownThings());
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}

void RewardListDlg::OnClose() {
  FlyToBalances(ShownThings());
  RewardStageDlg::OnClose();
}

void RewardListDlg::HideOver() {
  if (nextLists_.empty()) return RewardStageDlg::HideOver();
  auto rewards = std::move(nextLists_.front());
  nextLists_.pop_front();
  const Callback onLastHidden = std::exchange(callBack_HideOver, nullptr);  // runs after the last list
  RewardStageDlg::HideOver();
  // The base `HideOver` has just made this dialog `lastClosed_`, so `Open` takes over its light
  // and the background stays dark.
  ShowNext(std::move(rewards));
  callBack_HideOver = onLastHidden;
}

void RewardListDlg::ForceHide() {
  // Lists left here would appear the next time the dialog closes.
  nextLists_.clear();
  RewardStageDlg::ForceHide();
}

/// Returns a step for the `DlgQueue` that opens the dialog with these rewards.
static auto DialogStep(std::vector<RewardItem1> rewards) {
  return [rewards = std::move(rewards)]() -> BasePanel* {
    auto* dialog = rewards.empty() ? nullptr : DlgPanelCtr::Instance()->get<PackRewardDlgCtr>();
    if (!dialog) return nullptr;
    dialog->SetDatas(rewards);
    dialog->ShowIn(0.5f);
    return dialog;
  };
}

void PackRewardDlgCtr::ShowAsFollowUp(const Alive& owner, std::vector<RewardItem1> rewards) {
  DlgQueue::AddFollowUpDialog(owner, DialogStep(std::move(rewards)));
}

void PackRewardDlgCtr::ShowInMenu(const Alive& owner, std::vector<RewardItem1> rewards) {
  DlgQueue::Add(owner, DialogStep(std::move(rewards)));
}

void PackRewardDlgCtr::ShowIn(float) {
  if (rewards_.empty()) return;
  // Must come before `ShowRewardRow`, because its light fade would otherwise replace the one from
  // `RevealRewards`.
  Open(/*keepsLightOn=*/true);
  ShowRewardRow(std::exchange(rewards_, {}));
}

void PackRewardDlgCtr::ShowNext(std::vector<RewardItem1> rewards) {
  SetDatas(std::move(rewards));
  ShowIn(0.5f);
}
