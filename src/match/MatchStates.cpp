#include "match/MatchStates.h"

#include "match/PoolCtr.h"
#include "match/online/OnlineMatch.h"

State<PoolCtr>* MatchStates::Aim() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.turn.Start(); }
    void Execute(PoolCtr& match) override { match.turn.Step(clockNow().dt); }
    /// Ends all touches and hides everything that belongs to the turn. The turn may have ended with a shot,
    /// by the clock, or because the connection is lost.
    void Exit(PoolCtr& match) override {
      match.display.LightBalls(/*balls=*/0);
      match.tableTouch.EndTurn();
      match.pocketCall.EndChoice();
      match.Hud().HideLeftTime();
      match.Hud().ReleaseControls();
      // The sign of an announced push-out stays visible during the shot.
      if (match.GameRoundState().pushOutState != pool::PoolRule::PUSH_OUT_RUNNING)
        match.Hud().UpdatePushOut(MatchHud::PushOut::Hidden, /*enabled=*/false);
    }
  } state;
  return &state;
}

State<PoolCtr>* MatchStates::Running() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override {
      match.Hud().DismissRuleTips();
      match.aim.Strike();
      match.display.StartRunning();
    }
    void Execute(PoolCtr& match) override {
      match.turn.UpdateShot(clockNow().dt);
      match.display.FollowBalls(clockNow().dt);
    }
  } state;
  return &state;
}

State<PoolCtr>* MatchStates::GameEnd() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override {
      MatchHud& hud = match.Hud();
      match.aim.shown = false;
      hud.UpdatePushOut(MatchHud::PushOut::Hidden, /*enabled=*/false);
      hud.HideHelpTip();
      hud.CloseMenu();
      // If the match ends before the break, the tip that says who breaks is still visible.
      if (match.IsShowBreakOffArea()) hud.DismissRuleTips();
      hud.ResetControls();
      hud.SetGray(true);
      hud.Set_TopUI_Invalid();
      if (match.IsNet()) match.Online().EnterGameEnd();
    }
    void Execute(PoolCtr& match) override {
      if (match.IsNet()) match.Online().StepGameEnd();
    }
  } state;
  return &state;
}

State<PoolCtr>* MatchStates::RoundPrepare() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.Online().EnterPrepare(); }
    void Execute(PoolCtr& match) override { match.Online().StepPrepare(clockNow().dt); }
  } state;
  return &state;
}

State<PoolCtr>* MatchStates::WaitResult() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.Online().EnterWait(); }
    void Execute(PoolCtr& match) override { match.Online().StepWait(); }
  } state;
  return &state;
}

// These two states do nothing. MatchRelogin ends them.

State<PoolCtr>* MatchStates::ReLogin() {
  static State<PoolCtr> state;
  return &state;
}

State<PoolCtr>* MatchStates::ReconnectGivenUp() {
  static State<PoolCtr> state;
  return &state;
}
