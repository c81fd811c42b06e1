#include "ui/panel/SlideScreen.h"

#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/host/UIMgr2D.h"

void SlideScreen::ShowIn(float duration) {
  startPot = {0, 0, 0};
  endPot = {0, 500, 0};
  PlayShow([&] { return sequence(*this).append(MoveIn(duration)).then([this] { ShowOver(); }); });
  node().setPosition(endPot);
  ToStack();
  Appear();
  showInIng = true;
  Init();
}

void SlideScreen::ShowOver() {
  DlgPanel::ShowOver();
  showInIng = false;
  Cover(true);
}

bool SlideScreen::IOnBackHide() {
  if (showInIng) return false;
  HideOut(0.5f);
  return true;
}

void SlideScreen::HideOut(float duration) {
  Cover(false);
  PlayHide([&] { return sequence(*this).append(MoveOut(duration)).then([this] { HideOver(); }); });
}

void SlideScreen::HideOver() {
  Cover(false);
  DlgPanel::HideOver();
}

void SlideScreen::ForceHide() {
  showInIng = false;
  Cover(false);
  DlgPanel::ForceHide();
}

void SlideScreen::Cover(bool covers) {
  if (covers == covers_) return;
  covers_ = covers;
  if (UIMgr2D::Exists()) UIMgr2D::Instance().Cover(covers);
}
