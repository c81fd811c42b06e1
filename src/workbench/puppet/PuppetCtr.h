#pragma once
#include "core/behaviour/BevTree.h"
#include "workbench/puppet/Ragdoll.h"

/// A wooden figure. It walks from lamp to lamp and rests at each lamp. It falls when the player taps it, and
/// gets up at the next tap.
class PuppetCtr : public Component {
 public:
  FIELDS(Component, figure, player, ragdoll, lamps)
  ACTIONS(Component, OnTap)
  Ref<Node> figure;
  Ref<AnimationPlayer> player;
  Ref<RagdollController> ragdoll;
  std::vector<Ref<Node>> lamps;

  void OnTap();
  void Create() override;
  void Update(float dt) override;

  // ---- for the behaviour tree
  bool IsDown() const { return ragdoll->IsRagdoll(); }
  bool IsGettingUp() const { return !ragdoll->IsSmoothRagdollToAnimationOver(); }
  bool IsAtLamp() const;
  void Turn();  ///< turns toward the next lamp
  void Walk();  ///< walks forward
  void ChooseNextLamp() { nextLamp_ = (nextLamp_ + 1) % lamps.size(); }
  float StepSeconds() const { return dt_; }

 private:
  Vec3 ToNextLamp() const;  // the horizontal vector from the figure to the lamp
  CBehaviorTree::BevTree<PuppetCtr> tree_{*this};
  size_t nextLamp_ = 0;
  float dt_ = 0;
};
