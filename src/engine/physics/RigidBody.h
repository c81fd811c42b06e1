#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

enum class ForceMode { Force, Impulse, VelocityChange, Acceleration };

/// A capsule along its node's y axis that falls, rolls on the floor and hangs on joints. The body moves its
/// node; a kinematic body follows its node instead. Units are metres, kilograms and seconds.
class RigidBody : public Component {
 public:
  FIELDS(Component, mass, radius, length, center, centerOfMass, kinematic, trigger)
  float mass = 1;
  float radius = 0.1f, length = 0;  ///< length between the centres of the round ends; 0: a ball
  Vec3 center{0}, centerOfMass{0};  ///< in the node's space; `centerOfMass` is relative to `center`
  bool kinematic = false;
  bool trigger = false;  ///< passes through the floor
  Vec3 velocity{0}, angularVelocity{0};

  void AddForce(Vec3 force, ForceMode mode = ForceMode::Force);
  void AddTorque(Vec3 torque) { torque_ += torque; }
  Vec3 WorldCenterOfMass() const;

  void Enable() override;
  void Disable() override;

  static inline Vec3 gravity{0, -9.81f, 0};
  static inline float floor = 0;  ///< height of the floor, world space

 private:
  friend class BodyWorld;
  friend class BodyJoint;
  Vec3 force_{0}, torque_{0};
  // only valid during a step
  Vec3 position_{0}, oldPosition_{0};  // the centre of mass
  Quat rotation_{1, 0, 0, 0}, oldRotation_{1, 0, 0, 0};
  float inverseMass_ = 0;  // 1 / mass; 0 for a kinematic body
  Vec3 inertia_{1};
};

/// Joins this body to another body at a point. Limits how far this body can swing and twist away from its
/// pose at the start.
class BodyJoint : public Component {
 public:
  FIELDS(Component, other, anchor, swing, twist)
  Ref<RigidBody> other;
  Vec3 anchor{0};                ///< the joint's point in this node's space
  float swing = 60, twist = 30;  ///< largest angles, degrees

  void Start() override;

 private:
  friend class BodyWorld;
  bool IsActive() const { return body_->active() && other->active(); }
  Ref<RigidBody> body_;
  Vec3 point_{0}, otherPoint_{0};   // the anchor in the space of each body, relative to its centre of mass
  Quat startRotation_{1, 0, 0, 0};  // rotation of this body at the start, relative to the other body
};
