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
  PlaceAtSide(node(), left, /*inset=*/22);
  constexpr float kArrowX = 25;  // beside the wheel, toward the table
  arrow_UISprite->node().setX(left ? kArrowX : -kArrowX);
  arrow_UISprite->flipX = !left;
}

void FineAdjustDirCtr::OnPress(bool down) {
  if (!down) return PlaySceneCtr::Instance()->poolCtr->Listener().WheelReleased();
  const PoolCtr& match = *PlaySceneCtr::Instance()->poolCtr;
  // While the ball in hand has to be placed, the cue is hidden. The wheel would then fix the ball where it
  // is, and a slight movement of a resting finger must not do that.
  const bool isBallPlaced = match.CueVisible();
  if (isBallPlaced && match.CanResponsePlayUIEvent()) touch().dragFromFirstPixel();
  PlayPanelCtr::Instance()->helpInfoGroupCtr->HandleCurTip(Var::HELP_FINEADJUST);
}

bool FineAdjustDirCtr::OnDrag(Vec2 delta) {
  if (PlaySceneCtr::Instance()->FineAdjustCue(delta)) UpdateChildrenPot(delta.y * UIRoot::unitsPerPixel());
  return true;
}

void FineAdjustDirCtr::UpdateChildrenPot(float dy) {
  // All ribs look the same, so the position can wrap after each rib.
  ribs->setY(std::fmod(ribs->position().y + dy, itemSize));
}
