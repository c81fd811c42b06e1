#pragma once
#include "engine/ui/Controls.h"
#include "match/MatchHud.h"

/// 9-ball: offers the push-out and handing back a pushed-out shot, or says that a push-out runs.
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
