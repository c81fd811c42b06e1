#include "dialogs/rewards/RewardDlgCtr.h"

#include "core/sound/SoundManager.h"
#include "dialogs/DlgQueue.h"
#include "engine/ui/Controls.h"
#include "ui/host/DlgPanelCtr.h"

void RewardDlgCtr::Follow(const Alive& owner, std::vector<RewardItem1> rewards) {
  DlgQueue::Follow(owner, [rewards = std::move(rewards)] {
    auto* dialog = DlgPanelCtr::Instance()->get<RewardDlgCtr>();
    if (dialog) dialog->StartShowRewardData(rewards);
    return dialog;
  });
}

void RewardDlgCtr::StartShowRewardData(const std::vector<RewardItem1>& rewards, const std::string& dsp,
                                       bool playSound) {
  for (const RewardItem1& reward : rewards) waiting_.push_back({reward, dsp, playSound});
  if (waiting_.empty() || IsOpen()) return;
  Open(true);
  callBack_HideOver = nullptr;
  ShowNext();
}

void RewardDlgCtr::ShowNext() {
  changing_ = false;
  const Entry entry = std::move(waiting_.front());
  waiting_.pop_front();
  text->setText(entry.text);
  thing->UpdateUI(entry.reward);
  Give({thing.get()});
  if (entry.sound) SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}

/// While more rewards wait, the dialog stays open and only the reward in it changes.
void RewardDlgCtr::OnClose() {
  if (changing_) return;
  FlyToCounters({thing.get()});
  if (waiting_.empty()) return RewardStageDlg::OnClose();
  changing_ = true;
  SetItemVisible(&ok->node(), false);
  tween(*this, uniformScale(thing->node()), 0.0f, 0.15f).then([this] {
    if (changing_ && M_IsVisible()) ShowNext();
  });
}

void RewardDlgCtr::ForceHide() {
  waiting_.clear();
  changing_ = false;
  RewardStageDlg::ForceHide();
}
