#pragma once
#include "engine/ui/Label.h"
#include "shop/cues/CueGroupCtr.h"
#include "ui/panel/SlideScreen.h"

/// The shop, over the menu or over a match.
class ShopPanelCtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, coins, gems, pieces, cues)
  Ref<Label> coins, gems, pieces;
  Ref<CueGroupCtr> cues;

  /// Not while another screen still slides in.
  static void Open();

  void Refresh() override;

 protected:
  void Init() override;

 private:
  void UpdateUI_Label();
};
