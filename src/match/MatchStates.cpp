#include "match/MatchStates.h"

#include "engine/scene/Node.h"
#include "match/online/OnlineMatch.h"

namespace {
template <class T>
T* the() {
  static T state;
  return &state;
}
}  // namespace

struct MatchStates::Does {
  struct Aim : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.EnterAim(); }
    void Execute(PoolCtr& match) override { match.StepAim(clockNow().dt); }
    void Exit(PoolCtr& match) override {
      match.show.Light(0);
      match.Hud().HideLeftTime();
    }
  };
  struct Running : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.StartRunning(); }
    void Execute(PoolCtr& match) override {
      match.m_PoolTable.tick(clockNow().dt);
      match.show.FollowBalls(clockNow().dt);
    }
  };
  struct GameEnd : State<PoolCtr> {
    void Enter(PoolCtr& match) override {
      match.EnterGameEnd();
      if (match.IsNet()) match.online_->EnterGameEnd();
    }
    void Execute(PoolCtr& match) override {
      if (match.IsNet()) match.online_->StepGameEnd();
    }
  };
  struct RoundPrepare : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.online_->EnterPrepare(); }
    void Execute(PoolCtr& match) override { match.online_->StepPrepare(clockNow().dt); }
  };
  struct WaitResult : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.online_->EnterWait(); }
    void Execute(PoolCtr& match) override { match.online_->StepWait(); }
  };
  struct ReLogin : State<PoolCtr> {};
  struct Parked : State<PoolCtr> {};
};

State<PoolCtr>* MatchStates::Aim() { return the<Does::Aim>(); }
State<PoolCtr>* MatchStates::Running() { return the<Does::Running>(); }
State<PoolCtr>* MatchStates::GameEnd() { return the<Does::GameEnd>(); }
State<PoolCtr>* MatchStates::RoundPrepare() { return the<Does::RoundPrepare>(); }
State<PoolCtr>* MatchStates::WaitResult() { return the<Does::WaitResult>(); }
State<PoolCtr>* MatchStates::ReLogin() { return the<Does::ReLogin>(); }
State<PoolCtr>* MatchStates::Parked() { return the<Does::Parked>(); }
