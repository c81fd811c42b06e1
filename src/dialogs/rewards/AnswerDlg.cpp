/*
 * Sends a shown reward to its balance on closing, and answers a timeout with `OnNoAnswer` and a
 * refresh of player data.
 */
#include "dialogs/rewards/AnswerDlg.h"

#include "net/NetMgr.h"

bool AnswerDlg::IOnBackHide() {
  if (isRewardShown_) FlyToBalances({thing.get()});
  HideOut(0.5f);
  return true;
}

void AnswerDlg::StartTimeout(float seconds) {
  timeout_.Stop();
  timeout_ = Timer::Start(*this, seconds, [this] {
    OnNoAnswer();
    NetMgr::Instance().RefreshPlayerData();  // the server may have handled the request
  });
}
