#pragma once
#include "ui/panel/DlgPanel.h"

/// A full screen that slides down over the menu or a match, such as the profile or the shop. While it slides
/// in, the back key and other screens are blocked. The menu is hidden while a SlideScreen covers it. Register
/// it like a dialog, by `DlgPanelCtr::Add<T>("/menu/Ranking")`, and fill it in `Init`.
class SlideScreen : public DlgPanel {
 public:
  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  bool IOnBackHide() override;
  bool CanNextPanelShow() override { return !showInIng; }
  void ShowOver() override;
  void HideOver() override;
  void ForceHide() override;

 protected:
  void SetCoversMenu(bool coversMenu);  ///< true: hides the menu behind this screen

 private:
  bool showInIng = false, coversMenu_ = false;
};
