/*
 * Reports over the network what happens at this table, in the event types that OpponentMirror
 * handles. `Start` sets a stream running for input that lasts, `Update` repeats its latest state,
 * and `End` sends the final one. Events without duration go out at once, beside the streams.
 * `hasPlayerActed` also matters for the other direction: in this player's turn, OpponentMirror
 * accepts the opponent's angle only until it is set.
 */
#include "match/online/PvpSender.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/BallPlaces.h"
#include "data/match/PoolData.h"
#include "match/PlaySceneCtr.h"
#include "net/NetMgr.h"

namespace {
NetMgr& Net() { return NetMgr::Instance(); }
}  // namespace

void PvpSender::Update(float dt) {
  for (int i = 0; i < kMovements; ++i) {
    Stream& stream = streams[size_t(i)];
    if (!stream.isRunning) continue;
    stream.timeToNext -= dt;
    if (stream.timeToNext > 0) continue;
    const float interval = i == Power || i == Ball ? 0.5f : 1;  // s
    // A long step is made up by one message per step. With 0.5 s left for the ball, a step of 1.2
    // s leads to -0.7, then -0.2 here, so the next step sends again.
    stream.timeToNext += interval;
    Send(Movement(i));
  }
}

void PvpSender::Stop() {
  // Clears the timers too. `spinPoint` and `pullForce` keep their values.
  streams.fill({});
  hasPlayerActed = false;
}

void PvpSender::Start(Movement movement) {
  hasPlayerActed = true;
  // Called for each small change of the input. Only the first one may reset the timer, or the
  // interval would never take effect.
  if (!streams[movement].isRunning) streams[movement] = {.isRunning = true};
}

void PvpSender::End(Movement movement) {
  // The flag tells whether there is anything to finish, so callers may end movements that never
  // began.
  if (std::exchange(streams[movement].isRunning, false)) Send(movement);
}

// Sends the whole aim, whichever part has changed. From the balls, OpponentMirror::ShowMissedBall
// can restore a ball in hand whose placement was lost.
void PvpSender::SendAim(int type, float strength) const {
  Net().Pvp(type, {.round_state = match.GameRoundState().state,
                   .aimPx = match.spx,
                   .aimPy = match.spy,
                   .strength = strength,
                   .aimAngle = match.aim.angle,
                   .balls = ballStates(match.M_PoolTable().balls)});
}

void PvpSender::Send(Movement movement) const {
  const auto sendView = [this](int type) {
    const CameraSF& orbit = *match.playSceneCtr->camera3D;
    Net().Pvp(type, {.idealPitch = match.display.GoalPitch(), .idealYaw = orbit.IdealYaw()});
  };
  switch (movement) {
    case Aim:
      return SendAim(Var::TYPE_ADJUST_ANGLE, /*strength=*/1);
    case FineAim:
      return SendAim(Var::TYPE_FINE_ADJUST_ANGLE, /*strength=*/0);
    case View:
      return sendView(Var::TYPE_ADJUST_ANGLE_3D);
    case FineView:
      // OpponentMirror takes only the yaw from this type and keeps its own pitch.
      return sendView(Var::TYPE_FIND_ADJUST_ANGLE_3D);
    case Spin:
      return Net().Pvp(Var::TYPE_ADJUST_SPIN, {.aimPx = spinPoint.x, .aimPy = spinPoint.y});
    case Power:
      return SendAim(Var::TYPE_ADJUST_STRENGTH, pullForce);
    case Ball:
      return Net().Pvp(Var::TYPE_FREEBALL_MOVE,
                       {.balls = ballStates(match.M_PoolTable().balls), .isAI = match.IsComputerTurn()});
    case kMovements:
      return;
  }
}

void PvpSender::SendEvent(int type) const { Net().Pvp(type, {}); }
void PvpSender::SendCall(int type, int pocket) const { Net().Pvp(type, pocket, match.IsComputerTurn()); }

// ---- the aim

void PvpSender::SendFirstAim() {
  if (match.OrbitCamera())
    Send(View);
  else
    AimSet();
  hasPlayerActed = false;  // `AimSet` has set it, but the player hasn't aimed yet
}

void PvpSender::ReleaseControls() {
  // `Send` reads these fields, so they are reset first. It is called directly because `End` would
  // send nothing for a stream that has been stopped.
  spinPoint = {0, 0};
  pullForce = 0;
  Send(Spin);
  SpinClosed(spinPoint);
  Send(Power);
  if (!match.IsBallInHand()) return;
  // After the connection was lost, this game has taken the ball's position from the server's record. The
  // opponent's game may show another position.
  Send(Ball);
  // The position must go first: OpponentMirror remembers the drop until the ball has arrived. A
  // move that is handled after the drop would pick the ball up again.
  BallDropped();
}

void PvpSender::AimTurned(bool fine) {
  const bool is3dView = match.OrbitCamera() != nullptr;
  const Movement onTable = is3dView ? View : Aim, onWheel = is3dView ? FineView : FineAim;
  // Turning on the table takes over from the wheel, whose last state is sent first. For example,
  // `fine` = false in the 2D view ends FineAim and starts Aim.
  if (!fine) End(onWheel);
  Start(fine ? onWheel : onTable);
}

void PvpSender::AimSet() {
  hasPlayerActed = true;
  SendAim(Var::TYPE_QUICK_ADJUST_ANGLE, /*strength=*/1);
}

void PvpSender::TableReleased() {
  // Aim and View are both ended, since the player may have switched the view during the movement.
  End(Aim);
  End(View);
  End(Ball);
}

void PvpSender::WheelReleased() {
  End(FineAim);
  End(FineView);
}

void PvpSender::ViewSwitched() { SendEvent(Var::TYPE_SWITCHVIEW_BTN); }

// ---- spin and power

void PvpSender::SpinOpened() { SendEvent(Var::TYPE_ADJUST_SPIN_SHOW); }

void PvpSender::SpinSet(Vec2 point) {
  spinPoint = point;
  Start(Spin);
}

void PvpSender::SpinClosed(Vec2 point) {
  spinPoint = point;
  // Sends the point stored above if the spin was still being set, so the final point arrives
  // before the closing.
  End(Spin);
  Net().Pvp(Var::TYPE_ADJUST_SPIN_CLOSE, {.aimPx = point.x, .aimPy = point.y});
}

void PvpSender::Pulled(float force) {
  pullForce = force;
  Send(match.OrbitCamera() ? View : Aim);  // in each call, not only once a second
  Start(Power);
}

void PvpSender::PullReleased() { End(Power); }

void PvpSender::Struck(const CueAim::Shot& shot) {
  const PoolData& data = GameData::Instance().poolData;
  const bool isSelfTurn = match.IsSelfTurn();
  // A shot outside this player's turn is sent as the computer's, with the cue and target pocket of
  // that side.
  Net().NewShootRequest(match.CueId(isSelfTurn), shot.angle, shot.spx, shot.spy, shot.strength,
                        data.recordShootData.poolBalls,
                        isSelfTurn ? data.selfTargetPocketId : data.oppoTargetPocketId, /*isAi=*/!isSelfTurn);
  // Ends the pull without a last message, which would otherwise follow the shot when the cue is
  // released.
  Stop();
}

// ---- the ball in hand

void PvpSender::BallTaken() {
  // `SendEvent` doesn't set this, and the ball's stream starts only in `BallMoved`.
  hasPlayerActed = true;
  SendEvent(Var::TYPE_FREEBALL_SELECTED);
}
void PvpSender::BallMoved() { Start(Ball); }
void PvpSender::BallDropped() { SendEvent(Var::TYPE_FREEBALL_SELECTED_CANCLE); }
void PvpSender::BreakAreaShown() {
  // In the opponent's turn, OpponentMirror shows the area because of their event, which must not
  // be sent back.
  if (match.IsSelfTurn()) SendEvent(Var::TYPE_SHOWBREAKOFF_ANIMATION);
}

// ---- calls

void PvpSender::PocketCalled(int pocket) { SendCall(Var::TYPE_PICKPOCKET_END, pocket); }
// Carries the default pocket of -1. OpponentMirror reads no data for a push-out or a given-up
// shot.
void PvpSender::PushedOut() { SendCall(Var::TYPE_PUSHOUT); }
void PvpSender::GaveUp() { SendCall(Var::TYPE_GIVEUPSTROKE); }
void PvpSender::GroupsDecided(int camp) {
  if (match.IsSelfTurn() || match.IsComputerTurn()) Net().Camp(camp);
}
