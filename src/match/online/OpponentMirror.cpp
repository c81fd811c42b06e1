#include "match/online/OpponentMirror.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/tables/items/CueData.h"
#include "match/PlaySceneCtr.h"
#include "match/online/PvpSender.h"
#include "net/NetMgr.h"
#include "net/UpdatePlayer.h"
#include "proto/opponent.h"

using pool::PoolRule;

namespace {
// How fast movements approach their goals, 1/s: each step covers `rate` * dt of the remaining distance. So a
// movement becomes slower toward its end.
constexpr float kTurnRate = 4, kTurnRateBeforeShot = 12, kBallRate = 10;
/// Returns the fraction of the remaining distance that a movement covers in this step.
float StepFraction(float rate, float dt) { return std::clamp(rate * dt, 0.0f, 1.0f); }
}  // namespace

OpponentMirror::OpponentMirror(Match& match, const PvpSender& sender) : match(match), sender(sender) {}

void OpponentMirror::Receive(const CCPVPResponse& event) {
  if (!IsError(event.status()) && event.has_type() && Accepts(event.type()))
    Apply(event.type(), event.data());
}

/// Returns whether an event of the opponent counts now. Only the player in turn may move cue and ball: a late
/// or forged event must not turn this player's cue. There is an exception at the very start of this player's
/// turn, when the opponent's game sends the angle of its cue (PvpSender::SendFirstAim). In the 3D view, the
/// camera sets the aim instead.
bool OpponentMirror::Accepts(int type) const {
  if (!match.IsNet()) return false;
  if (type == Var::TYPE_CHANGESTICK) return true;  // the opponent can select another cue at any time
  if (!match.IsWaittingState()) return false;
  if (match.IsSelfTurn())
    return type == Var::TYPE_QUICK_ADJUST_ANGLE && !match.OrbitCamera() && !sender.HasPlayerActed();
  return !hasShotArrived && !match.IsComputerTurn();
}

void OpponentMirror::Apply(int type, const CCGameData& data) {
  PlaySceneCtr& scene = *match.playSceneCtr;
  MatchHud& hud = match.Hud();
  switch (type) {
    case Var::TYPE_ADJUST_ANGLE:
    case Var::TYPE_FINE_ADJUST_ANGLE:
      ShowMissedBall(data);
      return TurnCueTo(data.aimangle(), type == Var::TYPE_FINE_ADJUST_ANGLE);
    case Var::TYPE_QUICK_ADJUST_ANGLE:
      ShowMissedBall(data);
      // While the ball in hand moves, CueAim::FollowBall changes the angle in each step. It would overwrite
      // an angle that is set only once, so TurnCueTo also turns the cue in each step.
      if (match.tableTouch.isCarryingBall) return TurnCueTo(data.aimangle(), /*onWheel=*/false);
      isCueTurning = false;
      match.aim.angle = CueAim::NormalizeAngle(data.aimangle());
      return;
    case Var::TYPE_ADJUST_ANGLE_3D:
      return scene.camera3D->SetAngle(data.idealpitch(), data.idealyaw());
    case Var::TYPE_FIND_ADJUST_ANGLE_3D:
      return scene.camera3D->SetAngle(scene.camera3D->IdealPitch(), data.idealyaw(), /*fine=*/true);
    case Var::TYPE_SWITCHVIEW_BTN:
      if (scene.IsOnly3dView() || data.view_state() == scene.GetViewState()) return;
      // End the movement in the old view. It would continue when the opponent returns to that view.
      if (std::exchange(isCueTurning, false)) match.aim.angle = CueAim::NormalizeAngle(targetAngle);
      scene.camera3D->FinishNetSmooth();
      if (match.OrbitCamera()) match.aim.angle = CueAim::NormalizeAngle(scene.camera3D->IdealYaw());
      return scene.OnSwitchView(data.view_state());

    case Var::TYPE_ADJUST_SPIN_SHOW:
      return hud.Oppo_OpenSpin();
    case Var::TYPE_ADJUST_SPIN:
      return hud.Oppo_Spin({data.aimpx(), data.aimpy()});
    case Var::TYPE_ADJUST_SPIN_CLOSE:
      return hud.Oppo_CloseSpin();
    case Var::TYPE_ADJUST_STRENGTH:
      ShowMissedBall(data);
      return hud.Oppo_Pull(data.strength());

    case Var::TYPE_FREEBALL_SELECTED:
      mustDropBall = false;
      if (match.IsBallInHand()) match.tableTouch.PickUpBall();
      return;
    case Var::TYPE_FREEBALL_MOVE:
      for (const auto& ball : data.ball_pos())
        if (ball.ball_id() == 0) MoveBallTo({ball.pos_x(), ball.pos_y()});
      return;
    case Var::TYPE_FREEBALL_SELECTED_CANCLE:
      mustDropBall = true;
      return;
    case Var::TYPE_SHOWBREAKOFF_ANIMATION:
      return match.tableTouch.ShowBreakArea();

    case Var::TYPE_CHANGESTICK:
      if (!CueData::GetCueDataById(data.stickindex())) return;
      GameData::Instance().poolData.GetOppoData().cue_id = data.stickindex();
      hud.OnChangeCue(/*isSelf=*/false, data.stickindex());
      if (!match.IsSelfTurn()) hud.UpdateUI_CueIcon(/*isSelf=*/false);
      return;
    case Var::TYPE_PICKPOCKET_END:
      if (data.targetpocketid() >= 0) match.pocketCall.MarkTargetPocket(data.targetpocketid());
      return;
    case Var::TYPE_PUSHOUT:
      if (match.GameRoundState().pushOutState == PoolRule::PUSH_OUT_START) match.turn.TakePushOut();
      return;
    case Var::TYPE_GIVEUPSTROKE:  // the next turn begins when the round's result arrives
      return match.M_PoolRule()->OnTip(pool::VSRule::TIP_GIVEUP_STRICK, match.CurPlayId());
  }
}

void OpponentMirror::TurnCueTo(float angle, bool onWheel) {
  if (match.OrbitCamera()) return;  // in the 3D view, the camera sets the aim
  isCueTurning = true;
  isOnWheel = onWheel;
  targetAngle = angle;
}

void OpponentMirror::MoveBallTo(Vec2 position) {
  if (!match.IsBallInHand()) return;
  constexpr auto& table = PoolRule::insideTableCorners;
  ballTarget = {std::clamp(position.x, table.left, table.right),
                std::clamp(position.y, table.bottom, table.top)};
  isBallMoving = match.tableTouch.isCarryingBall = true;
}

/// Call when the opponent aims. Then they have placed the ball in hand, but this game may have missed that
/// while the connection was lost. It would show no cue, and the ball where it was before.
void OpponentMirror::ShowMissedBall(const CCGameData& data) {
  if (match.IsSelfTurn() || match.aim.shown || match.tableTouch.isCarryingBall) return;
  for (const auto& ball : data.ball_pos())
    if (ball.ball_id() == 0) MoveBallTo({ball.pos_x(), ball.pos_y()});
  mustDropBall = true;
}

void OpponentMirror::Reset() {
  isCueTurning = isBallMoving = mustDropBall = hasShotArrived = false;
  if (match.playSceneCtr) match.playSceneCtr->camera3D->ResetNetSmooth();
}

void OpponentMirror::Update(float dt) {
  if (match.IsSelfTurn()) return;
  if (isCueTurning) {
    constexpr float kWheelPerDegree = 40;  // distance that the wheel moves, design units
    constexpr float kTolerance = 0.001f;   // degrees
    const float rate = hasShotArrived ? kTurnRateBeforeShot : kTurnRate;
    const float step = CueAim::ShortestTurn(match.aim.angle, targetAngle) * StepFraction(rate, dt);
    match.aim.angle = CueAim::NormalizeAngle(match.aim.angle + step);
    if (isOnWheel) match.Hud().TurnWheel(step * kWheelPerDegree);
    if (std::abs(CueAim::ShortestTurn(match.aim.angle, targetAngle)) < kTolerance) {
      match.aim.angle = CueAim::NormalizeAngle(targetAngle);
      isCueTurning = false;
    }
  }
  pool::PoolBall& ball = match.M_PoolTable().balls[0];
  if (isBallMoving) {
    constexpr float kTolerance = 1;  // mm
    const Vec2 from{ball.x, ball.y}, to = from + (ballTarget - from) * StepFraction(kBallRate, dt);
    isBallMoving = std::abs(ballTarget.x - to.x) > kTolerance || std::abs(ballTarget.y - to.y) > kTolerance;
    const Vec2 position = isBallMoving ? to : ballTarget;
    ball.SetPosition(position.x, position.y);
  } else if (std::exchange(mustDropBall, false)) {
    match.tableTouch.isCarryingBall = false;
    match.tableTouch.PutDownBall();
  }
}

bool OpponentMirror::MoveToShot(const ShootData& shot, float dt) {
  constexpr float kShotTimeout = 0.4f;     // s
  constexpr float kAngleTolerance = 0.1f;  // degrees
  if (!std::exchange(hasShotArrived, true)) {
    timeSinceShot = 0;
    TurnCueTo(shot.aimAngle, /*onWheel=*/false);
    for (const BallState& ball : shot.ccballs)
      if (ball.ball_id == 0) MoveBallTo({ball.pos_x, ball.pos_y});
    mustDropBall = true;
  }
  Update(dt);
  timeSinceShot += dt;
  const bool hasArrived =
      !isBallMoving && std::abs(CueAim::ShortestTurn(match.aim.angle, shot.aimAngle)) < kAngleTolerance;
  return hasArrived || timeSinceShot > kShotTimeout;
}
