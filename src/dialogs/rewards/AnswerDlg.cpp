#include "dialogs/rewards/AnswerDlg.h"

#include "net/NetMgr.h"

bool AnswerDlg::IOnBackHide() {
  if (given_) TakeHome({thing.get()});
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
