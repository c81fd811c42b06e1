#pragma once
#include "ui/panel/DoTweenAnimationPanel.h"

/// A screen of the menu. While it fades in or out, the top and bottom bars slide in or out.
class BarsPanel : public DoTweenAnimationPanel {
 public:
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  bool IOnBackHide() override;
  void IOnBackShow() override;
  void ShowOver() override;
  void HideOver() override;

 protected:
  /// Returns whether the bottom bar shows the back button. Only the home screen has none.
  virtual bool HasBackButton() const { return true; }
  /// Updates the screen's content. Called by each `ShowIn`.
  virtual void Fill() {}
};
