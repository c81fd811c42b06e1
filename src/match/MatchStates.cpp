#include "match/MatchStates.h"

#include "match/PoolCtr.h"
#include "match/online/OnlineMatch.h"

State<PoolCtr>* MatchStates::Aim() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.turn.Start(); }
    void Execute(PoolCtr& match) override { match.turn.Step(clockNow().dt); }
    /// Whatever ends it, a stroke, the clock or a lost line: nothing that was held or offered is left.
    void Exit(PoolCtr& match) override {
      match.show.Light(0);
      match.tableTouch.PutAway();
      match.pocketCall.Reset();
      match.Hud().HideLeftTime();
      match.Hud().ReleaseControls();
      if (match.GameRoundState().pushOutState != pool::PoolRule::PUSH_OUT_RUNNING)
        match.Hud().UpdatePushOut(MatchHud::PushOut::Hidden, false);
    }
  } state;
  return &state;
}

State<PoolCtr>* MatchStates::Running() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override {
      match.Hud().SettleRuleTips();
      match.aim.Strike();
      match.show.StartRunning();
    }
    void Execute(PoolCtr& match) override {
      match.turn.UpdateShot(clockNow().dt);
      match.show.FollowBalls(clockNow().dt);
    }
  } state;
  return &state;
}

State<PoolCtr>* MatchStates::GameEnd() {
  static struct : State<PoolCtr> {
    void Enter(PoolCtr& match) override {
      MatchHud& hud = match.Hud();
      match.aim.shown = false;
      hud.UpdatePushOut(MatchHud::PushOut::Hidden, false);
      hud.HideHelpTip();
      hud.CloseMenu();
      if (match.IsShowBreakOffArea()) hud.SettleRuleTips();  // nobody is breaking any more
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

// MatchRelogin leads out of these two.

State<PoolCtr>* MatchStates::ReLogin() {
  static State<PoolCtr> state;
  return &state;
}

State<PoolCtr>* MatchStates::ReconnectGivenUp() {
  static State<PoolCtr> state;
  return &state;
}
