#include "match/hud/ForceCtr.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/SettingData.h"
#include "engine/input/Touch.h"
#include "engine/scene/Node.h"
#include "engine/tween/Tween.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/SideControl.h"
#include "ui/SpriteName.h"

namespace {
constexpr float kFullPull = 200 * 480.0f / 720;  // design units: 200 pixels of a screen with 720 lines
constexpr int kMinStrength = 50;                 // mm/s: a weaker pull counts as taken back
}  // namespace

void ForceCtr::Create() {
  cueLength = std::trunc(cue_UISprite->size.x * 0.9f);
  cueY = cue_UISprite->node().position().y;
}

void ForceCtr::Start() {
  InitPos();
  touch().onResize.connect(*this, [this] { InitPos(); });
}

int ForceCtr::PowerNum(bool isSelf) const {
  auto& data = GameData::Instance();
  const bool isOnlineOpponent = !isSelf && data.poolData.isNetVs;
  const int cue = data.poolData.GetCueId(!isOnlineOpponent);
  const auto* owned = data.assetData.Get_DDCue(cue);
  const int level = isOnlineOpponent || !owned ? 0 : owned->level;
  return int(data.poolData.GetCueStrength(cue, force, level));
}

void ForceCtr::Show(float newForce, bool isSelf) {
  force = newForce;
  power_UISlider->fillAmount = force;
  powerNum_UILabel->setText(StrUtil::GetNumWithComma(PowerNum(isSelf)));
  cue_UISprite->node().setY(cueY - force * cueLength);
  const Rect bar = power_UISlider->localRect();
  powerObj->node().setY(power_UISlider->node().position().y + bar.y + bar.h * (1 - force));
}

void ForceCtr::_Reset() {
  SetItemVisible(powerObj, false);
  smoothToTargetForce = isPulling = false;
  Show(0, true);
  InitPos();
}

void ForceCtr::ShowForTutorial() {
  SetItemVisible(node().parent(), true);
  _Reset();
  constexpr float kOutside = 80;
  const float x = node().position().x;
  node().setX(x + (x > 0 ? -kOutside : kOutside));
  tween(*this, localX(node()), x, 0.35f).ease(Ease::BackOut);
}

void ForceCtr::InitPos() {
  const bool left = GameData::Instance().settingData.IsPowerBarLeft;
  PlaceAtSide(node(), left, 23);
  // The power is shown beside the bar, toward the table.
  powerObj->node().setX(left ? 66 : -66);
  powerObj->PointLeft(left);
}

void ForceCtr::OnPress(bool down) {
  const auto scene = PlaySceneCtr::Instance();
  if (down) {
    touch().dragFromFirstPixel();
    if (!scene->PullCue(force)) return;
    isPulling = true;
    fingerWay = 0;
    Show(0, true);
    SetItemVisible(powerObj, true);
    return;
  }
  if (!isPulling) return;
  isPulling = false;
  const float shotForce = touch().isCancelled() || PowerNum(true) < kMinStrength ? 0 : force;
  if (shotForce == 0) scene->PullCue(0);  // the opponent sees that the pull is taken back
  scene->poolCtr->Listener().PullReleased();
  SetItemVisible(powerObj, false);
  if (shotForce > 0 && scene->CanResponsePlayUIEvent()) scene->Strick(shotForce);
  Show(0, true);
  if (shotForce > 0) onReleased();
}

bool ForceCtr::OnDrag(Vec2 delta) {
  if (!isPulling) OnPress(true);                // the press may have begun before the turn
  const float tolerance = touch().dragStart();  // a resting finger may move this far without a pull
  const float newWay = std::min(fingerWay - delta.y * UIRoot::unitsPerPixel(), tolerance + kFullPull);
  const float newForce = std::max(newWay - tolerance, 0.0f) / kFullPull;
  if (!isPulling || !PlaySceneCtr::Instance()->PullCue(newForce)) return true;
  fingerWay = newWay;
  Show(newForce, true);
  return true;
}

void ForceCtr::Update(float dt) {
  if (smoothToTargetForce) {
    float next = force + (target_Force - force) * std::clamp(dt * 10, 0.0f, 1.0f);
    if (std::abs(next - target_Force) < 0.002f) {
      next = target_Force;
      smoothToTargetForce = false;
    }
    Show(next, false);
  }
  if (const auto scene = PlaySceneCtr::Instance()) scene->poolCtr->OnNetResponse_PullCue(force);
}

void ForceCtr::OnNetResponse(float newForce) {
  target_Force = std::clamp(newForce, 0.0f, 1.0f);
  smoothToTargetForce = true;
  SetItemVisible(powerObj, newForce >= 0.001f);
}
void ForceCtr::AI_Pull_Start() { SetItemVisible(powerObj, true); }
void ForceCtr::AI_Pull(float newForce) { Show(newForce, false); }

void ForceCtr::UpdateUI_CueIcon(bool isSelf) {
  SpriteName::SetCueSprite(cue_UISprite, GameData::Instance().poolData.GetCueId(isSelf));
}
void ForceCtr::SetGray(bool gray) {
  cue_UISprite->setGrey(gray);
  if (tip_UISprite) tip_UISprite->setGrey(gray);
}
