#include "menu/MenuMainGroupCtr.h"

#include <algorithm>

#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/input/Touch.h"
#include "engine/ui/Panel.h"
#include "menu/MenuBar.h"
#include "menu/MenuPanelCtr.h"
#include "platform/Platform.h"

namespace {
// Names of cards in the layout menu/Home.
constexpr const char* kOtherGameCard = "3_Push";  // advert for another game; destroyed if there is none
constexpr const char* kAdCard = "3_Ads";
constexpr const char* kMoreGamesCard = "MoreGames";
}  // namespace

// ---- the strip

void MainGroupDragCtr::UpdateCards() {
  if (!Platform::IsNeedPushGame(Platform::PUSHGAME_PACKAGE_NAMES_PLUS) && RemoveItem(kOtherGameCard))
    Loc(0, /*isAnimation=*/false);
  const ScrollItem* selected = GetScrollItem(M_CurSelectedId());
  SetItemActive(kAdCard, Platform::HasAd("menu_card"));
  SetItemActive(kMoreGamesCard, Platform::HasPage(Platform::Page::MoreGames));
  // A new card before the selected card must not take its place: the player may be about to tap there.
  const int position = selected ? PositionOf(selected->id) : -1;
  if (position >= 0 && position != M_CurSelectedId()) Loc(position, /*isAnimation=*/false);
}

void MainGroupDragCtr::Show(int position) {
  Init();
  UpdateCards();
  CardStrip::Show(GoodId(position), kSpringStrength);
}
void MainGroupDragCtr::ShowSelected() {
  Init();
  UpdateCards();  // may change the card's position
  Show(M_CurSelectedId());
}
void MainGroupDragCtr::ShowCard(int cardId) {
  Init();
  UpdateCards();  // may change the card's position
  Show(PositionOf(cardId));
}
void MainGroupDragCtr::_Reset() {
  UpdateCards();
  ResetItems();
}

// ---- a card

void MainGroupBtn::Create() { SetItemVisible(light_UISprite, false); }

void MainGroupBtn::Update(float) {
  const float distance =
      std::min(mainGroupDragCtr->DistanceOf(*this) / float(mainGroupDragCtr->itemSize), 1.0f);
  // The card in the middle is larger and brighter.
  node().setScale(1.04f - 0.24f * distance);
  const float brightness = 1 - 0.1f * distance;
  bg_UISprite->color = Color{brightness, brightness, brightness, mainGroupDragCtr->AlphaOf(*this)};
}

void MainGroupBtn::OnPress(bool down) {
  SetItemVisible(light_UISprite, down && isEnable);
  mainGroupDragCtr->OnPress(down);
}

bool MainGroupBtn::OnDrag(Vec2 delta) {
  const bool moves = mainGroupDragCtr->OnDrag(delta);
  SetItemVisible(light_UISprite, !moves && touch().isClickSoFar() && isEnable);
  return moves;
}

void MainGroupBtn::OnClick() {
  // On a wide screen, the player can also touch invisible cards.
  if (mainGroupDragCtr->AlphaOf(*this) <= 0) return;
  if (!isEnable) return MenuBar::ShowConnectHint();
  // The card must be in the middle when the player returns.
  mainGroupDragCtr->Loc(mainGroupDragCtr->PositionOf(id), /*isAnimation=*/true,
                        MainGroupDragCtr::kSpringStrength);
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  switch (id) {
    case EightBall1V1:
      menu.On8Ball_1v1Mode();
      break;
    case EIGHTBALL_TOUR:
      menu.On8Ball_TourMode();
      break;
    case NINEBALL1V1:
      menu.On9Ball_1v1Mode();
      break;
    // `ADVERT` has no case: the ad on that card handles its clicks.
    case MOREGAME:
      menu.OnMoreGame();
      break;
    case VSOFFLINE_8BALL:
      menu.OnPlayeMode_Offline_8Ball();
      break;
    case VSOFFLINE_9BALL:
      menu.OnPlayMode_Offline_9Ball();
      break;
  }
  Button::PlayClick();
}

void MainGroupBtn::_Reset() {
  SetItemVisible(light_UISprite, false);
  isEnable = id == ADVERT || IsOffline() || MenuBar::IsEnable();
  for (Widget* widget : node().allBelow<Widget>()) widget->setGrey(!isEnable);
  Update(0);  // sets the size and brightness before the first frame
}

// ---- the screen

void MenuMainGroupCtr::Fill() {
  constexpr int kFirstPosition = 0;
  isFirstShow_ ? mainGroupDragCtr->Show(kFirstPosition) : mainGroupDragCtr->ShowSelected();
  UpdateMoreGameTip();
  if (!isFirstShow_) MenuPanelCtr::Instance().CheckPush();
}

void MenuMainGroupCtr::UpdateMoreGameTip() {
  SetItemVisible(moreGameTip_UISprite,
                 !GameData::Instance().settingData.isShowedMoreGame && MenuBar::IsEnable());
}

void MenuMainGroupCtr::FirstShowIn(float duration) {
  isFirstShow_ = true;
  ShowIn(duration);
  isFirstShow_ = false;
}

void MenuMainGroupCtr::ShowAt(int cardId) {
  StopShow();
  Appear();
  if (auto* panel = node().get<Panel>()) panel->alpha = 1;
  mainGroupDragCtr->ShowCard(cardId);
  UpdateMoreGameTip();
}

void MenuMainGroupCtr::UpdateUI_Out() {
  if (!m_IsVisible) return;
  mainGroupDragCtr->_Reset();
  UpdateMoreGameTip();
}
