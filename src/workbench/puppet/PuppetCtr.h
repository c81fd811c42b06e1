#pragma once
#include "core/behaviour/BevTree.h"
#include "workbench/puppet/Ragdoll.h"

/// The wooden figure: it walks from lamp to lamp, rests a while in the light, falls when it is tapped, and
/// gets up when it is tapped again.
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

  // ---- what its decisions are made of
  bool IsDown() const { return ragdoll->IsRagdoll(); }
  bool IsRising() const { return !ragdoll->IsSmoothRagdollToAnimationOver(); }
  bool IsThere() const;
  void Turn();  ///< toward the next lamp
  void Walk();  ///< to it
  void ChooseNext() { next_ = (next_ + 1) % lamps.size(); }
  float Step() const { return dt_; }

 private:
  Vec3 Way() const;
  CBehaviorTree::BevTree<PuppetCtr> tree_{*this};
  size_t next_ = 0;
  float dt_ = 0;
};
