/*
 * Shows queued rewards one at a time in a dialog that stays open between them.
 * `StartShowRewardData` fills `entries_` and opens the dialog if needed, `ShowNext` takes the
 * front entry, and `OnClose` either shrinks the reward and moves on or closes the dialog.
 */
#include "dialogs/rewards/RewardDlgCtr.h"

#include "core/sound/SoundManager.h"
#include "dialogs/DlgQueue.h"
#include "engine/ui/Controls.h"
#include "ui/host/DlgPanelCtr.h"

void RewardDlgCtr::ShowAsFollowUp(const Alive& owner, std::vector<RewardItem1> rewards) {
  DlgQueue::AddFollowUpDialog(owner, [rewards = std::move(rewards)] {
    auto* dialog = DlgPanelCtr::Instance()->get<RewardDlgCtr>();
    if (dialog) dialog->StartShowRewardData(rewards);
    return dialog;
  });
}

void RewardDlgCtr::StartShowRewardData(const std::vector<RewardItem1>& rewards, const std::string& dsp,
                                       bool playSound) {
  for (const RewardItem1& reward : rewards) entries_.push_back({reward, dsp, playSound});
  if (entries_.empty() || IsOpen()) return;
  Open(/*keepsLightOn=*/true);
  // Cleared after `Open`, because `Open` may first finish an earlier closing, and `HideOver` then
  // still has to call the old callback.
  callBack_HideOver = nullptr;
  ShowNext();
}

void RewardDlgCtr::ShowNext() {
  isChangingReward_ = false;
  const Entry entry = std::move(entries_.front());
  entries_.pop_front();
  text->setText(entry.text);
  thing->UpdateUI(entry.reward);
  RevealRewards({thing.get()});
  if (entry.hasSound) SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}

/// If there are more rewards, the dialog stays open and shows the next.
void RewardDlgCtr::OnClose() {
  // A second press while the reward shrinks must not let it fly twice.
  if (isChangingReward_) return;
  FlyToBalances({thing.get()});
  if (entries_.empty()) return RewardStageDlg::OnClose();
  isChangingReward_ = true;
  SetItemVisible(&ok->node(), false);
  tween(*this, uniformScale(thing->node()), 0.0f, 0.15f).then([this] {
    // `ForceHide` may have emptied `entries_` during the tween, and `ShowNext` needs an entry.
    if (isChangingReward_ && M_IsVisible()) ShowNext();
  });
}

void RewardDlgCtr::ForceHide() {
  entries_.clear();
  isChangingReward_ = false;
  RewardStageDlg::ForceHide();
}
