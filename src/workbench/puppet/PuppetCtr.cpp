#include "workbench/puppet/PuppetCtr.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/util/MathUtil.h"
#include "engine/scene/Node.h"

namespace {
using namespace CBehaviorTree;

constexpr float kSpeed = 1.25f, kTurning = 140;  // metres and degrees per second
constexpr float kNear = 0.7f, kRests = 2;        // metres from the lamp; seconds at the lamp

/// Does nothing while the figure lies or gets up.
struct Lie : BevNodeTerminal<PuppetCtr> {
  BevRunningStatus _DoExecute(PuppetCtr&) override { return k_BRS_Executing; }
};

struct GoThere : BevNodeTerminal<PuppetCtr> {
  void _DoEnter(PuppetCtr& puppet) override { puppet.player->crossFade("walk", 0.3f); }
  BevRunningStatus _DoExecute(PuppetCtr& puppet) override {
    puppet.Turn();
    puppet.Walk();
    return puppet.IsThere() ? k_BRS_Finish : k_BRS_Executing;
  }
};

struct RestInTheLight : BevNodeTerminal<PuppetCtr> {
  void _DoEnter(PuppetCtr& puppet) override {
    puppet.player->crossFade("stand", 0.4f);
    left = kRests;
  }
  BevRunningStatus _DoExecute(PuppetCtr& puppet) override {
    return (left -= puppet.Step()) > 0 ? k_BRS_Executing : k_BRS_Finish;
  }
  void _DoExit(PuppetCtr& puppet, BevRunningStatus) override { puppet.ChooseNext(); }
  float left = 0;
};
}  // namespace

void PuppetCtr::Create() {
  using Factory = BevTreeFactory<PuppetCtr>;
  auto& root = *tree_.SetRoot(std::make_unique<BevNodePrioritySelector<PuppetCtr>>());
  root.AddChildNode(std::make_unique<Lie>())->SetNodePrecondition(holds<PuppetCtr>([](PuppetCtr& puppet) {
    return puppet.IsDown() || puppet.IsRising();
  }));
  auto& stroll = *Factory::CreateSequenceNode(root, "stroll");
  stroll.AddChildNode(std::make_unique<GoThere>());
  stroll.AddChildNode(std::make_unique<RestInTheLight>());
}

void PuppetCtr::Update(float dt) {
  dt_ = dt;
  tree_.Update();
}

void PuppetCtr::OnTap() {
  if (!IsRising()) ragdoll->OnChangeState();
}

Vec3 PuppetCtr::Way() const {
  Vec3 way = lamps[next_]->worldPosition() - figure->worldPosition();
  way.y = 0;
  return way;
}

bool PuppetCtr::IsThere() const { return glm::length(Way()) < kNear; }

void PuppetCtr::Turn() {
  const float off = MathUtil::AngleAroundAxis(figure->forward(), Way(), Vec3(0, 1, 0));
  const float most = kTurning * dt_;
  figure->setEuler({0, figure->euler().y + std::clamp(off, -most, most), 0});
}

void PuppetCtr::Walk() {
  Vec3 at = figure->worldPosition() + figure->forward() * (kSpeed * dt_);
  // After a fall, the figure stands too high, because its feet lay on their sides. Lower it slowly.
  at.y *= std::max(0.0f, 1 - 4 * dt_);
  figure->setWorldPosition(at);
}
