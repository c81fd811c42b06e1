#pragma once
#include <string_view>

#include "ui/host/RootView.h"
#include "ui/inf/TipWidgetManager.h"

/// The overlay above the menu and the match. It shows general tips. A feature can add nodes that must be
/// above both, as the tutorial does.
class InfPanelCtr : public Component, public RootView {
 public:
  FIELDS(Component, gameTip)
  Ref<DynamicTipWidget> gameTip;

  static InfPanelCtr* Instance();
  int InitOrder() const override { return 1; }
  /// Shows a large, short text in the middle of the screen: "You can watch a video after the game."
  void ShowGameTip(std::string_view tip);
};
