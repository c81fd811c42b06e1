#include "workbench/puppet/PuppetCtr.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/util/MathUtil.h"
#include "engine/scene/Node.h"

namespace {
using namespace CBehaviorTree;

constexpr float kWalkSpeed = 1.25f, kTurnSpeed = 140;  // metres and degrees per second
constexpr float kArrivalDistance = 0.7f;               // metres from the lamp
constexpr float kRestSeconds = 2;

/// Runs while the figure lies or gets up.
struct StayDown : BevNodeTerminal<PuppetCtr> {
  BevRunningStatus _DoExecute(PuppetCtr&) override { return k_BRS_Executing; }
};

struct WalkToLamp : BevNodeTerminal<PuppetCtr> {
  void _DoEnter(PuppetCtr& puppet) override { puppet.player->crossFade("walk", 0.3f); }
  BevRunningStatus _DoExecute(PuppetCtr& puppet) override {
    puppet.Turn();
    puppet.Walk();
    return puppet.IsAtLamp() ? k_BRS_Finish : k_BRS_Executing;
  }
};

struct RestAtLamp : BevNodeTerminal<PuppetCtr> {
  void _DoEnter(PuppetCtr& puppet) override {
    puppet.player->crossFade("stand", 0.4f);
    secondsLeft = kRestSeconds;
  }
  BevRunningStatus _DoExecute(PuppetCtr& puppet) override {
    secondsLeft -= puppet.StepSeconds();
    return secondsLeft > 0 ? k_BRS_Executing : k_BRS_Finish;
  }
  void _DoExit(PuppetCtr& puppet, BevRunningStatus) override { puppet.ChooseNextLamp(); }
  float secondsLeft = 0;
};
}  // namespace

void PuppetCtr::Create() {
  using Factory = BevTreeFactory<PuppetCtr>;
  auto& root = *tree_.SetRoot(std::make_unique<BevNodePrioritySelector<PuppetCtr>>());
  root.AddChildNode(std::make_unique<StayDown>())
      ->SetNodePrecondition(MakeCondition<PuppetCtr>(
          [](PuppetCtr& puppet) { return puppet.IsDown() || puppet.IsGettingUp(); }));
  auto& stroll = *Factory::CreateSequenceNode(root, "stroll");
  stroll.AddChildNode(std::make_unique<WalkToLamp>());
  stroll.AddChildNode(std::make_unique<RestAtLamp>());
}

void PuppetCtr::Update(float dt) {
  dt_ = dt;
  tree_.Update();
}

void PuppetCtr::OnTap() {
  if (!IsGettingUp()) ragdoll->OnChangeState();  // falls, or gets up
}

Vec3 PuppetCtr::ToNextLamp() const {
  Vec3 toLamp = lamps[nextLamp_]->worldPosition() - figure->worldPosition();
  toLamp.y = 0;
  return toLamp;
}

bool PuppetCtr::IsAtLamp() const { return glm::length(ToNextLamp()) < kArrivalDistance; }

void PuppetCtr::Turn() {
  const float angle = MathUtil::AngleAroundAxis(figure->forward(), ToNextLamp(), Vec3(0, 1, 0));
  const float maxAngle = kTurnSpeed * dt_;
  figure->setEuler({0, figure->euler().y + std::clamp(angle, -maxAngle, maxAngle), 0});
}

void PuppetCtr::Walk() {
  Vec3 position = figure->worldPosition() + figure->forward() * (kWalkSpeed * dt_);
  // A figure that gets up after a fall starts at the height where its toes lay, slightly above the ground.
  // Lower it slowly.
  constexpr float kSinkSpeed = 4;  // metres per second for each metre of height
  position.y *= std::max(0.0f, 1 - kSinkSpeed * dt_);
  figure->setWorldPosition(position);
}
