#include "match/TableTouch.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

#include "core/sound/SoundManager.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "engine/input/Touch.h"
#include "engine/ui/Panel.h"
#include "match/PlaySceneCtr.h"

void TableTouch::Reset() { isCarryingBall = down = cueWaits = false; }

void TableTouch::StartTurn() {
  isCarryingBall = false;
  isNew = match.IsBallInHand();
  match.aim.PutDownBall();
  if (match.ballMoveBox) match.ballMoveBox->setActive(match.IsBallInHand());
  if (match.IsShowBreakOffArea()) {
    match.aim.Follow(match.CueBall(), true);  // the ball was placed there, and the rack is straight ahead
    match.PointCue(0);
    if (std::exchange(cueWaits, true)) match.aim.shown = false;
  } else if (match.IsFreeBall()) {
    match.aim.shown = false;
  }
  if (match.IsBallInHand()) ShowHand(match.IsOwnTurn());
}

void TableTouch::PutAway() {
  isCarryingBall = down = false;
  match.aim.PutDownBall();
  if (match.ballMoveBox) match.ballMoveBox->setActive(false);
  if (match.tableView) match.tableView->breakArea.a = 0;
  area.kill();
  area = {};
  ShowHand(false);
  match.Hud().SetMoveBallVisible(false);
}

void TableTouch::ShowHand(bool visible) { match.Hud().SetFreeBallHandVisible(visible, match.CueBallPixel()); }

void TableTouch::ShowBreakArea() {
  if (!match.IsShowBreakOffArea() || !match.tableView || area.playing()) return;
  match.Listener().BreakAreaShown();
  if (area) return area.restart();
  area = tween(match, 0, 1, 2, [this](float alpha) {
           if (match.tableView) match.tableView->breakArea.a = alpha;
         }).ease(Ease::Flash);
}

// ---- the ball in hand

void TableTouch::Take() {
  ShowBreakArea();
  match.Hud().UpdateMoveBallPos(match.CueBallPixel());
  match.Hud().SetMoveBallVisible(true);
  match.aim.shown = false;
  match.aim.PickUpBall(match.M_PoolTable(),
                       !match.Orbit());  // in the 3D view, the camera would turn with the aim
  ShowHand(false);
}

void TableTouch::Drop() {
  match.aim.shown = true;
  match.aim.PutDownBall();
  match.Hud().SetMoveBallVisible(false);
}

void TableTouch::Accept() {
  isNew = false;
  if (!match.IsBallInHand()) return;
  ShowHand(false);  // the hand would cover the cue's tip
  if (match.aim.shown) return;
  Drop();
  match.Listener().BallDropped();
}

void TableTouch::Update() {
  if (!isCarryingBall || !match.CanAjustCueDir()) return;
  MoveBall();
  match.Listener().BallMoved();
}

void TableTouch::MoveBall() {
  // Moves the ball along one axis and then the other, each as far as possible. This way, it slides along an
  // edge or another ball.
  const Camera& camera = match.playSceneCtr->CurrentCamera();
  const Ray ray = camera.rayThrough(at + toBall);
  if (ray.direction.y >= 0) return;  // above the horizon
  const Vec3 wanted = (ray.origin + ray.direction * ((match.CueBall().y - ray.origin.y) / ray.direction.y)) *
                      pool::PoolEngineMiddleware::REAL_2_ENGINE_SCALE;
  const pool::VSRule& rule = *match.M_PoolRule();
  auto& balls = match.M_PoolTable().balls;
  pool::PoolBall& ball = balls[0];
  const auto mayLie = [&] {
    const bool inArea = rule.checkFreeballArea(match.GameRoundState(), ball);
    if (!inArea) ShowBreakArea();
    return inArea && rule.canPut(balls, 0, ball.x, ball.y);
  };
  const auto go = [&](float& axis, float to) {
    const float from = axis;
    for (float part = 1; part > 0.001f; part /= 2) {
      axis = from + (to - from) * part;
      if (mayLie()) return;
    }
    axis = from;
  };
  // After a time-out, the ball may be in the jaws of a corner pocket. Neither axis alone leads out of there.
  if (!mayLie()) {
    const float x = ball.x, y = ball.y;
    ball.SetPosition(wanted.z, wanted.x);
    if (!mayLie()) ball.SetPosition(x, y);
  }
  go(ball.x, wanted.z);
  go(ball.y, wanted.x);
}

// ---- the finger

bool TableTouch::IsOnBall(Vec2 point) const {
  const Camera& camera = match.playSceneCtr->CurrentCamera();
  if (!match.Orbit()) {
    const auto isUnder = [&](const pool::PoolBall& other) {
      return other.id != 0 && other.isAvailable &&
             IsWithinBall(point - Vec2(camera.worldToScreen(TableView::place(other))));
    };
    return !castRay(camera.rayThrough(point), 1000, layerNumber("MoveSelectBox")).empty() &&
           std::ranges::none_of(match.M_PoolTable().balls, isUnder);
  }
  if (!match.IsBallInHand()) return false;
  // In the 3D view, the touch area would be too large around a near ball, and too small around a far one.
  constexpr float kFingertip = 24;  // design units
  const Vec2 ball = match.CueBallPixel();
  const Vec3 side = camera.node().worldRotation() * Vec3(TableView::kBallRadius, 0, 0);
  const float radius = glm::length(Vec2(camera.worldToScreen(match.CueBall() + side)) - ball);
  return glm::length(point - ball) <= std::max(radius, kFingertip / UIRoot::unitsPerPixel());
}

void TableTouch::Down(Vec2 point) {
  at = point;  // before the turn, too: the finger may stay here until the turn begins
  if (!match.CanResponsePlayUIEvent()) return;
  if (match.aim.pull > 0) return;  // another finger pulls the cue
  const Camera& camera = match.playSceneCtr->CurrentCamera();
  if (match.CanAjustCueDir() && IsOnBall(point)) {
    isCarryingBall = true;
    toBall = match.CueBallPixel() - point;
    Take();
    match.Listener().BallTaken();
  }
  if (match.pocketPickCtr) match.pocketPickCtr->CheckPocketPickDown(camera, point);
  down = true;
}

void TableTouch::Drag(Vec2 delta) {
  if (!isCarryingBall && match.aim.pull == 0 && match.CanResponsePlayUIEvent()) AdjustCueDir(at, delta);
  at += delta;
}

void TableTouch::Up(Vec2 point) {
  match.Listener().TableReleased();
  if (!std::exchange(down, false) || !match.CanResponsePlayUIEvent()) return;
  if (isCarryingBall) {
    MoveBall();  // to the finger's last position; the aim follows
    match.aim.Follow(match.CueBall(), true);
    isCarryingBall = isNew = false;
    Drop();
    match.PlaySound(SoundManager::putBall_ID, 1);
    match.Listener().BallDropped();
  }
  if (!match.pocketPickCtr || touch().isCancelled()) return;
  const int pocket = match.pocketPickCtr->CheckPocketPickUp(match.playSceneCtr->CurrentCamera(), point);
  if (pocket != -1) match.pocketCall.PickTargetPocket(pocket);
}

void TableTouch::QuickTap(Vec2 point) {
  // A tap that began before the turn aims, too, but not if the player still has to place the ball in hand.
  // A tap on a new ball in hand only picks the ball up. Once the ball has been placed, the tap aims.
  if (GameData::Instance().settingData.IsTapToAim && !(isCarryingBall && isNew) &&
      match.CanResponsePlayUIEvent() && (down || match.aim.shown))
    QuickAjustCueDir(point);
}

// ---- the cue's direction

float TableTouch::GetCueSensitive() const {
  const float setting = Var::GetCueSensitive(GameData::Instance().settingData.cueSensitiveLevel);
  return match.aim.targetBall >= 0 ? setting / 2 : setting;
}

void TableTouch::AdjustCueDir(Vec2 touchPos, Vec2 delta) {
  if (CameraSF* orbit = match.Orbit()) {
    orbit->IdealPitch(match.show.Pitch());  // the pitch that StartAim is changing to
    match.show.HoldView();
    if (match.pocketPickCtr) match.pocketPickCtr->ForgetPress();  // the player looks around
    if (!match.pocketCall.NeedShowTargetPocketTip()) Accept();
    if (match.IsTutorial()) delta.y = 0;  // the ball must stay in sight
    orbit->OnDrag(delta * GetCueSensitive());
    return match.Listener().AimTurned(false);
  }
  if (!match.CanAjustCueDir()) return;
  // The cue turns as the finger moves around the ball. On the ball itself, the finger has no clear direction.
  // In the 2D view, angles grow clockwise.
  const Vec2 ball = match.CueBallPixel(), before = touchPos - ball, now = before + delta;
  if (IsWithinBall(before) || IsWithinBall(now)) return;
  Accept();
  const float turned = glm::degrees(std::atan2(now.x * before.y - now.y * before.x, glm::dot(now, before)));
  match.PointCue(match.aim.angle + turned * GetCueSensitive() * 2);
  match.Listener().AimTurned(false);
}

bool TableTouch::IsWithinBall(Vec2 fromMiddle) const {
  const Vec2 edge =
      match.playSceneCtr->CurrentCamera().worldToScreen(match.CueBall() + Vec3(TableView::kBallRadius, 0, 0));
  return glm::length(fromMiddle) < glm::length(edge - match.CueBallPixel());
}

void TableTouch::QuickAjustCueDir(Vec2 point) {
  if (match.Orbit() || match.IsTutorial() || !match.CanAjustCueDir() || match.aim.pull > 0) return;
  const Vec2 way = point - match.CueBallPixel();
  if (IsWithinBall(way)) return;
  if (std::exchange(isCarryingBall, false)) match.Listener().TableReleased();
  Accept();
  match.aim.angle = CueAim::AngleOf({-way.y, 0, way.x});
  match.Listener().AimSet();
}

bool TableTouch::FineAdjustCueDir(Vec2 delta) {
  if (!match.CanAjustCueDir() || isCarryingBall || match.aim.pull > 0) return false;
  Accept();
  const float turn = delta.y * GetCueSensitive() * 0.7f;
  if (CameraSF* orbit = match.Orbit())
    orbit->RotateCamareY(turn);
  else
    match.aim.angle = CueAim::Between(0, match.aim.angle + turn * Clock::kStep);
  match.Listener().AimTurned(true);
  return true;
}
