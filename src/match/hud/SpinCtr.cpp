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
constexpr float kGrow = 0.6f;  // seconds
constexpr float kVeil = 0.6f;
constexpr float kRim = 40;  // the hit point stays half of this away from the disc's edge
}  // namespace

void SpinCtr::OnPress(bool down) {
  if (!down || !PlaySceneCtr::Instance()->CanResponsePlayUIEvent()) return;
  spinBigCtr->Show();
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
  r = (face->size.x - kRim) / 2;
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
  Follow();
  Button::PlayClick();
}

bool SpinBigCtr::OnDrag(Vec2) {
  if (PlaySceneCtr::Instance()->CanResponsePlayUIEvent()) Follow();
  return false;  // the press stays a click, so the second half of a double tap is ignored
}

/// Sets the hit point to the finger's position, or to the nearest position that is allowed.
void SpinBigCtr::Follow() {
  Vec2 at = touch().pointOn(*node().parent());  // as if the disc were already open
  const float far = glm::length(at);
  if (far > r) at *= r / far;
  Set(at);
  PlaySceneCtr::Instance()->AdjustSpin(spanVec.x / r, spanVec.y / r);
}

Vec3 SpinBigCtr::SmallPlace() const {
  return node().parent()->toLocal(spinCtr->bg_UISprite->node().worldPosition());
}

void SpinBigCtr::Show() {
  if (node().activeSelf() && !closing) return;
  Grow();
  PlaySceneCtr::Instance()->poolCtr->Listener().SpinOpened();
}

void SpinBigCtr::Close() {
  if (closing || !node().activeSelf()) return;
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  if (scene.CanResponsePlayUIEvent()) scene.poolCtr->Listener().SpinClosed(spanVec / r);
  Shrink();
}

/// Starts from the disc's present size and position, as Shrink does: the disc may still be moving.
void SpinBigCtr::Grow() {
  if (!node().activeSelf()) {
    node().setPosition(SmallPlace());
    node().setScale(s);
    bg_UISprite->setAlpha(0);
  }
  closing = false;
  node().above<Panel>()->startOpening();
  SetItemVisible(&node(), true);
  SetItemVisible(bg_UISprite, true);
  move_.kill();
  move_ = sequence(*this);
  move_.append(tween(*this, localPosition(node()), Vec3(0), kGrow));
  move_.join(tween(*this, uniformScale(node()), 1.0f, kGrow));
  move_.join(tween(*this, alpha(*bg_UISprite), kVeil, kGrow));
}

void SpinBigCtr::Shrink() {
  closing = true;
  node().above<Panel>()->startClosing();
  move_.kill();
  move_ = sequence(*this);
  move_.append(tween(*this, localPosition(node()), SmallPlace(), kGrow));
  move_.join(tween(*this, uniformScale(node()), s, kGrow));
  move_.join(tween(*this, alpha(*bg_UISprite), 0.0f, kGrow));
  move_.then([this] { Hide(); });
}

// ---- the opponent uses the disc

void SpinBigCtr::OnNetResponseShow() {
  Grow();
  Button::PlayClick();
}

void SpinBigCtr::OnNetResponse(Vec2 point) {
  const float far = glm::length(point);
  targetSp = far > 1 ? point / far : point;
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
  const Vec2 way = targetSp - spanVec / r;
  smoothToTargetSp = glm::length(way) > 0.001f;
  Set((smoothToTargetSp ? spanVec / r + way * std::clamp(5 * dt, 0.0f, 1.0f) : targetSp) * r);
}

void SpinBigCtr::Hide() {
  move_.kill();
  closing = false;
  SetItemVisible(&node(), false);
  SetItemVisible(bg_UISprite, false);
}
