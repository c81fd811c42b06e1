#include "engine/physics/RigidBody.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>
#include <utility>

#include "engine/base/Loop.h"
#include "engine/scene/Node.h"

/// Moves all bodies in small steps, by position-based dynamics. Each step first moves the bodies freely, then
/// corrects their positions at the joints and the floor, and then computes the velocities from the distances
/// that they have moved.
class BodyWorld {
 public:
  static BodyWorld& Instance() {
    static BodyWorld& instance = *new BodyWorld;
    return instance;
  }
  std::vector<RigidBody*> bodies;
  std::vector<Ref<BodyJoint>> joints;

  void StartSteps() {
    if (!hook_.running()) hook_ = loop().on(Loop::Phase::Timers, self_, [this] { Step(clockNow().dt); });
  }

 private:
  static constexpr int kSubsteps = 8;
  static constexpr float kFriction = 0.7f;  // on the floor
  // Relative loss of speed per second
  static constexpr float kLinearDamping = 0.2f, kAngularDamping = 2.0f;

  void Step(float dt);
  // Parts of a small step. `h`: its duration in seconds
  static void Move(RigidBody& body, float h);
  static void SolveAnchor(BodyJoint& joint);
  static void SolveLimits(BodyJoint& joint);
  static void SolveFloorContact(RigidBody& body);
  static void UpdateVelocity(RigidBody& body, float h);

  /// Moves and turns a body by `push` (mass × distance) at the point `arm`, relative to its centre of mass.
  static void Push(RigidBody& body, Vec3 arm, Vec3 push);
  /// Turns a body by `moment` (moment of inertia × angle).
  static void Turn(RigidBody& body, Vec3 moment);
  static Vec3 ApplyInverseInertia(const RigidBody& body, Vec3 moment);
  static float InverseEffectiveMass(const RigidBody& body, Vec3 arm, Vec3 direction);
  static float InverseEffectiveInertia(const RigidBody& body, Vec3 axis) {
    return body.inverseMass_ > 0 ? glm::dot(axis, ApplyInverseInertia(body, axis)) : 0;
  }

  Alive self_;
  Handle hook_;
};

// ---- pushes

Vec3 BodyWorld::ApplyInverseInertia(const RigidBody& body, Vec3 moment) {
  return body.rotation_ * (glm::inverse(body.rotation_) * moment / body.inertia_);
}

float BodyWorld::InverseEffectiveMass(const RigidBody& body, Vec3 arm, Vec3 direction) {
  if (body.inverseMass_ == 0) return 0;
  const Vec3 moment = glm::cross(arm, direction);
  return body.inverseMass_ + glm::dot(moment, ApplyInverseInertia(body, moment));
}

void BodyWorld::Turn(RigidBody& body, Vec3 moment) {
  if (body.inverseMass_ == 0) return;
  const Vec3 halfAngle = ApplyInverseInertia(body, moment) * 0.5f;
  body.rotation_ =
      glm::normalize(body.rotation_ + Quat(0, halfAngle.x, halfAngle.y, halfAngle.z) * body.rotation_);
}

void BodyWorld::Push(RigidBody& body, Vec3 arm, Vec3 push) {
  body.position_ += push * body.inverseMass_;
  Turn(body, glm::cross(arm, push));
}

// ---- a step

void BodyWorld::Step(float dt) {
  std::erase_if(joints, [](auto& joint) { return !joint || !joint->body_ || !joint->other; });
  if (bodies.empty()) return hook_.stop();
  if (dt <= 0) return;
  for (RigidBody* body : bodies) {
    // Roughly the moments of inertia of a cylinder. The last term of `across` allows for the round ends.
    const float r = body->radius, l = body->length + r;
    const float across = body->mass * (3 * r * r + l * l) / 12 + 0.1f * body->mass * r * r;
    body->inertia_ = {across, body->mass * r * r / 2, across};
    body->inverseMass_ = body->kinematic ? 0 : 1 / std::max(body->mass, 1e-3f);
    body->rotation_ = body->node().worldRotation();
    body->position_ = body->WorldCenterOfMass();
  }
  const float h = dt / kSubsteps;
  for (int substep = 0; substep < kSubsteps; ++substep) {
    for (RigidBody* body : bodies) Move(*body, h);
    for (auto& joint : joints)
      if (joint->IsActive()) SolveLimits(*joint);
    for (auto& joint : joints)
      if (joint->IsActive()) SolveAnchor(*joint);
    for (RigidBody* body : bodies) SolveFloorContact(*body);
    for (RigidBody* body : bodies) UpdateVelocity(*body, h);
  }
  for (RigidBody* body : bodies) {  // parents come first, because a parent moves its children with it
    body->force_ = body->torque_ = Vec3(0);
    if (body->kinematic) continue;
    body->node().setWorldRotation(body->rotation_);
    body->node().setWorldPosition(body->position_ - body->rotation_ * (body->center + body->centerOfMass));
  }
}

void BodyWorld::Move(RigidBody& body, float h) {
  body.oldPosition_ = body.position_;
  body.oldRotation_ = body.rotation_;
  if (body.inverseMass_ == 0) return;
  body.velocity += (RigidBody::gravity + body.force_ * body.inverseMass_) * h;
  body.velocity *= 1 - kLinearDamping * h;
  body.angularVelocity += ApplyInverseInertia(body, body.torque_) * h;
  body.angularVelocity *= 1 - kAngularDamping * h;
  body.position_ += body.velocity * h;
  const Vec3 halfAngle = body.angularVelocity * (h / 2);
  body.rotation_ =
      glm::normalize(body.rotation_ + Quat(0, halfAngle.x, halfAngle.y, halfAngle.z) * body.rotation_);
}

void BodyWorld::SolveAnchor(BodyJoint& joint) {
  RigidBody &a = *joint.body_, &b = *joint.other;
  const Vec3 armA = a.rotation_ * joint.point_, armB = b.rotation_ * joint.otherPoint_;
  const Vec3 gap = b.position_ + armB - a.position_ - armA;
  const float distance = glm::length(gap);
  if (distance < 1e-7f) return;
  const Vec3 direction = gap / distance;
  const float inverseMass =
      InverseEffectiveMass(a, armA, direction) + InverseEffectiveMass(b, armB, direction);
  if (inverseMass <= 0) return;
  Push(a, armA, gap / inverseMass);
  Push(b, armB, -gap / inverseMass);
}

/// Turns both bodies back when the joint has swung or twisted too far.
void BodyWorld::SolveLimits(BodyJoint& joint) {
  RigidBody &a = *joint.body_, &b = *joint.other;
  // Body `a` has turned by `angle` (radians) around `axis` (world space). Turns both bodies back by what
  // exceeds `maxDegrees`.
  const auto limitAngle = [&](Vec3 axis, float angle, float maxDegrees) {
    const float excess = std::abs(angle) - glm::radians(maxDegrees);
    if (excess <= 0) return;
    const float inverseInertia = InverseEffectiveInertia(a, axis) + InverseEffectiveInertia(b, axis);
    if (inverseInertia <= 0) return;
    const Vec3 moment = axis * (std::copysign(excess, angle) / inverseInertia);
    Turn(a, -moment);
    Turn(b, moment);
  };
  // The rotation that `a` would have without any swing or twist
  const Quat startRotation = b.rotation_ * joint.startRotation_;
  const Vec3 bone = a.rotation_ * Vec3(0, 1, 0), startBone = startRotation * Vec3(0, 1, 0);
  const Vec3 axis = glm::cross(startBone, bone);
  if (const float sine = glm::length(axis); sine > 1e-5f)
    limitAngle(axis / sine, std::atan2(sine, glm::dot(startBone, bone)), joint.swing);
  // The twist is the part of the rotation that turns `a` around its bone. `limitAngle` may have turned both
  // bodies, so compute it from their new rotations.
  const Quat turned = glm::inverse(b.rotation_ * joint.startRotation_) * a.rotation_;
  const float twist = 2 * std::atan2(turned.w < 0 ? -turned.y : turned.y, std::abs(turned.w));
  limitAngle(a.rotation_ * Vec3(0, 1, 0), twist, joint.twist);
}

/// Pushes both ends of the capsule out of the floor, and slows down their sliding by friction.
void BodyWorld::SolveFloorContact(RigidBody& body) {
  if (body.trigger || body.inverseMass_ == 0) return;
  for (const float end : {-0.5f, 0.5f}) {
    const Vec3 endCenter = Vec3(0, end * body.length, 0) - body.centerOfMass;
    const Vec3 arm = body.rotation_ * endCenter - Vec3(0, body.radius, 0);  // to the lowest point
    const float depth = RigidBody::floor - body.position_.y - arm.y;
    if (depth <= 0) continue;
    constexpr Vec3 kUp{0, 1, 0};
    const float pushUp = depth / InverseEffectiveMass(body, arm, kUp);
    Push(body, arm, kUp * pushUp);

    // Friction: find out how far this point of the body has slid since the start of the small step.
    const Vec3 contact = body.position_ + arm;
    const Vec3 oldArm = body.oldRotation_ * (glm::inverse(body.rotation_) * arm);
    Vec3 slide = contact - (body.oldPosition_ + oldArm);
    slide.y = 0;
    const float distance = glm::length(slide);
    if (distance < 1e-8f) continue;
    const Vec3 direction = slide / distance;
    const float pushToStop = distance / InverseEffectiveMass(body, arm, direction);
    Push(body, arm, -direction * std::min(pushToStop, kFriction * pushUp));
  }
}

void BodyWorld::UpdateVelocity(RigidBody& body, float h) {
  if (body.inverseMass_ == 0) return;
  body.velocity = (body.position_ - body.oldPosition_) / h;
  // For a small rotation, x, y and z of the quaternion are half the angles in radians. If w is negative,
  // their signs are reversed.
  const Quat turned = body.rotation_ * glm::inverse(body.oldRotation_);
  body.angularVelocity = Vec3(turned.x, turned.y, turned.z) * ((turned.w < 0 ? -2 : 2) / h);
}

// ---- the components

Vec3 RigidBody::WorldCenterOfMass() const {
  return node().worldPosition() + node().worldRotation() * (center + centerOfMass);
}

void RigidBody::AddForce(Vec3 force, ForceMode mode) {
  switch (mode) {
    case ForceMode::Force:
      force_ += force;
      break;
    case ForceMode::Acceleration:
      force_ += force * mass;
      break;
    case ForceMode::Impulse:
      velocity += force / mass;
      break;
    case ForceMode::VelocityChange:
      velocity += force;
      break;
  }
}

void RigidBody::Enable() {
  BodyWorld::Instance().bodies.push_back(this);
  BodyWorld::Instance().StartSteps();
}

void RigidBody::Disable() { std::erase(BodyWorld::Instance().bodies, this); }

void BodyJoint::Start() {
  body_ = node().get<RigidBody>();
  const auto toBody = [](RigidBody& body, Vec3 world) {
    return glm::inverse(body.node().worldRotation()) * (world - body.WorldCenterOfMass());
  };
  const Vec3 worldAnchor = node().toWorld(anchor);
  point_ = toBody(*body_, worldAnchor);
  otherPoint_ = toBody(*other, worldAnchor);
  startRotation_ = glm::inverse(other->node().worldRotation()) * node().worldRotation();
  BodyWorld::Instance().joints.push_back(Ref<BodyJoint>(this));
}
