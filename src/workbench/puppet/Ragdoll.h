#pragma once
#include <functional>
#include <vector>

#include "engine/animation/AnimationPlayer.h"
#include "engine/physics/RigidBody.h"

/// Leads the bones from wherever they lie into the animation that plays.
class RagdollSmothToAnimation : public Component {
 public:
  FIELDS(Component, player)
  Ref<AnimationPlayer> player;
  std::function<void()> delegate_SmoothRagdollOver;  ///< once, at the end of each blend

  /// Starts the animation too, unless it plays already.
  void CrossFadeAnim(const std::string& name, float overSeconds);
  void PlayAnimFromRagdoll(float overSeconds);
  /// Takes the pose of this bone and all below as the one to come from.
  void UpdateBoneImmeditaly(Node& bone);
  bool IsSmoothFromRagollOver() const { return !smoothFromRagdoll; }
  void LateUpdate(float dt) override;

 private:
  struct Pose {
    Ref<Node> bone;
    Vec3 at;
    Quat turn;
  };
  std::vector<Pose> from_;
  bool smoothFromRagdoll = false;
  float smoothFromRagdollOverSeconds = 0, smoothCounter = 0;
};

/// A figure that walks by animation, falls by its own weight, and stands up where it lies. The bones are the
/// bodies below this node.
class RagdollController : public Component {
 public:
  FIELDS(Component, parentTf, rootTf, toeTfs, dirTfs, IsMiddleCenter, ragdollSTA)
  Ref<Node> parentTf, rootTf;
  std::vector<Ref<Node>> toeTfs;  ///< it stands in the middle of these
  std::vector<Ref<Node>> dirTfs;  ///< two: it faces from the first to the second
  bool IsMiddleCenter = false;    ///< the parent's place is its middle, not its feet
  Ref<RagdollSmothToAnimation> ragdollSTA;

  void OnRagdoll();
  void CloseRagdoll();
  void CloseRagdoll(const std::string& toAnimationName, float fadeTime);
  void OpenRagdoll();
  void OnDie();
  void OnRevive() { Rise("walk", 2); }
  void OnChangeState() { isDie_ ? OnRevive() : OnDie(); }
  void AddFroceOnRagdoll(Vec3 dir, ForceMode mode);
  void SetVelocityForAllRigidbody(Vec3 velocity);
  void SetRigidbodyKinematic(bool isKinematic);
  void ComputerTransform();
  void UpdateTheParentTf();  ///< while it lies: the parent follows

  bool IsRagdoll() const { return isRagdoll; }
  bool IsSmoothRagdollToAnimationOver() const { return ragdollSTA->IsSmoothFromRagollOver(); }
  Vec3 RootForwardDir() const { return rootForwardDir; }
  float RootRotateEulerY() const { return parentRotateY; }

  void Start() override;

 private:
  void Rise(const std::string& animation, float seconds);
  void ComputerPosition();
  void ComputerRotation();
  void Place();
  std::vector<RigidBody*> rigidbodys;
  Ref<RigidBody> parentRigibody;  // may be missing
  bool isRagdoll = false, isDie_ = false;
  Vec3 parentAt_{0}, rootForwardDir{0, 0, 1};
  float parentRotateY = 0;
};
