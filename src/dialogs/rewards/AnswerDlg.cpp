#include "dialogs/rewards/AnswerDlg.h"

void AnswerDlg::OnClose() {
  if (Closing()) return;
  PackRewardItem* const things[] = {thing.get()};
  if (given_) TakeHome(things);
  LampDlg::OnClose();
}

bool AnswerDlg::IOnBackHide() {
  HideOut(0.5f);
  return true;
}

void AnswerDlg::Await(float seconds) {
  patience_.Stop();
  patience_ = Timer::Start(*this, seconds, [this] { OnNoAnswer(); });
}
