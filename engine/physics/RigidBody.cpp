#include "engine/physics/RigidBody.h"

#include "engine/physics/PhysicsWorld.h"

namespace engine {

REGISTER(RigidBody)

void RigidBody::OnEnable() {
  for (Collider* part : object->AllInChildren<Collider>())  // those that were enabled earlier become parts of the body
    if (part->ownObject && !part->body) {
      part->OnDisable();
      part->OnEnable();
    }
  Rebuild();
  PhysicsWorld::Get().Add(*this);
}

void RigidBody::OnDisable() {
  PhysicsWorld::Get().Remove(*this);
  bullet.reset();
}

// The origin of a Bullet body is its centre of mass, so all parts are shifted back by it.
void RigidBody::Rebuild() {
  dirty = false;
  if (bullet && transform->Version() == shownVersion) ShowPose(1);  // PlaceFromTransform() needs the actual pose
  auto newCompound = std::make_unique<btCompoundShape>();
  for (const Collider* part : parts) {
    const mat4 partToBody = glm::inverse(transform->World()) * part->transform->World();
    const quat partRotation = glm::inverse(transform->WorldRotation()) * part->transform->WorldRotation();
    const vec3 partPosition =
        vec3(partToBody[3]) * transform->WorldScale() + partRotation * part->scaled.centre - centreOfMass;
    newCompound->addChildShape(btTransform(ToBullet(partRotation), ToBullet(partPosition)), part->scaled.shape.get());
  }
  btVector3 inertia(0, 0, 0);
  if (!kinematic) {
    const vec3 squared = inertiaSize * inertiaSize;
    if (inertiaSize.x > 0)
      inertia = btVector3(squared.y + squared.z, squared.x + squared.z, squared.x + squared.y) * (mass / 12);
    else if (!parts.empty())
      newCompound->calculateLocalInertia(mass, inertia);
    else
      inertia = btVector3(1, 1, 1) * (mass * 0.1f);
  }
  if (!bullet) {
    bullet = std::make_unique<btRigidBody>(
        btRigidBody::btRigidBodyConstructionInfo(kinematic ? 0 : mass, nullptr, newCompound.get(), inertia));
    bullet->setUserPointer(this);
    bullet->setSleepingThresholds(0.05f, 0.05f);  // m/s, radians per second
    bullet->setFriction(0.2f);                    // multiplied by the friction of the other object
    compound = std::move(newCompound);
  } else {
    const bool inWorld = bullet->isInWorld();
    if (inWorld) PhysicsWorld::Get().Bullet().removeRigidBody(bullet.get());
    bullet->setCollisionShape(newCompound.get());
    compound = std::move(newCompound);  // not earlier, because this frees the body's previous shape
    bullet->setMassProps(kinematic ? 0 : mass, inertia);
    bullet->updateInertiaTensor();
    if (inWorld) PhysicsWorld::Get().Bullet().addRigidBody(bullet.get());
  }
  // Without the callback flag, Bullet wouldn't call AdjustContact() in PhysicsWorld.cpp for this body.
  const int flags = (bullet->getCollisionFlags() & ~btCollisionObject::CF_KINEMATIC_OBJECT) |
                    btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
  bullet->setCollisionFlags(kinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT : flags);
  PlaceFromTransform();
  bullet->activate(true);
}

void RigidBody::PlaceFromTransform() {
  position[0] = position[1] = transform->WorldPosition();
  rotation[0] = rotation[1] = transform->WorldRotation();
  const btTransform pose(ToBullet(rotation[1]), ToBullet(position[1] + rotation[1] * centreOfMass));
  bullet->setWorldTransform(pose);
  bullet->setInterpolationWorldTransform(pose);
  shownVersion = transform->Version();
  if (bullet->isInWorld()) {
    PhysicsWorld::Get().Bullet().updateSingleAabb(bullet.get());
    bullet->activate(true);
  }
}

void RigidBody::ShowPose(float fraction) {
  if (kinematic) return;
  if (fraction == 1)
    transform->SetWorldPose(position[1], rotation[1]);
  else
    transform->SetWorldPose(glm::mix(position[0], position[1], fraction),
                            glm::slerp(rotation[0], rotation[1], fraction));
  shownVersion = transform->Version();
}

void RigidBody::SetKinematic(bool on) {
  if (kinematic == on) return;
  kinematic = on;
  if (bullet) Rebuild();
}

void RigidBody::SetCentreOfMass(vec3 centre) {
  if (glm::distance(centre, centreOfMass) < 0.001f) return;  // ignore rounding errors, which grow far from the origin
  const vec3 velocity = bullet ? VelocityAt(transform->ToWorld(centre)) : vec3(0);
  centreOfMass = centre;
  if (!bullet) return;
  Rebuild();
  SetVelocity(velocity);
}

vec3 RigidBody::Velocity() const { return bullet ? FromBullet(bullet->getLinearVelocity()) : vec3(0); }
vec3 RigidBody::AngularVelocity() const { return bullet ? FromBullet(bullet->getAngularVelocity()) : vec3(0); }
void RigidBody::SetVelocity(vec3 velocity) {
  if (!bullet || kinematic) return;
  bullet->activate(true);
  bullet->setLinearVelocity(ToBullet(velocity));
}
void RigidBody::SetAngularVelocity(vec3 velocity) {
  if (!bullet || kinematic) return;
  bullet->activate(true);
  bullet->setAngularVelocity(ToBullet(velocity));
}
vec3 RigidBody::WorldCentreOfMass() const { return position[1] + rotation[1] * centreOfMass; }
vec3 RigidBody::VelocityAt(vec3 point) const {
  return Velocity() + glm::cross(AngularVelocity(), point - WorldCentreOfMass());
}

void RigidBody::AddForce(vec3 force, ForceMode mode) { AddForceAt(force, WorldCentreOfMass(), mode); }

void RigidBody::AddForceAt(vec3 force, vec3 point, ForceMode mode) {
  if (!bullet || kinematic) return;
  if (mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange) force *= mass;
  const vec3 arm = point - WorldCentreOfMass();
  bullet->activate(true);
  if (mode == ForceMode::Force || mode == ForceMode::Acceleration)
    bullet->applyForce(ToBullet(force), ToBullet(arm));
  else
    bullet->applyImpulse(ToBullet(force), ToBullet(arm));
}

void RigidBody::AddTorque(vec3 torque, ForceMode mode) {
  if (!bullet || kinematic) return;
  bullet->activate(true);
  if (mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange)
    torque = FromBullet(bullet->getInvInertiaTensorWorld().inverse() * ToBullet(torque));
  if (mode == ForceMode::Force || mode == ForceMode::Acceleration)
    bullet->applyTorque(ToBullet(torque));
  else
    bullet->applyTorqueImpulse(ToBullet(torque));
}

void RigidBody::AddRelativeTorque(vec3 torque, ForceMode mode) { AddTorque(rotation[1] * torque, mode); }

void RigidBody::AddExplosion(float force, vec3 centre, float radius, float upwards) {
  const vec3 away = WorldCentreOfMass() - (centre - vec3(0, upwards, 0));
  const float distance = glm::length(WorldCentreOfMass() - centre);
  if (distance >= radius || glm::length(away) < 1e-4f) return;
  AddForce(glm::normalize(away) * force * (1 - distance / radius), ForceMode::Impulse);
}

void RigidBody::IgnoreCollider(const Collider* collider) {
  if (collider)
    ignored.push_back(collider);
  else
    ignored.clear();
  ignoredChanged = true;
}

bool RigidBody::Sleeping() const { return bullet && !bullet->isActive(); }

}  // namespace engine
