#include "match/hud/PushOutCtr.h"

#include "core/sound/AudioManager.h"
#include "match/PlaySceneCtr.h"

void PushOutCtr::UpdateUI(MatchHud::PushOut state, bool enabled) {
  using enum MatchHud::PushOut;
  SetItemVisible(pushouting_UILabel, state == Running);
  SetItemVisible(pushoutBtn, state == Offered);
  SetItemVisible(giveupBtn, state == MayGiveUp);
  pushoutBtn->setEnabledLook(enabled);
  giveupBtn->setEnabledLook(enabled);
}
void PushOutCtr::OnPushOut() {
  AudioManager::PlaySound_Btn();
  PlaySceneCtr::Instance()->poolCtr->OnPushOut();
}
void PushOutCtr::OnGiveUp() {
  AudioManager::PlaySound_Btn();
  PlaySceneCtr::Instance()->poolCtr->OnGiveUp();
}
