#include "dialogs/rewards/AnswerDlg.h"

#include "net/NetMgr.h"

bool AnswerDlg::IOnBackHide() {
  PackRewardItem* const things[] = {thing.get()};
  if (given_ && !Hiding()) TakeHome(things);
  HideOut(0.5f);
  return true;
}

void AnswerDlg::Await(float seconds) {
  patience_.Stop();
  patience_ = Timer::Start(*this, seconds, [this] {
    OnNoAnswer();
    NetMgr::Instance().LookAgain();
  });
}
