#pragma once
#include "engine/ui/Controls.h"
#include "match/MatchHud.h"

/// The push-out in 9-ball. Has a button to announce a push-out, and a button to let the opponent shoot again
/// after the opponent's push-out. Also shows a text when the shot is a push-out.
class PushOutCtr : public Component {
 public:
  FIELDS(Component, pushouting_UILabel, pushoutBtn, giveupBtn)
  ACTIONS(Component, OnPushOut, OnGiveUp)
  Ref<Node> pushouting_UILabel;
  Ref<Button> pushoutBtn, giveupBtn;

  void UpdateUI(MatchHud::PushOut state, bool enabled);
  void OnPushOut();
  void OnGiveUp();
};
