#pragma once
#include "engine/physics/Collider.h"

class btRigidBody;
class btCompoundShape;

namespace engine {

enum class ForceMode { Force, Acceleration, Impulse, VelocityChange };

// A body that is moved by physics. Its shape consists of the colliders of its object and of all objects below that in
// the hierarchy, except for triggers. While the body is disabled or kinematic, velocities and forces are ignored.
class RigidBody : public Component {
 public:
  // In kilograms. Changes to this and to `inertiaSize` only take effect once the body is rebuilt, for example when it
  // is enabled again.
  float mass = 1;
  float damping = 0, angularDamping = 0.05f;
  float maxAngularVelocity = 7;  // radians per second
  bool useGravity = true, interpolate = true;
  vec3 inertiaSize{0};  // size of a box with the same inertia; 0: calculated from the colliders

  bool Kinematic() const { return kinematic; }  // moved only by its transform
  void SetKinematic(bool on);
  vec3 CentreOfMass() const { return centreOfMass; }  // in the object's space
  void SetCentreOfMass(vec3 centre);

  vec3 Velocity() const;
  void SetVelocity(vec3 velocity);
  vec3 AngularVelocity() const;  // radians per second about each axis; positive y turns right
  void SetAngularVelocity(vec3 velocity);
  void Halt() {
    SetVelocity(vec3(0));
    SetAngularVelocity(vec3(0));
  }
  vec3 VelocityAt(vec3 worldPoint) const;
  vec3 WorldCentreOfMass() const;

  void AddForce(vec3 force, ForceMode mode = ForceMode::Force);
  void AddForceAt(vec3 force, vec3 worldPoint, ForceMode mode = ForceMode::Force);
  void AddTorque(vec3 torque, ForceMode mode = ForceMode::Force);
  void AddRelativeTorque(vec3 torque, ForceMode mode = ForceMode::Force);
  // Pushes as if `centre` were `upwards` metres lower.
  void AddExplosion(float force, vec3 centre, float radius, float upwards);
  bool Sleeping() const;
  // Lets the body pass through a collider that isn't a part of another body. Null: it collides with everything again.
  void IgnoreCollider(const Collider* collider);
  bool Ignores(const void* collider) const { return std::ranges::find(ignored, collider) != ignored.end(); }

  void OnEnable() override;
  void OnDisable() override;

  MEMBERS(RigidBody, Component, mass, damping, angularDamping, maxAngularVelocity, useGravity, interpolate, inertiaSize,
          Kinematic, CentreOfMass)

  btRigidBody* Bullet() const { return bullet.get(); }

 private:
  friend class PhysicsWorld;
  friend class Collider;
  void Rebuild();                 // shape, mass and pose
  void PlaceFromTransform();      // moves the body to its object
  void ShowPose(float fraction);  // moves the object to the body's pose, interpolated between the last two steps
  bool kinematic = false;
  bool dirty = false;           // a collider has been added, so the body has to be rebuilt
  bool ignoredChanged = false;  // `ignored` has changed since the last step
  vec3 centreOfMass{0};
  std::vector<Collider*> parts;      // the colliders that form its shape, in the order of the compound's children
  std::vector<const void*> ignored;  // only for comparisons, since they may have been destroyed
  std::unique_ptr<btRigidBody> bullet;
  std::unique_ptr<btCompoundShape> compound;
  vec3 position[2] = {vec3(0), vec3(0)};  // before and after the last step
  quat rotation[2] = {quat(1, 0, 0, 0), quat(1, 0, 0, 0)};
  vec3 velocityBefore{0}, spinBefore{0};  // before the last step
  uint32_t shownVersion = 0;              // version of the transform when physics last set or read it
};

}  // namespace engine
