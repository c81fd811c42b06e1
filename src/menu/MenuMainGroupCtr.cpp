#include "menu/MenuMainGroupCtr.h"

#include "core/sound/AudioManager.h"
#include "engine/ui/Panel.h"
#include "menu/CardLook.h"
#include "menu/MenuBar.h"
#include "menu/MenuPanelCtr.h"
#include "platform/Platform.h"

namespace {
constexpr const char* kPushItem = "3_Push";  // another game of the house; nothing asks for it here
constexpr const char* kAdsItem = "3_Ads";
}  // namespace

// ---- the strip

void MainGroupDragCtr::CheckPushBtn() {
  if (Platform::IsNeedPushGame(Platform::PUSHGAME_PACKAGE_NAMES_PLUS)) return;
  if (RemoveItem(kPushItem)) Loc(0, false, 0);
}

void MainGroupDragCtr::Show(int position) {
  Init();
  CheckPushBtn();
  SetItemActive(kAdsItem, false);
  Set2LocNear(position, 1);
  Loc(position, true, 12);
  ResetItems();
}

void MainGroupDragCtr::_Reset() {
  CheckPushBtn();
  ResetItems();
}

// ---- a card

void MainGroupBtn::Create() { SetItemVisible(light_UISprite, false); }

void MainGroupBtn::Update(float) {
  const float distance =
      DistanceFromMiddle(node(), *mainGroupDragCtr->containerTf, float(mainGroupDragCtr->itemSize));
  ShowByDistance(node(), distance, 1, 0.86f);
  if (!isEnable) return;
  const float bright = 1 - 0.1f * distance;
  bg_UISprite->color = {bright, bright, bright, 1};
}

void MainGroupBtn::OnPress(bool down) {
  SetItemVisible(light_UISprite, down && isEnable);
  mainGroupDragCtr->OnPress(down);
}

void MainGroupBtn::OnDrag(Vec2 delta) {
  SetItemVisible(light_UISprite, false);  // it moves now: it is not pressed
  mainGroupDragCtr->OnDrag(delta);
}

void MainGroupBtn::OnClick() {
  const int place = mainGroupDragCtr->PositionOf(id);
  if (place >= 0 && place != mainGroupDragCtr->M_CurSelectedId())
    return mainGroupDragCtr->Loc(place, true, 12);
  if (!isEnable) return;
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
  AudioManager::PlaySound_Btn();
}

void MainGroupBtn::_Reset() {
  SetItemVisible(light_UISprite, false);
  isEnable = IsOffline() || MenuBar::IsEnable();
  // Greys for the card and all on it.
  for (Sprite* sprite : node().allBelow<Sprite>()) sprite->setGrey(!isEnable);
}

// ---- the screen

void MenuMainGroupCtr::Fill() {
  mainGroupDragCtr->Show(first_ ? 0 : mainGroupDragCtr->M_CurSelectedId());
  if (!first_) MenuPanelCtr::Instance().CheckPush();
}

void MenuMainGroupCtr::FirstShowIn(float duration) {
  first_ = true;
  ShowIn(duration);
  first_ = false;
}

void MenuMainGroupCtr::ShowAt(int cardId) {
  StopShow();
  SetItemVisible(&node(), true);
  if (auto* panel = node().get<Panel>()) panel->alpha = 1;
  m_IsVisible = true;
  mainGroupDragCtr->Show(0);
  mainGroupDragCtr->Loc(mainGroupDragCtr->GoodId(mainGroupDragCtr->PositionOf(cardId)), false);
}

void MenuMainGroupCtr::UpdateUI_Out() {
  if (m_IsVisible) mainGroupDragCtr->_Reset();
}
