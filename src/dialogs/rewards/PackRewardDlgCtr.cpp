#include "dialogs/rewards/PackRewardDlgCtr.h"

#include "core/sound/SoundManager.h"
#include "dialogs/DlgQueue.h"
#include "ui/host/DlgPanelCtr.h"

std::vector<PackRewardItem*> RewardListDlg::Laid() const {
  std::vector<PackRewardItem*> laid;
  for (size_t i = 0; i < laid_; ++i) laid.push_back(things[i].get());
  return laid;
}

void RewardListDlg::HideThings() {
  laid_ = 0;
  for (auto& thing : things) SetItemVisible(&thing->node(), false);
}

void RewardListDlg::Lay(std::vector<RewardItem1> rewards) {
  HideThings();
  SetItemVisible(closeBtn, false);
  laid_ = std::min(rewards.size(), things.size());
  for (size_t i = 0; i < laid_; ++i) {
    Node& thing = things[i]->node();
    SetItemVisible(&thing, true);
    thing.setX(kPitch * (float(i) - float(laid_ - 1) / 2));
    things[i]->UpdateUI(rewards[i]);
  }
  if (rewards.size() > laid_) next_.emplace_front(rewards.begin() + ptrdiff_t(laid_), rewards.end());
  Give(Laid());
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}

void RewardListDlg::OnClose() {
  FlyToCounters(Laid());
  RewardStageDlg::OnClose();
}

void RewardListDlg::HideOver() {
  if (next_.empty()) return RewardStageDlg::HideOver();
  auto rewards = std::move(next_.front());
  next_.pop_front();
  const Callback later = std::exchange(callBack_HideOver, nullptr);  // runs after the last list
  RewardStageDlg::HideOver();
  ShowNext(std::move(rewards));
  callBack_HideOver = later;
}

void RewardListDlg::ForceHide() {
  next_.clear();
  RewardStageDlg::ForceHide();
}

static auto Showing(std::vector<RewardItem1> rewards) {
  return [rewards = std::move(rewards)]() -> BasePanel* {
    auto* dialog = rewards.empty() ? nullptr : DlgPanelCtr::Instance()->get<PackRewardDlgCtr>();
    if (!dialog) return nullptr;
    dialog->SetDatas(rewards);
    dialog->ShowIn(0.5f);
    return dialog;
  };
}

void PackRewardDlgCtr::Follow(const Alive& owner, std::vector<RewardItem1> rewards) {
  DlgQueue::Follow(owner, Showing(std::move(rewards)));
}

void PackRewardDlgCtr::Tell(const Alive& owner, std::vector<RewardItem1> rewards) {
  DlgQueue::Add(owner, Showing(std::move(rewards)));
}

void PackRewardDlgCtr::ShowIn(float) {
  if (rewards_.empty()) return;
  Open(true);
  Lay(std::exchange(rewards_, {}));
}

void PackRewardDlgCtr::ShowNext(std::vector<RewardItem1> rewards) {
  SetDatas(std::move(rewards));
  ShowIn(0.5f);
}
