/*
 * Switches a figure between physics and animation, and hides the jump between the two. Falling
 * stops the animation and frees the bones. Getting up makes the bones kinematic again, moves the
 * parent node to where the body lies, stores the lying pose, and blends from it into the new
 * animation over several steps. The parent's rigid body is switched opposite to the bones.
 */
#include "workbench/puppet/Ragdoll.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "core/util/MathUtil.h"
#include "engine/base/Log.h"
#include "engine/scene/Node.h"

// ---- blending from the fallen pose into the animation

void RagdollSmothToAnimation::CrossFadeAnim(const std::string& name, float overSeconds) {
  // A running animation can be faded from directly; the stored pose is needed only when none
  // plays.
  if (!player->playing().empty()) return player->crossFade(name, overSeconds);
  PlayAnimFromRagdoll(overSeconds);
  player->play(name);
}

void RagdollSmothToAnimation::PlayAnimFromRagdoll(float overSeconds) {
  smoothCounter = 0;
  smoothFromRagdollOverSeconds = overSeconds;
  smoothFromRagdoll = true;
}

void RagdollSmothToAnimation::UpdateBoneImmeditaly(Node& bone) {
  // A bone that already has a stored pose is overwritten, so each bone has one entry at most.
  const auto known = std::ranges::find_if(startPoses_, [&](const Pose& pose) { return pose.bone == &bone; });
  Pose& pose = known != startPoses_.end() ? *known : startPoses_.emplace_back();
  pose = {&bone, bone.position(), bone.rotation()};
  for (auto& child : bone.children()) UpdateBoneImmeditaly(*child);
}

void RagdollSmothToAnimation::LateUpdate(float dt) {
  if (!smoothFromRagdoll) return;
  // A duration of 0 ends here at once, before the division below.
  if (smoothCounter >= smoothFromRagdollOverSeconds) {
    smoothFromRagdoll = false;
    startPoses_.clear();
    // Called after the flag and the poses are cleared, so the callback can start another blend.
    if (delegate_SmoothRagdollOver) delegate_SmoothRagdollOver();
    return;
  }
  // After 0.5 of 2 seconds this is 0.25: a quarter animation, three quarters stored pose.
  const float progress = smoothCounter / smoothFromRagdollOverSeconds;
  // In this step, the animation player has already set the bones to the pose of the animation.
  for (const Pose& pose : startPoses_) {
    if (!pose.bone) continue;
    pose.bone->setPosition(glm::mix(pose.position, pose.bone->position(), progress));
    pose.bone->setRotation(glm::slerp(pose.rotation, pose.bone->rotation(), progress));
  }
  smoothCounter += dt;
}

// ---- falling and getting up

void RagdollController::Start() {
  rigidbodys = node().allBelow<RigidBody>();
  parentRigibody = parentTf->get<RigidBody>();
  // The parent's body must not be among the bones, or SetRigidbodyKinematic would undo its
  // opposite setting.
  std::erase(rigidbodys, parentRigibody.get());
  CloseRagdoll();
}

void RagdollController::SetRigidbodyKinematic(bool isKinematic) {
  for (RigidBody* bone : rigidbodys) bone->kinematic = bone->trigger = isKinematic;
}

void RagdollController::OnRagdoll() {
  if (parentRigibody) parentRigibody->kinematic = parentRigibody->trigger = true;
  SetRigidbodyKinematic(false);
  isRagdoll = true;
}

void RagdollController::CloseRagdoll() {
  if (parentRigibody) parentRigibody->kinematic = parentRigibody->trigger = false;
  SetRigidbodyKinematic(true);
  isRagdoll = false;
}

void RagdollController::CloseRagdoll(const std::string& toAnimationName, float fadeTime) {
  GetUp(toAnimationName, fadeTime);
}

void RagdollController::OpenRagdoll() {
  ragdollSTA->player->stop();
  SetVelocityForAllRigidbody(Vec3(0));  // clears the velocities of the last fall
  OnRagdoll();
}

void RagdollController::OnDie() {
  OpenRagdoll();
  AddFroceOnRagdoll(10.0f * (Vec3(0, 0, 1) + Vec3(0, 1, 0)), ForceMode::VelocityChange);
  isDie_ = true;
  logLine(LogLevel::Info, "RagdollController", "on die....");
}

void RagdollController::GetUp(const std::string& animation, float seconds) {
  CloseRagdoll();
  ragdollSTA->CrossFadeAnim(animation, seconds);
  ComputerTransform();  // also stores the lying pose, from which `ragdollSTA` then blends
  isDie_ = false;
}

void RagdollController::AddFroceOnRagdoll(Vec3 dir, ForceMode mode) {
  if (auto* root = rootTf->get<RigidBody>()) root->AddForce(dir, mode);
}

void RagdollController::SetVelocityForAllRigidbody(Vec3 velocity) {
  for (RigidBody* bone : rigidbodys) {
    bone->velocity = velocity;
    bone->angularVelocity = Vec3(0);
  }
}

// ---- moving the parent to the lying figure, whose body stays where it is

void RagdollController::ComputerPosition() {
  Vec3 feet(0);
  // Averages the toes: two toes at x = 1 and x = 3 give 0.5 + 1.5 = 2.
  for (auto& toe : toeTfs) feet += toe->worldPosition() / float(toeTfs.size());
  // Raises the point from the feet to the capsule's middle: radius 0.3 and length 1 add 0.8.
  if (IsMiddleCenter && parentRigibody) feet.y += parentRigibody->radius + parentRigibody->length / 2;
  parentPosition_ = feet;
}

void RagdollController::ComputerRotation() {
  rootForwardDir = dirTfs.at(1)->worldPosition() - dirTfs.at(0)->worldPosition();
  const Vec3 horizontal(rootForwardDir.x, 0, rootForwardDir.z);
  // The present heading is the default, kept if the early return below is taken.
  parentRotateY = parentTf->euler().y;
  // A figure on its back faces up, which gives no direction. So it keeps its heading.
  if (glm::length(horizontal) < 0.1f * glm::length(rootForwardDir)) return;
  parentRotateY = MathUtil::AngleAroundAxis(Vec3(0, 0, 1), horizontal, Vec3(0, 1, 0));
}

void RagdollController::MoveParentToBody() {
  // The root's world pose is saved before the parent moves and restored afterwards, because a node
  // moves along with its parent.
  const Vec3 rootPosition = rootTf->worldPosition();
  const Quat rootRotation = rootTf->worldRotation();
  parentTf->setWorldPosition(parentPosition_);
  parentTf->setEuler({0, parentRotateY, 0});
  rootTf->setWorldPosition(rootPosition);
  rootTf->setWorldRotation(rootRotation);
}

void RagdollController::ComputerTransform() {
  ComputerPosition();
  ComputerRotation();
  MoveParentToBody();
  // Must follow the move: the stored positions and rotations are relative to the parent node, and
  // the move changes those of the root.
  ragdollSTA->UpdateBoneImmeditaly(*rootTf);
}

void RagdollController::UpdateTheParentTf() {
  if (!isRagdoll) return;
  ComputerPosition();
  ComputerRotation();
  MoveParentToBody();
}
