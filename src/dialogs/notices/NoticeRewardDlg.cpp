/*
 * Shows a notice with its gift, and lets the gift fly to the balances when the dialog closes.
 */
#include "dialogs/notices/NoticeRewardDlg.h"

#include "core/sound/SoundManager.h"

void NoticeRewardDlg::ShowIn(float, const Notice& notice) {
  Open(/*keepsLightOn=*/true);
  // An empty title or text leaves its label unchanged.
  if (!notice.title.empty()) title->setText(notice.title);
  if (!notice.text.empty()) text->setText(notice.text);
  bonus->setText(notice.bonus);
  thing->UpdateUI(notice.gift);
  RevealRewards({thing.get()});
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}

void NoticeRewardDlg::OnClose() {
  FlyToBalances({thing.get()});
  RewardStageDlg::OnClose();
}
