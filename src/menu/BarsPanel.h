#pragma once
#include "ui/panel/DoTweenAnimationPanel.h"

/// A screen of the menu: it fades while the top and the bottom bar slide in or out beside it.
class BarsPanel : public DoTweenAnimationPanel {
 public:
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  bool IOnBackHide() override;
  void IOnBackShow() override;
  void ShowOver() override;
  void HideOver() override;

 protected:
  /// The bottom bar carries the back button on every screen but the home screen.
  virtual bool HasBackButton() const { return true; }
  /// Fills the screen, at the end of every show.
  virtual void Fill() {}
};
