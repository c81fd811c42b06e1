#include "match/hud/ForceCtr.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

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
// How far the finger pulls for full power, design units: 200 pixels on a screen with 720 lines.
constexpr float kFullPull = 200 * UIRoot::kScreenHeight / 720;
constexpr int kMinStrength = 50;  // mm/s: a weaker pull counts as taken back
}  // namespace

void ForceCtr::Create() {
  // The image is turned upright, so its x size is the cue's length. A part of the cue stays visible at full
  // power.
  cueLength = std::trunc(cue_UISprite->size.x * 0.9f);
  cueY = cue_UISprite->node().position().y;
}

void ForceCtr::Start() {
  InitPos();
  touch().onResize.connect(*this, [this] { InitPos(); });
}

int ForceCtr::PowerNum(bool isSelf) const {
  auto& data = GameData::Instance();
  // Offline, both players use the cue of the player at this device.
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
  smoothToTargetForce = false;
  // The same press must not shoot in the next turn, which may be that of the other player at this device.
  if (std::exchange(isPulling, false)) mustRelease = true;
  Show(0, /*isSelf=*/true);
  InitPos();
}

void ForceCtr::ShowForTutorial() {
  SetItemVisible(node().parent(), true);
  _Reset();
  constexpr float kSlideDistance = 80;  // design units
  const float x = node().position().x;
  node().setX(x + (x > 0 ? -kSlideDistance : kSlideDistance));
  tween(*this, localX(node()), x, 0.35f).ease(Ease::BackOut);
}

void ForceCtr::InitPos() {
  const bool left = GameData::Instance().settingData.IsPowerBarLeft;
  PlaceAtSide(node(), left, /*inset=*/23);
  constexpr float kNumberX = 66;  // beside the bar, toward the table
  powerObj->node().setX(left ? kNumberX : -kNumberX);
  powerObj->PointLeft(left);
}

void ForceCtr::OnPress(bool down) {
  const auto scene = PlaySceneCtr::Instance();
  if (down) {
    mustRelease = false;
    touch().dragFromFirstPixel();
    if (!scene->PullCue(force)) return;  // the player can't pull now
    isPulling = true;
    fingerDistance = 0;
    Show(0, /*isSelf=*/true);
    SetItemVisible(powerObj, true);
    return;
  }
  if (!isPulling) return;
  isPulling = false;
  const float shotForce = touch().isCancelled() || PowerNum(/*isSelf=*/true) < kMinStrength ? 0 : force;
  if (shotForce == 0) scene->PullCue(0);  // the opponent sees that the pull is taken back
  scene->poolCtr->Listener().PullReleased();
  SetItemVisible(powerObj, false);
  if (shotForce > 0 && scene->CanResponsePlayUIEvent()) scene->Strick(shotForce);
  Show(0, /*isSelf=*/true);
  if (shotForce > 0) onReleased();
}

bool ForceCtr::OnDrag(Vec2 delta) {
  if (mustRelease) return true;
  if (!isPulling) OnPress(/*down=*/true);           // the press may have begun before the turn
  const float tolerance = touch().dragThreshold();  // a resting finger may move this far without a pull
  const float newDistance =
      std::min(fingerDistance - delta.y * UIRoot::unitsPerPixel(), tolerance + kFullPull);
  const float newForce = std::max(newDistance - tolerance, 0.0f) / kFullPull;
  if (!isPulling || !PlaySceneCtr::Instance()->PullCue(newForce)) return true;
  fingerDistance = newDistance;
  Show(newForce, /*isSelf=*/true);
  return true;
}

void ForceCtr::Update(float dt) {
  if (smoothToTargetForce) {
    constexpr float kSpeed = 10;  // per second: multiplies the remaining difference
    constexpr float kInvisibleDifference = 0.002f;
    float next = force + (target_Force - force) * std::clamp(dt * kSpeed, 0.0f, 1.0f);
    if (std::abs(next - target_Force) < kInvisibleDifference) {
      next = target_Force;
      smoothToTargetForce = false;
    }
    Show(next, /*isSelf=*/false);
  }
  // In spite of its name, this function draws the cue back for both players.
  if (const auto scene = PlaySceneCtr::Instance()) scene->poolCtr->OnNetResponse_PullCue(force);
}

void ForceCtr::OnNetResponse(float newForce) {
  target_Force = std::clamp(newForce, 0.0f, 1.0f);
  smoothToTargetForce = true;
  SetItemVisible(powerObj, newForce >= 0.001f);
}
void ForceCtr::AI_Pull_Start() { SetItemVisible(powerObj, true); }
void ForceCtr::AI_Pull(float newForce) { Show(newForce, /*isSelf=*/false); }

void ForceCtr::UpdateUI_CueIcon(bool isSelf) {
  SpriteName::SetCueSprite(cue_UISprite, GameData::Instance().poolData.GetCueId(isSelf));
}
void ForceCtr::SetGray(bool gray) {
  cue_UISprite->setGrey(gray);
  if (tip_UISprite) tip_UISprite->setGrey(gray);
}
