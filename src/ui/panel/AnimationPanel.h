#pragma once
#include "engine/ui/UiTweens.h"
#include "ui/panel/BasePanel.h"

/// Shows and hides with the tweens placed in its layout: group 0 shows, group 1 hides.
class AnimationPanel : public BasePanel {
 public:
  bool IShow(bool animation) override;
  bool IHide(bool animation) override;
  void ShowOver() override { ClearAndCall(Delegate_OnShowOver); }
  void HideOver() override;
};
