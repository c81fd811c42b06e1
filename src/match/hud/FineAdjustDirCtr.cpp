#include "match/hud/FineAdjustDirCtr.h"

#include <cmath>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/input/Touch.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "match/hud/SideControl.h"

void FineAdjustDirCtr::Start() {
  InitPos();
  touch().onResize.connect(*this, [this] { InitPos(); });
}

void FineAdjustDirCtr::InitPos() {
  const bool left = !GameData::Instance().settingData.IsPowerBarLeft;
  PlaceAtSide(node(), left, 22);
  arrow_UISprite->node().setX(left ? 25 : -25);
  arrow_UISprite->flipX = !left;
}

void FineAdjustDirCtr::OnPress(bool down) {
  if (!down) return PlaySceneCtr::Instance()->poolCtr->Listener().WheelReleased();
  // A thumb that has lain here since before the turn shall accept no ball in hand
  const PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  if (match.aim.shown && match.CanResponsePlayUIEvent()) touch().dragFromFirstPixel();
  PlayPanelCtr::Instance()->helpInfoGroupCtr->HandleCurTip(Var::HELP_FINEADJUST);
}

bool FineAdjustDirCtr::OnDrag(Vec2 delta) {
  if (PlaySceneCtr::Instance()->FineAdjustCue(delta)) UpdateChildrenPot(delta.y * UIRoot::unitsPerPixel());
  return true;
}

void FineAdjustDirCtr::UpdateChildrenPot(float dy) {
  // All ribs look alike: after each pitch they may start again.
  ribs->setY(std::fmod(ribs->position().y + dy, itemSize));
}
