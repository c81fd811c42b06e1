#pragma once
#include "engine/scene/Component.h"
#include "match/MatchHud.h"
#include "ui/host/RootView.h"

/// The controls around the table. The match calls it as a MatchHud; its own controls call PlaySceneCtr with
/// what the player does, and ask PoolCtr.
class PlayPanelCtr : public Component, public RootView, public MatchHud {
 public:
  int InitOrder() const override { return 4; }
};
