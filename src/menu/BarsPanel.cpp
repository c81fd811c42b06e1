#include "menu/BarsPanel.h"

#include <algorithm>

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
  // If a dialog has closed while this screen faded out, the next screen may be open already. Then the bars
  // belong to that screen.
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  const auto isNextScreen = [this](const BarsPanel* screen) { return screen != this && screen->IsOpen(); };
  if (std::ranges::none_of(menu.node().allBelow<BarsPanel>(), isNextScreen)) menu.HideBars();
  DoTweenAnimationPanel::HideOver();
}
