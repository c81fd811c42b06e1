#include "menu/BarsPanel.h"

#include "menu/BottomGroupCtr.h"
#include "menu/MenuPanelCtr.h"
#include "menu/TopGroupCtr.h"
#include "ui/GameMgr.h"

void BarsPanel::ShowIn(float duration) {
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  PlayShow([&] {
    Sequence show = sequence(*this);
    if (Tween fade = FadeIn(duration)) show.append(fade);
    show.join(menu.topGroupCtr->SlideIn(duration)).join(menu.bottomGroupCtr->SlideIn(duration));
    return show.then([this] { ShowOver(); });
  });
  Appear();
  menu.topGroupCtr->Show();
  menu.bottomGroupCtr->Show(HasBackButton());
  Fill();
}

void BarsPanel::HideOut(float duration) {
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  PlayHide([&] {
    Sequence hide = sequence(*this);
    if (Tween fade = FadeOut(duration)) hide.append(fade);
    hide.join(menu.topGroupCtr->SlideOut(duration)).join(menu.bottomGroupCtr->SlideOut(duration));
    return hide.then([this] { HideOver(); });
  });
}

bool BarsPanel::IOnBackHide() {
  HideOut(/*duration=*/1);
  return true;
}
void BarsPanel::IOnBackShow() {
  // If only a dialog has covered this screen, it is still visible.
  if (!M_IsVisible() && !GameMgr::Instance().IsInPlay()) ShowIn(/*duration=*/1);
}

void BarsPanel::ShowOver() {
  DoTweenAnimationPanel::ShowOver();
  // A match may have begun during the animation.
  if (GameMgr::Instance().IsInPlay()) MenuPanelCtr::Instance().HideBars();
}
void BarsPanel::HideOver() {
  MenuPanelCtr::Instance().HideBars();
  DoTweenAnimationPanel::HideOver();
}
