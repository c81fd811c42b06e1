#include "workbench/puppet/Ragdoll.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "core/util/MathUtil.h"
#include "engine/base/Log.h"
#include "engine/scene/Node.h"

// ---- blending from the fallen pose into the animation

void RagdollSmothToAnimation::CrossFadeAnim(const std::string& name, float overSeconds) {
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
  const auto known = std::ranges::find_if(from_, [&](const Pose& pose) { return pose.bone == &bone; });
  Pose& pose = known != from_.end() ? *known : from_.emplace_back();
  pose = {&bone, bone.position(), bone.rotation()};
  for (auto& child : bone.children()) UpdateBoneImmeditaly(*child);
}

void RagdollSmothToAnimation::LateUpdate(float dt) {
  if (!smoothFromRagdoll) return;
  if (smoothCounter >= smoothFromRagdollOverSeconds) {
    smoothFromRagdoll = false;
    from_.clear();
    if (delegate_SmoothRagdollOver) delegate_SmoothRagdollOver();
    return;
  }
  const float share = smoothCounter / smoothFromRagdollOverSeconds;
  for (const Pose& pose : from_) {
    if (!pose.bone) continue;
    pose.bone->setPosition(glm::mix(pose.at, pose.bone->position(), share));
    pose.bone->setRotation(glm::slerp(pose.turn, pose.bone->rotation(), share));
  }
  smoothCounter += dt;
}

// ---- falling and rising

void RagdollController::Start() {
  rigidbodys = node().allBelow<RigidBody>();
  parentRigibody = parentTf->get<RigidBody>();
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
  Rise(toAnimationName, fadeTime);
}

void RagdollController::OpenRagdoll() {
  ragdollSTA->player->stop();
  SetVelocityForAllRigidbody(Vec3(0));  // velocities of the last fall
  OnRagdoll();
}

void RagdollController::OnDie() {
  OpenRagdoll();
  AddFroceOnRagdoll(10.0f * (Vec3(0, 0, 1) + Vec3(0, 1, 0)), ForceMode::VelocityChange);
  isDie_ = true;
  logLine(LogLevel::Info, "RagdollController", "on die....");
}

void RagdollController::Rise(const std::string& animation, float seconds) {
  CloseRagdoll();
  ragdollSTA->CrossFadeAnim(animation, seconds);
  ComputerTransform();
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

// ---- moving the parent to the lying body, which stays where it is

void RagdollController::ComputerPosition() {
  Vec3 feet(0);
  for (auto& toe : toeTfs) feet += toe->worldPosition() / float(toeTfs.size());
  if (IsMiddleCenter && parentRigibody) feet.y += parentRigibody->radius + parentRigibody->length / 2;
  parentAt_ = feet;
}

void RagdollController::ComputerRotation() {
  rootForwardDir = dirTfs.at(1)->worldPosition() - dirTfs.at(0)->worldPosition();
  const Vec3 level(rootForwardDir.x, 0, rootForwardDir.z);
  parentRotateY = parentTf->euler().y;
  // A figure on its back faces up, which gives no direction. So it keeps its heading.
  if (glm::length(level) < 0.1f * glm::length(rootForwardDir)) return;
  parentRotateY = MathUtil::AngleAroundAxis(Vec3(0, 0, 1), level, Vec3(0, 1, 0));
}

void RagdollController::Place() {
  const Vec3 rootAt = rootTf->worldPosition();
  const Quat rootTurn = rootTf->worldRotation();
  parentTf->setWorldPosition(parentAt_);
  parentTf->setEuler({0, parentRotateY, 0});
  rootTf->setWorldPosition(rootAt);
  rootTf->setWorldRotation(rootTurn);
}

void RagdollController::ComputerTransform() {
  ComputerPosition();
  ComputerRotation();
  Place();
  ragdollSTA->UpdateBoneImmeditaly(*rootTf);
}

void RagdollController::UpdateTheParentTf() {
  if (!isRagdoll) return;
  ComputerPosition();
  ComputerRotation();
  Place();
}
