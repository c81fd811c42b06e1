/*
 * Turns what is done at this table into network messages for the other side. Input that lasts,
 * such as turning the cue or carrying the ball, only marks one of seven streams as running;
 * `Update` then sends the current state of each running stream at its own pace. Single actions go
 * out directly. A stream's message is built at the moment of sending, from the match and from the
 * `spin` and `force` kept here. `Struck` and `Stop` cut the streams, so a release that follows
 * sends nothing.
 */
#include "match/online/PvpEvents.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/BallPlaces.h"
#include "data/match/PoolData.h"
#include "match/PlaySceneCtr.h"
#include "net/NetMgr.h"

namespace {
NetMgr& Net() { return NetMgr::Instance(); }
}  // namespace

void PvpEvents::Update(float dt) {
  for (int i = 0; i < kMovements; ++i) {
    Stream& stream = streams[size_t(i)];
    // A new stream has `next` at 0, so the first step after `Start` sends it.
    if (!stream.running || (stream.next -= dt) > 0) continue;
    // Adding keeps the pace even: if a step brings `next` to -0.01, the following message is due
    // in 0.49 s for power and ball, in 0.99 s for the others.
    stream.next += i == Power || i == Ball ? 0.5f : 1;
    Send(Movement(i));
  }
}

void PvpEvents::Stop() {
  streams.fill({});
  touched = false;
}

void PvpEvents::Start(Movement movement) {
  touched = true;
  // A stream that already runs keeps its time. Otherwise, input in each step would set `next` back
  // to 0 and send in each step.
  if (!streams[movement].running) streams[movement] = {.running = true};
}

void PvpEvents::End(Movement movement) {
  // Does nothing for a stream that isn't running. A movement that begins and ends between two
  // steps is still sent once, here.
  if (std::exchange(streams[movement].running, false)) Send(movement);
}

// The balls go along with the aim because OpponentMirror::ShowMissedBall places ball 0 from them.
void PvpEvents::SendAim(int type, float strength) const {
  Net().Pvp(type, {.round_state = match.GameRoundState().state,
                   .aimPx = match.spx,
                   .aimPy = match.spy,
                   .strength = strength,
                   .aimAngle = match.aim.angle,
                   .balls = ballStates(match.M_PoolTable().balls)});
}

void PvpEvents::Send(Movement movement) const {
  const auto view = [this](int type) {
    const CameraSF& orbit = *match.playSceneCtr->camera3D;
    Net().Pvp(type, {.idealPitch = match.show.Pitch(), .idealYaw = orbit.IdealYaw()});
  };
  switch (movement) {
    case Aim:
      return SendAim(Var::TYPE_ADJUST_ANGLE, 1);
    case FineAim:
      return SendAim(Var::TYPE_FINE_ADJUST_ANGLE, 0);
    case View:
      return view(Var::TYPE_ADJUST_ANGLE_3D);
    case FineView:
      return view(Var::TYPE_FIND_ADJUST_ANGLE_3D);
    case Spin:
      return Net().Pvp(Var::TYPE_ADJUST_SPIN, {.aimPx = spin.x, .aimPy = spin.y});
    case Power:
      return SendAim(Var::TYPE_ADJUST_STRENGTH, force);
    case Ball:
      return Net().Pvp(Var::TYPE_FREEBALL_MOVE,
                       {.balls = ballStates(match.M_PoolTable().balls), .isAI = match.IsComputerTurn()});
    case kMovements:
      return;
  }
}

void PvpEvents::Tell(int type) const { Net().Pvp(type, {}); }
void PvpEvents::Tell(int type, int value) const { Net().Pvp(type, value, match.IsComputerTurn()); }

// ---- the aim

void PvpEvents::ShowAim() {
  if (match.Orbit())
    Send(View);
  else
    AimSet();
  // Has to come last, since `AimSet` counts as a touch.
  touched = false;
}

void PvpEvents::LetGo() {
  spin = {0, 0};
  force = 0;
  Send(Spin);
  SpinClosed(spin);
  Send(Power);
  if (!match.IsBallInHand()) return;
  Send(Ball);  // the server's record may have moved it
  // After the position: OpponentMirror picks the ball up again for each move, so a drop handled
  // before the move would leave it in the air.
  BallDropped();
}

void PvpEvents::AimTurned(bool fine) {
  const bool flat = !match.Orbit();
  // The wheel's last angle goes out before the new movement starts. The wheel, in turn, doesn't
  // end a movement on the table.
  if (!fine) End(flat ? FineAim : FineView);
  Start(flat ? (fine ? FineAim : Aim) : fine ? FineView : View);
}

void PvpEvents::AimSet() {
  touched = true;
  SendAim(Var::TYPE_QUICK_ADJUST_ANGLE, 1);
}

void PvpEvents::TableReleased() {
  // The view may have changed since the movement began, so the streams of both views are ended.
  End(Aim);
  End(View);
  End(Ball);
}

void PvpEvents::WheelReleased() {
  End(FineAim);
  End(FineView);
}

void PvpEvents::ViewSwitched() { Tell(Var::TYPE_SWITCHVIEW_BTN); }

// ---- spin and power

void PvpEvents::SpinOpened() { Tell(Var::TYPE_ADJUST_SPIN_SHOW); }

void PvpEvents::SpinSet(Vec2 point) {
  spin = point;
  Start(Spin);
}

void PvpEvents::SpinClosed(Vec2 point) {
  spin = point;
  // `End` may send `spin`, so the new point must be stored before.
  End(Spin);
  Net().Pvp(Var::TYPE_ADJUST_SPIN_CLOSE, {.aimPx = point.x, .aimPy = point.y});
}

void PvpEvents::Pulled(float part) {
  force = part;
  Send(match.Orbit() ? View : Aim);
  Start(Power);
}

void PvpEvents::PullReleased() { End(Power); }

void PvpEvents::Struck(const CueAim::Shot& shot) {
  const PoolData& data = GameData::Instance().poolData;
  const bool self = match.IsSelfTurn();
  Net().NewShootRequest(match.CueId(self), shot.angle, shot.spx, shot.spy, shot.strength,
                        data.recordShootData.poolBalls,
                        self ? data.selfTargetPocketId : data.oppoTargetPocketId, !self);
  // Only after the request. A later `PullReleased` then finds no running stream and sends no pull
  // after the shot.
  Stop();
}

// ---- the ball in hand

void PvpEvents::BallTaken() {
  // No stream starts before the ball moves, so the touch is noted here.
  touched = true;
  Tell(Var::TYPE_FREEBALL_SELECTED);
}
void PvpEvents::BallMoved() { Start(Ball); }
void PvpEvents::BallDropped() { Tell(Var::TYPE_FREEBALL_SELECTED_CANCLE); }
void PvpEvents::BreakAreaShown() {
  if (match.IsSelfTurn()) Tell(Var::TYPE_SHOWBREAKOFF_ANIMATION);
}

// ---- calls

void PvpEvents::PocketCalled(int pocket) { Tell(Var::TYPE_PICKPOCKET_END, pocket); }
void PvpEvents::PushedOut() { Tell(Var::TYPE_PUSHOUT, 1); }
void PvpEvents::GaveUp() { Tell(Var::TYPE_GIVEUPSTROKE, 1); }
void PvpEvents::GroupsDecided(int camp) {
  if (match.IsSelfTurn() || match.IsComputerTurn()) Net().Camp(camp);
}
