#include "match/MatchStates.h"

#include "engine/scene/Node.h"
#include "match/PoolCtr.h"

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
      match.lit_ = 0;
      match.hud_->HideLeftTime();
    }
  };
  struct Running : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.StartRunning(); }
    void Execute(PoolCtr& match) override {
      match.m_PoolTable.tick(clockNow().dt);
      match.FollowBalls(clockNow().dt);
    }
  };
  struct GameEnd : State<PoolCtr> {
    void Enter(PoolCtr& match) override { match.aim.shown = false; }
  };
};

State<PoolCtr>* MatchStates::Aim() { return the<Does::Aim>(); }
State<PoolCtr>* MatchStates::Running() { return the<Does::Running>(); }
State<PoolCtr>* MatchStates::GameEnd() { return the<Does::GameEnd>(); }
