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

void TableTouch::Reset() { isCarryingBall = touchBeganInTurn = hadBreakTurn = false; }

void TableTouch::StartTurn() {
  isCarryingBall = false;
  isBallUntouched = match.IsBallInHand();
  match.aim.PutDownBall();
  if (match.ballMoveBox) match.ballMoveBox->setActive(match.IsBallInHand());
  if (match.IsShowBreakOffArea()) {
    // The cue ball was placed in the break area. Pass its new position to CueAim now: otherwise the next step
    // would take the change for a roll, and turn the cue. Then point the cue at the rack, straight ahead.
    match.aim.FollowBall(match.CueBall(), /*keepsAngle=*/true);
    match.PointCue(/*degrees=*/0);
    if (std::exchange(hadBreakTurn, true)) match.aim.shown = false;
  } else if (match.IsFreeBall()) {
    match.aim.shown = false;
  }
  if (match.IsBallInHand()) ShowHand(match.IsLocalPlayerTurn());
}

void TableTouch::EndTurn() {
  isCarryingBall = touchBeganInTurn = false;
  match.aim.PutDownBall();
  if (match.ballMoveBox) match.ballMoveBox->setActive(false);
  if (match.tableView) match.tableView->breakArea.a = 0;
  breakAreaFlash.kill();
  breakAreaFlash = {};
  ShowHand(false);
  match.Hud().SetMoveBallVisible(false);
}

void TableTouch::ShowHand(bool visible) { match.Hud().SetFreeBallHandVisible(visible, match.CueBallPixel()); }

void TableTouch::ShowBreakArea() {
  if (!match.IsShowBreakOffArea() || !match.tableView || breakAreaFlash.playing()) return;
  match.Listener().BreakAreaShown();
  if (breakAreaFlash) return breakAreaFlash.restart();
  constexpr float kFlashTime = 2;  // s
  breakAreaFlash = tween(match, 0, 1, kFlashTime, [this](float alpha) {
                     if (match.tableView) match.tableView->breakArea.a = alpha;
                   }).ease(Ease::Flash);
}

// ---- the ball in hand

void TableTouch::PickUpBall() {
  ShowBreakArea();
  match.Hud().UpdateMoveBallPos(match.CueBallPixel());
  match.Hud().SetMoveBallVisible(true);
  match.aim.shown = false;
  // In the 2D view, the cue keeps pointing at the ghost ball while the ball moves. In the 3D view, this would
  // also turn the camera.
  const bool keepsGhostBall = !match.OrbitCamera();
  match.aim.PickUpBall(match.M_PoolTable(), keepsGhostBall);
  ShowHand(false);
}

void TableTouch::PutDownBall() {
  match.aim.shown = true;
  match.aim.PutDownBall();
  match.Hud().SetMoveBallVisible(false);
}

void TableTouch::FixBallInHand() {
  isBallUntouched = false;
  if (!match.IsBallInHand()) return;
  ShowHand(false);  // the hand would cover the cue's tip
  if (match.aim.shown) return;
  PutDownBall();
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
  const Ray ray = camera.rayThrough(fingerPosition + fingerToBall);
  if (ray.direction.y >= 0) return;  // above the horizon
  const float distance = (match.CueBall().y - ray.origin.y) / ray.direction.y;
  // In mm, but with the axes of the scene: its z is the table's x, and its x is the table's y.
  const Vec3 wanted =
      (ray.origin + ray.direction * distance) * pool::PoolEngineMiddleware::REAL_2_ENGINE_SCALE;
  const pool::VSRule& rule = *match.M_PoolRule();
  auto& balls = match.M_PoolTable().balls;
  pool::PoolBall& ball = balls[0];
  const auto isAllowed = [&] {
    const bool inArea = rule.checkFreeballArea(match.GameRoundState(), ball);
    if (!inArea) ShowBreakArea();
    return inArea && rule.canPut(balls, 0, ball.x, ball.y);
  };
  const auto moveAlongAxis = [&](float& coordinate, float to) {
    const float from = coordinate;
    for (float fraction = 1; fraction > 0.001f; fraction /= 2) {
      coordinate = from + (to - from) * fraction;
      if (isAllowed()) return;
    }
    coordinate = from;
  };
  // When a player's time is over, the opponent gets the cue ball in hand where it lies. This may be in the
  // jaws of a corner pocket, and a movement along one axis doesn't lead out of there.
  if (!isAllowed()) {
    const float x = ball.x, y = ball.y;
    ball.SetPosition(wanted.z, wanted.x);
    if (!isAllowed()) ball.SetPosition(x, y);
  }
  moveAlongAxis(ball.x, wanted.z);
  moveAlongAxis(ball.y, wanted.x);
}

// ---- the finger

bool TableTouch::IsOnBallInHand(Vec2 point) const {
  const Camera& camera = match.playSceneCtr->CurrentCamera();
  if (!match.OrbitCamera()) {
    const auto isOnOtherBall = [&](const pool::PoolBall& other) {
      return other.id != 0 && other.isAvailable &&
             IsWithinBallRadius(point - Vec2(camera.worldToScreen(TableView::ballPosition(other))));
    };
    constexpr float kRayLength = 1000;  // scene units
    return !castRay(camera.rayThrough(point), kRayLength, layerNumber("MoveSelectBox")).empty() &&
           std::ranges::none_of(match.M_PoolTable().balls, isOnOtherBall);
  }
  if (!match.IsBallInHand()) return false;
  // In the 3D view, `ballMoveBox` would be too large around a near ball, and too small around a far ball. So
  // the touch area is the ball itself, but at least as large as a fingertip.
  constexpr float kFingertip = 24;  // design units
  const Vec2 ball = match.CueBallPixel();
  const Vec3 toEdge = camera.node().worldRotation() * Vec3(TableView::kBallRadius, 0, 0);
  const float radius = glm::length(Vec2(camera.worldToScreen(match.CueBall() + toEdge)) - ball);
  return glm::length(point - ball) <= std::max(radius, kFingertip / UIRoot::unitsPerPixel());
}

void TableTouch::Down(Vec2 point) {
  fingerPosition = point;  // before the turn, too: the finger may stay here until the turn begins
  if (!match.CanResponsePlayUIEvent()) return;
  if (match.aim.pull > 0) return;  // another finger pulls the cue
  const Camera& camera = match.playSceneCtr->CurrentCamera();
  if (match.CanAjustCueDir() && IsOnBallInHand(point)) {
    isCarryingBall = true;
    fingerToBall = match.CueBallPixel() - point;
    PickUpBall();
    match.Listener().BallTaken();
  }
  if (match.pocketPickCtr) match.pocketPickCtr->CheckPocketPickDown(camera, point);
  touchBeganInTurn = true;
}

void TableTouch::Drag(Vec2 delta) {
  if (!isCarryingBall && match.aim.pull == 0 && match.CanResponsePlayUIEvent())
    AdjustCueDir(fingerPosition, delta);
  fingerPosition += delta;
}

void TableTouch::Up(Vec2 point) {
  const bool counts = std::exchange(touchBeganInTurn, false) && match.CanResponsePlayUIEvent();
  if (counts && isCarryingBall) MoveBall();  // to the finger's last position
  match.Listener().TableReleased();          // sends this position to the opponent's game
  if (!counts) return;
  if (isCarryingBall) {
    // Moves the cue with the ball. `keepsAngle` has no effect, because the ball isn't put down yet.
    match.aim.FollowBall(match.CueBall(), /*keepsAngle=*/true);
    isCarryingBall = isBallUntouched = false;
    PutDownBall();
    match.PlaySound(SoundManager::putBall_ID, 1);
    match.Listener().BallDropped();
  }
  if (!match.pocketPickCtr || touch().isCancelled()) return;
  const int pocket = match.pocketPickCtr->CheckPocketPickUp(match.playSceneCtr->CurrentCamera(), point);
  if (pocket != -1) match.pocketCall.PickTargetPocket(pocket);
}

void TableTouch::QuickTap(Vec2 point) {
  if (!GameData::Instance().settingData.IsTapToAim || !match.CanResponsePlayUIEvent()) return;
  // A tap that began before the turn aims, too, but not if the player still has to place the ball in hand.
  if (!touchBeganInTurn && !match.aim.shown) return;
  // A tap on a new ball in hand only picks the ball up. Once the ball has been placed, the tap aims.
  if (isCarryingBall && isBallUntouched) return;
  QuickAjustCueDir(point);
}

// ---- the cue's direction

float TableTouch::GetCueSensitive() const {
  const float setting = Var::GetCueSensitive(GameData::Instance().settingData.cueSensitiveLevel);
  return match.aim.targetBall >= 0 ? setting / 2 : setting;  // finer while the cue points at a ball
}

void TableTouch::AdjustCueDir(Vec2 touchPos, Vec2 delta) {
  if (CameraSF* orbit = match.OrbitCamera()) {
    // At the start of a turn, MatchDisplay changes the pitch slowly. A drag ends this change: it continues
    // from the pitch at which the change would have ended.
    orbit->IdealPitch(match.display.GoalPitch());
    match.display.StopPitchChange();
    if (match.pocketPickCtr) match.pocketPickCtr->CancelPress();  // the player looks around
    // A player who still has to call a pocket may turn the camera only to see the pockets.
    if (!match.pocketCall.NeedShowTargetPocketTip()) FixBallInHand();
    if (match.IsTutorial()) delta.y = 0;  // the ball must stay in sight
    orbit->OnDrag(delta * GetCueSensitive());
    return match.Listener().AimTurned(/*fine=*/false);
  }
  if (!match.CanAjustCueDir()) return;
  // The cue turns as the finger moves around the ball. On the ball itself, the finger has no clear direction.
  // In the 2D view, angles grow clockwise.
  const Vec2 ball = match.CueBallPixel(), before = touchPos - ball, now = before + delta;
  if (IsWithinBallRadius(before) || IsWithinBallRadius(now)) return;
  FixBallInHand();
  const float turned = glm::degrees(std::atan2(now.x * before.y - now.y * before.x, glm::dot(now, before)));
  // With the normal setting, the cue turns as far as the finger, or half as far while it points at a ball.
  match.PointCue(match.aim.angle + turned * GetCueSensitive() / Var::CUE_SENSITIVE_NORMAL);
  match.Listener().AimTurned(/*fine=*/false);
}

bool TableTouch::IsWithinBallRadius(Vec2 fromCentre) const {
  const Vec2 edge =
      match.playSceneCtr->CurrentCamera().worldToScreen(match.CueBall() + Vec3(TableView::kBallRadius, 0, 0));
  return glm::length(fromCentre) < glm::length(edge - match.CueBallPixel());
}

void TableTouch::QuickAjustCueDir(Vec2 point) {
  if (match.OrbitCamera() || match.IsTutorial() || !match.CanAjustCueDir() || match.aim.pull > 0) return;
  const Vec2 fromBall = point - match.CueBallPixel();
  if (IsWithinBallRadius(fromBall)) return;
  // `Up` comes after this. But the opponent's game must get the ball's last position before the new aim.
  if (std::exchange(isCarryingBall, false)) match.Listener().TableReleased();
  FixBallInHand();
  const Vec3 inScene{-fromBall.y, 0, fromBall.x};  // in the 2D view, +z points right and +x down
  match.aim.angle = CueAim::AngleOf(inScene);
  match.Listener().AimSet();
}

bool TableTouch::FineAdjustCueDir(Vec2 delta) {
  if (!match.CanAjustCueDir() || isCarryingBall || match.aim.pull > 0) return false;
  FixBallInHand();
  constexpr float kWheelSensitivity = 0.7f;
  constexpr float kDegreesPerAmount = 1.0f / 60;  // in the 2D view
  const float amount = delta.y * GetCueSensitive() * kWheelSensitivity;
  if (CameraSF* orbit = match.OrbitCamera())
    orbit->RotateCamareY(amount);
  else
    match.aim.angle = CueAim::NormalizeAngle(match.aim.angle + amount * kDegreesPerAmount);
  match.Listener().AimTurned(/*fine=*/true);
  return true;
}
