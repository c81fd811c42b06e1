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
#include "net/TakePlayer.h"
#include "proto/opponent.h"

using pool::PoolRule;

namespace {
/// Returns the part of the remaining distance to cover in a step. `speed`: such parts per second.
float Part(float speed, float dt) { return std::clamp(speed * dt, 0.0f, 1.0f); }
}  // namespace

OpponentMirror::OpponentMirror(Match& match, const PvpSender& own) : match(match), own(own) {}

void OpponentMirror::Receive(const CCPVPResponse& movement) {
  if (!IsError(movement.status()) && movement.has_type() && IsFor(movement.type()))
    Take(movement.type(), movement.data());
}

/// Returns whether an event of the opponent counts now. Only the player in turn may move things: a late or
/// forged event must not turn this player's cue. There is an exception at the very start of this player's
/// turn, when the opponent's game sends the angle of its cue.
bool OpponentMirror::IsFor(int type) const {
  if (!match.IsNet()) return false;
  if (type == Var::TYPE_CHANGESTICK) return true;
  if (!match.IsWaittingState()) return false;
  if (match.IsSelfTurn())
    return type == Var::TYPE_QUICK_ADJUST_ANGLE && !match.OrbitCamera() && !own.Touched();
  return !finishes && !match.IsComputerTurn();
}

void OpponentMirror::Take(int type, const CCGameData& data) {
  PlaySceneCtr& scene = *match.playSceneCtr;
  MatchHud& hud = match.Hud();
  switch (type) {
    case Var::TYPE_ADJUST_ANGLE:
    case Var::TYPE_FINE_ADJUST_ANGLE:
      return TurnTo(data.aimangle(), type == Var::TYPE_FINE_ADJUST_ANGLE);
    case Var::TYPE_QUICK_ADJUST_ANGLE:
      // While the ball moves to its place, it changes the cue's angle. So approach the new angle step by
      // step.
      if (match.tableTouch.isCarryingBall) return TurnTo(data.aimangle(), false);
      turns = false;
      match.aim.angle = CueAim::NormalizeAngle(data.aimangle());
      return;
    case Var::TYPE_ADJUST_ANGLE_3D:
      return scene.camera3D->SetAngle(data.idealpitch(), data.idealyaw());
    case Var::TYPE_FIND_ADJUST_ANGLE_3D:
      return scene.camera3D->SetAngle(scene.camera3D->IdealPitch(), data.idealyaw(), true);
    case Var::TYPE_SWITCHVIEW_BTN:
      if (!scene.IsOnly3dView() && data.view_state() != scene.GetViewState())
        scene.OnSwitchView(data.view_state());
      return;

    case Var::TYPE_ADJUST_SPIN_SHOW:
      return hud.Oppo_OpenSpin();
    case Var::TYPE_ADJUST_SPIN:
      return hud.Oppo_Spin({data.aimpx(), data.aimpy()});
    case Var::TYPE_ADJUST_SPIN_CLOSE:
      return hud.Oppo_CloseSpin();
    case Var::TYPE_ADJUST_STRENGTH:
      return hud.Oppo_Pull(data.strength());

    case Var::TYPE_FREEBALL_SELECTED:
      drops = false;
      if (match.IsBallInHand()) match.tableTouch.PickUpBall();
      return;
    case Var::TYPE_FREEBALL_MOVE:
      for (const auto& ball : data.ball_pos())
        if (ball.ball_id() == 0) CarryTo({ball.pos_x(), ball.pos_y()});
      return;
    case Var::TYPE_FREEBALL_SELECTED_CANCLE:
      drops = true;
      return;
    case Var::TYPE_SHOWBREAKOFF_ANIMATION:
      return match.tableTouch.ShowBreakArea();

    case Var::TYPE_CHANGESTICK:
      if (!CueData::GetCueDataById(data.stickindex())) return;
      GameData::Instance().poolData.GetOppoData().cue_id = data.stickindex();
      hud.OnChangeCue(false, data.stickindex());
      if (!match.IsSelfTurn()) hud.UpdateUI_CueIcon(false);
      return;
    case Var::TYPE_PICKPOCKET_END:
      if (data.targetpocketid() >= 0) match.pocketCall.MarkTargetPocket(data.targetpocketid());
      return;
    case Var::TYPE_PUSHOUT:
      if (match.GameRoundState().pushOutState == PoolRule::PUSH_OUT_START) match.turn.TakePushOut();
      return;
    case Var::TYPE_GIVEUPSTROKE:  // the next turn comes with the round's result
      return match.M_PoolRule()->OnTip(pool::VSRule::TIP_GIVEUP_STRICK, match.CurPlayId());
  }
}

void OpponentMirror::TurnTo(float to, bool fine) {
  if (match.OrbitCamera()) return;  // there the view sets the aim
  turns = true;
  isFine = fine;
  angle = to;
}

void OpponentMirror::CarryTo(Vec2 to) {
  if (!match.IsBallInHand()) return;
  constexpr auto& table = PoolRule::insideTableCorners;
  place = {std::clamp(to.x, table.left, table.right), std::clamp(to.y, table.bottom, table.top)};
  carries = match.tableTouch.isCarryingBall = true;
}

void OpponentMirror::StartTurn() {
  turns = carries = drops = finishes = false;
  if (match.playSceneCtr) match.playSceneCtr->camera3D->ResetNetSmooth();
}

void OpponentMirror::Update(float dt) {
  if (match.IsSelfTurn()) return;
  if (turns) {
    constexpr float kWheel = 40;  // design units that the wheel moves per degree
    const float step = CueAim::ShortestTurn(match.aim.angle, angle) * Part(finishes ? 12 : 4, dt);
    match.aim.angle = CueAim::NormalizeAngle(match.aim.angle + step);
    if (isFine) match.Hud().TurnWheel(step * kWheel);
    if (std::abs(CueAim::ShortestTurn(match.aim.angle, angle)) < 0.001f) {
      match.aim.angle = CueAim::NormalizeAngle(angle);
      turns = false;
    }
  }
  pool::PoolBall& ball = match.M_PoolTable().balls[0];
  if (carries) {
    const Vec2 from{ball.x, ball.y}, to = from + (place - from) * Part(10, dt);
    carries = std::abs(place.x - to.x) > 1 || std::abs(place.y - to.y) > 1;
    carries ? ball.SetPosition(to.x, to.y) : ball.SetPosition(place.x, place.y);
  } else if (std::exchange(drops, false)) {
    match.tableTouch.isCarryingBall = false;
    match.tableTouch.PutDownBall();
  }
}

bool OpponentMirror::Finish(const ShootData& shot, float dt) {
  constexpr float kPatience = 0.4f;  // s
  if (!std::exchange(finishes, true)) {
    finishTime = 0;
    TurnTo(shot.aimAngle, false);
    for (const BallState& ball : shot.ccballs)
      if (ball.ball_id == 0) CarryTo({ball.pos_x, ball.pos_y});
    drops = true;
  }
  Update(dt);
  finishTime += dt;
  const bool there = !carries && std::abs(CueAim::ShortestTurn(match.aim.angle, shot.aimAngle)) < 0.1f;
  return there || finishTime > kPatience;
}
