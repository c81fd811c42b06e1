#include "match/hud/PushOutCtr.h"

#include "match/PlaySceneCtr.h"

void PushOutCtr::UpdateUI(MatchHud::PushOut state, bool enabled) {
  using enum MatchHud::PushOut;
  SetItemVisible(pushouting_UILabel, state == Running);
  SetItemVisible(pushoutBtn, state == Offered);
  SetItemVisible(giveupBtn, state == MayGiveUp);
  pushoutBtn->setEnabledLook(enabled);
  giveupBtn->setEnabledLook(enabled);
}
void PushOutCtr::OnPushOut() { PlaySceneCtr::Instance()->poolCtr->OnPushOut(); }
void PushOutCtr::OnGiveUp() { PlaySceneCtr::Instance()->poolCtr->OnGiveUp(); }
