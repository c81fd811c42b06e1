#include "match/MatchStates.h"

#include "match/PoolCtr.h"
#include "match/online/OnlineMatch.h"

namespace {
struct Aiming : State<PoolCtr> {
  void Enter(PoolCtr& match) override { match.turn.Start(); }
  void Execute(PoolCtr& match) override { match.turn.Step(clockNow().dt); }
  void Exit(PoolCtr& match) override {
    match.show.Light(0);
    match.Hud().HideLeftTime();
  }
};

struct Rolling : State<PoolCtr> {
  void Enter(PoolCtr& match) override {
    match.Hud().SettleRuleTips();
    if (match.GameRoundState().pushOutState != pool::PoolRule::PUSH_OUT_RUNNING)
      match.Hud().UpdatePushOut(MatchHud::PushOut::Hidden, false);  // too late for this shot
    match.tableTouch.PutAway();
    match.aim.Strike();
    match.pocketCall.HideMarks();
    match.show.StartRunning();
  }
  void Execute(PoolCtr& match) override {
    match.M_PoolTable().tick(clockNow().dt);
    match.show.FollowBalls(clockNow().dt);
  }
};

/// It is nobody's turn any more, and the table says so.
struct Over : State<PoolCtr> {
  void Enter(PoolCtr& match) override {
    MatchHud& hud = match.Hud();
    match.aim.shown = false;
    match.tableTouch.PutAway();
    match.pocketCall.HideMarks();
    hud.CloseSelectPocket();
    hud.UpdatePushOut(MatchHud::PushOut::Hidden, false);
    hud.HideHelpTip();
    hud.ResetControls();
    hud.SetGray(true);
    hud.Set_TopUI_Invalid();
    if (match.IsNet()) match.Online().EnterGameEnd();
  }
  void Execute(PoolCtr& match) override {
    if (match.IsNet()) match.Online().StepGameEnd();
  }
};

struct Preparing : State<PoolCtr> {
  void Enter(PoolCtr& match) override { match.Online().EnterPrepare(); }
  void Execute(PoolCtr& match) override { match.Online().StepPrepare(clockNow().dt); }
};
struct Waiting : State<PoolCtr> {
  void Enter(PoolCtr& match) override { match.Online().EnterWait(); }
  void Execute(PoolCtr& match) override { match.Online().StepWait(); }
};
struct Returning : State<PoolCtr> {};
struct Left : State<PoolCtr> {};

template <class T>
T* the() {
  static T state;
  return &state;
}
}  // namespace

State<PoolCtr>* MatchStates::Aim() { return the<Aiming>(); }
State<PoolCtr>* MatchStates::Running() { return the<Rolling>(); }
State<PoolCtr>* MatchStates::GameEnd() { return the<Over>(); }
State<PoolCtr>* MatchStates::RoundPrepare() { return the<Preparing>(); }
State<PoolCtr>* MatchStates::WaitResult() { return the<Waiting>(); }
State<PoolCtr>* MatchStates::ReLogin() { return the<Returning>(); }
State<PoolCtr>* MatchStates::Parked() { return the<Left>(); }
