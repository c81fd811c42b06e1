#include "match/hud/SpinCtr.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/values/Var.h"
#include "engine/input/Touch.h"
#include "engine/scene/Node.h"
#include "engine/ui/UiTweens.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/PlayPanelCtr.h"

namespace {
constexpr float kGrowTime = 0.6f;  // seconds; also for shrinking
constexpr float kDarkness = 0.6f;  // alpha of the background
constexpr float kRim = 20;         // smallest distance of the hit point from the edge of the white area
}  // namespace

void SpinCtr::OnPress(bool down) {
  if (!down || !PlaySceneCtr::Instance()->CanResponsePlayUIEvent()) return;
  spinBigCtr->Show();
  // The player has found this ball, so the help tip for it can disappear.
  PlayPanelCtr::Instance()->helpInfoGroupCtr->HandleCurTip(Var::HELP_SPIN);
  Button::PlayClick();
}
void SpinCtr::_Reset() {
  spinBigCtr->_Reset();
  spinBigCtr->Hide();
}
void SpinCtr::SetGray(bool gray) {
  point_UISprite->setGrey(gray);
  bg_UISprite->setGrey(gray);
}

void SpinBigCtr::Create() {
  s = spinCtr->bg_UISprite->size.x / spin_UISprite->size.x;
  r = face->size.x / 2 - kRim;
}

void SpinBigCtr::Set(Vec2 offset) {
  spanVec = offset;
  spinPoint_UISprite->node().setPosition({offset.x, offset.y, 0});
  spinCtr->point_UISprite->node().setPosition({offset.x * s, offset.y * s, 0});
}

void SpinBigCtr::_Reset() {
  smoothToTargetSp = false;
  targetSp = {0, 0};
  Set({0, 0});
}

void SpinBigCtr::OnPress(bool down) {
  if (!PlaySceneCtr::Instance()->CanResponsePlayUIEvent()) return;
  if (!down) return Close();
  touch().dragFromFirstPixel();
  SetPointToFinger();
  Button::PlayClick();
}

bool SpinBigCtr::OnDrag(Vec2) {
  if (PlaySceneCtr::Instance()->CanResponsePlayUIEvent()) SetPointToFinger();
  // The first tap of a double tap closes the disc, so the second tap would reach the table. `Touch` ignores
  // the second tap, but only if the first was a click. Returning false keeps this press a click.
  return false;
}

/// If the finger is too far from the middle, the hit point is as near to the finger as possible.
void SpinBigCtr::SetPointToFinger() {
  // The disc may still be growing. On its parent, the finger's position is the same as on the open disc.
  Vec2 at = touch().pointOn(*node().parent());
  const float distance = glm::length(at);
  if (distance > r) at *= r / distance;
  Set(at);
  PlaySceneCtr::Instance()->AdjustSpin(spanVec.x / r, spanVec.y / r);
}

Vec3 SpinBigCtr::SmallBallPosition() const {
  return node().parent()->toLocal(spinCtr->bg_UISprite->node().worldPosition());
}

void SpinBigCtr::Show() {
  if (node().activeSelf() && !isClosing) return;
  Grow();
  PlaySceneCtr::Instance()->poolCtr->Listener().SpinOpened();
}

void SpinBigCtr::Close() {
  if (isClosing || !node().activeSelf()) return;
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  if (scene.CanResponsePlayUIEvent()) scene.poolCtr->Listener().SpinClosed(spanVec / r);
  Shrink();
}

/// Starts from the disc's present size and position, as Shrink does: the disc may still be moving.
void SpinBigCtr::Grow() {
  if (!node().activeSelf()) {
    node().setPosition(SmallBallPosition());
    node().setScale(s);
    bg_UISprite->setAlpha(0);
  }
  isClosing = false;
  node().above<Panel>()->ignorePressesBriefly();
  SetItemVisible(&node(), true);
  SetItemVisible(bg_UISprite, true);
  animation_.kill();
  animation_ = sequence(*this);
  animation_.append(tween(*this, localPosition(node()), Vec3(0), kGrowTime));
  animation_.join(tween(*this, uniformScale(node()), 1.0f, kGrowTime));
  animation_.join(tween(*this, alpha(*bg_UISprite), kDarkness, kGrowTime));
}

void SpinBigCtr::Shrink() {
  isClosing = true;
  node().above<Panel>()->ignorePressesWhileClosing();
  animation_.kill();
  animation_ = sequence(*this);
  animation_.append(tween(*this, localPosition(node()), SmallBallPosition(), kGrowTime));
  animation_.join(tween(*this, uniformScale(node()), s, kGrowTime));
  animation_.join(tween(*this, alpha(*bg_UISprite), 0.0f, kGrowTime));
  animation_.then([this] { Hide(); });
}

// ---- the opponent uses the disc

void SpinBigCtr::OnNetResponseShow() {
  Grow();
  Button::PlayClick();
}

void SpinBigCtr::OnNetResponse(Vec2 point) {
  const float distance = glm::length(point);
  targetSp = distance > 1 ? point / distance : point;
  smoothToTargetSp = true;
}

void SpinBigCtr::OnNetResponseClose() {
  smoothToTargetSp = false;
  Set(targetSp * r);
  if (!node().activeSelf()) return;
  Shrink();
  Button::PlayClick();
}

void SpinBigCtr::Update(float dt) {
  if (!smoothToTargetSp) return;
  constexpr float kSpeed = 5;  // per second: multiplies the remaining distance
  constexpr float kInvisibleDistance = 0.001f;
  const Vec2 present = spanVec / r, remaining = targetSp - present;
  smoothToTargetSp = glm::length(remaining) > kInvisibleDistance;
  Set((smoothToTargetSp ? present + remaining * std::clamp(kSpeed * dt, 0.0f, 1.0f) : targetSp) * r);
}

void SpinBigCtr::Hide() {
  animation_.kill();
  isClosing = false;
  SetItemVisible(&node(), false);
  SetItemVisible(bg_UISprite, false);
}
