/*
 * Shows at most one of a label and two buttons, depending on the push-out state, and passes
 * presses on to the scene's `poolCtr`.
 */
#include "match/hud/PushOutCtr.h"

#include "match/PlaySceneCtr.h"

void PushOutCtr::UpdateUI(MatchHud::PushOut state, bool enabled) {
  using enum MatchHud::PushOut;
  SetItemVisible(pushouting_UILabel, state == Running);
  SetItemVisible(pushoutBtn, state == Offered);
  SetItemVisible(giveupBtn, state == MayGiveUp);
  // Both are updated, although at most one is visible.
  for (Button* button : {pushoutBtn.get(), giveupBtn.get()}) {
    button->setClickable(enabled);
    button->node().get<Widget>()->setAlpha(enabled ? 1 : 0.45f);
  }
}
void PushOutCtr::OnPushOut() { PlaySceneCtr::Instance()->poolCtr->OnPushOut(); }
void PushOutCtr::OnGiveUp() { PlaySceneCtr::Instance()->poolCtr->OnGiveUp(); }
