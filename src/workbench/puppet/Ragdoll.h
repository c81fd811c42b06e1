#pragma once
#include <functional>
#include <vector>

#include "engine/animation/AnimationPlayer.h"
#include "engine/physics/RigidBody.h"

/// Blends the bones from a stored pose, such as that of a fallen figure, into the running animation.
class RagdollSmothToAnimation : public Component {
 public:
  FIELDS(Component, player)
  Ref<AnimationPlayer> player;
  std::function<void()> delegate_SmoothRagdollOver;  ///< called at the end of each blend from the stored pose

  /// Blends into the animation `name`: from the running animation, or else from the stored pose.
  void CrossFadeAnim(const std::string& name, float overSeconds);
  /// Starts only the blend from the stored pose. The caller starts the animation.
  void PlayAnimFromRagdoll(float overSeconds);
  /// Stores the pose of this bone and all bones below it, as the start of the next blend.
  void UpdateBoneImmeditaly(Node& bone);
  bool IsSmoothFromRagollOver() const { return !smoothFromRagdoll; }
  void LateUpdate(float dt) override;

 private:
  struct Pose {
    Ref<Node> bone;
    Vec3 position;
    Quat rotation;
  };
  std::vector<Pose> startPoses_;
  bool smoothFromRagdoll = false;
  float smoothFromRagdollOverSeconds = 0, smoothCounter = 0;
};

/// Switches a figure between animation and physics: it walks by animation, falls by physics, and gets up
/// where it lies. The bones are the rigid bodies below this node.
class RagdollController : public Component {
 public:
  FIELDS(Component, parentTf, rootTf, toeTfs, dirTfs, IsMiddleCenter, ragdollSTA)
  Ref<Node> parentTf, rootTf;
  std::vector<Ref<Node>> toeTfs;  ///< the figure's position is in the middle of these
  std::vector<Ref<Node>> dirTfs;  ///< two nodes: the figure faces from the first to the second
  bool IsMiddleCenter = false;    ///< the parent's position is the figure's middle, not its feet
  Ref<RagdollSmothToAnimation> ragdollSTA;

  void OnRagdoll();     ///< physics moves the bones from now on
  void CloseRagdoll();  ///< the animation moves the bones from now on
  /// Gets up: blends from the lying pose into this animation.
  void CloseRagdoll(const std::string& toAnimationName, float fadeTime);
  void OpenRagdoll();  ///< stops the animation, and lets the figure fall
  void OnDie();        ///< falls with a push
  void OnRevive() { GetUp("walk", /*seconds=*/2); }
  void OnChangeState() { isDie_ ? OnRevive() : OnDie(); }
  void AddFroceOnRagdoll(Vec3 dir, ForceMode mode);
  void SetVelocityForAllRigidbody(Vec3 velocity);
  void SetRigidbodyKinematic(bool isKinematic);
  void ComputerTransform();  ///< moves the parent to the figure, and stores the pose for the blend
  void UpdateTheParentTf();  ///< moves the parent to the lying figure; does nothing while the figure stands

  bool IsRagdoll() const { return isRagdoll; }
  bool IsSmoothRagdollToAnimationOver() const { return ragdollSTA->IsSmoothFromRagollOver(); }
  Vec3 RootForwardDir() const { return rootForwardDir; }
  float RootRotateEulerY() const { return parentRotateY; }

  void Start() override;

 private:
  void GetUp(const std::string& animation, float seconds);
  void ComputerPosition();
  void ComputerRotation();
  void MoveParentToBody();
  std::vector<RigidBody*> rigidbodys;
  Ref<RigidBody> parentRigibody;  // may be missing
  bool isRagdoll = false, isDie_ = false;
  Vec3 parentPosition_{0}, rootForwardDir{0, 0, 1};
  float parentRotateY = 0;
};
