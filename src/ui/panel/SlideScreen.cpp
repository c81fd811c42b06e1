/*
 * Slides a screen down from above and back up, and reports to `UIMgr2D` when it covers the menu.
 * It counts as covering from the end of the slide in until the start of the slide out.
 */
#include "ui/panel/SlideScreen.h"

#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/host/UIMgr2D.h"

void SlideScreen::ShowIn(float duration) {
  startPot = {0, 0, 0};  // when shown
  endPot = {0, 500, 0};  // when hidden: above the screen
  PlayShow([&] { return sequence(*this).append(MoveIn(duration)).then([this] { ShowOver(); }); });
  // `MoveIn` sets this position only when the first show builds the animation; later shows need
  // this line.
  node().setPosition(endPot);  // already in the first frame
  PushToStack();
  Appear();
  showInIng = true;
  Init();
}

void SlideScreen::ShowOver() {
  DlgPanel::ShowOver();
  showInIng = false;
  SetCoversMenu(true);
}

bool SlideScreen::IOnBackHide() {
  if (showInIng) return false;
  HideOut(0.5f);
  return true;
}

void SlideScreen::HideOut(float duration) {
  SetCoversMenu(false);
  PlayHide([&] { return sequence(*this).append(MoveOut(duration)).then([this] { HideOver(); }); });
}

void SlideScreen::HideOver() {
  SetCoversMenu(false);
  DlgPanel::HideOver();
}

void SlideScreen::ForceHide() {
  showInIng = false;
  SetCoversMenu(false);
  DlgPanel::ForceHide();
}

void SlideScreen::SetCoversMenu(bool coversMenu) {
  // `HideOut` and `HideOver` both report the same close, but only a change is passed on.
  if (coversMenu == coversMenu_) return;
  coversMenu_ = coversMenu;
  if (UIMgr2D::Exists()) UIMgr2D::Instance().SetCovered(coversMenu);
}
