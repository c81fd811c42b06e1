#pragma once
#include <string_view>

#include "ui/host/RootView.h"
#include "ui/inf/TipWidgetManager.h"

/// The overlay above menu and match. General tips show here, and a feature may put what has to stand over
/// both below it: the tutorial does. Profile, ranking and awards are SlideScreens of the dialog host.
class InfPanelCtr : public Component, public RootView {
 public:
  FIELDS(Component, gameTip)
  Ref<DynamicTipWidget> gameTip;

  static InfPanelCtr* Instance();
  int InitOrder() const override { return 1; }
  /// Large and short, in the middle of whatever shows: "The game is over!"
  void ShowGameTip(std::string_view tip);
};
