#pragma once
#include <btBulletCollisionCommon.h>
#include <btBulletDynamicsCommon.h>

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"

namespace engine {

inline btVector3 ToBullet(vec3 v) { return {v.x, v.y, v.z}; }
inline vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline btQuaternion ToBullet(quat q) { return {q.x, q.y, q.z, q.w}; }
inline quat FromBullet(const btQuaternion& q) { return quat(q.w(), q.x(), q.y(), q.z()); }

// The pose of a collider's shape. `centre` has to be scaled already.
inline btTransform PoseOf(const Transform& transform, vec3 centre) {
  const quat turn = transform.WorldRotation();
  return btTransform(ToBullet(turn), ToBullet(transform.WorldPosition() + turn * centre));
}

// The physics simulation, for the files in this folder.
class PhysicsWorld {
 public:
  static PhysicsWorld& Get();
  btDiscreteDynamicsWorld& Bullet() { return world; }

  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Add(RigidBody& body);
  void Remove(RigidBody& body);
  void FollowTransforms();  // applies what code has moved since the last call

  void Step();                     // one fixed step
  void RaiseEvents();              // for triggers and collisions of that step
  void ShowPoses(float fraction);  // interpolates between the last two steps

  // The collider behind a Bullet object; null for a Foundation. `child`: its index in a body's shape, else ignored.
  static Collider* ColliderOf(const btCollisionObject* object, int child);

 private:
  PhysicsWorld();
  struct Pair {  // two touching colliders, by number, because a pair can outlive its colliders
    uint64_t a, b;
    bool trigger;
    auto operator<=>(const Pair&) const = default;
  };
  // A box below flat ground. It catches loose objects that are pressed through the ground, whose surface has no
  // thickness. It belongs to no component, so queries never find it.
  struct Foundation {
    btBoxShape shape;
    btVector3 middle;  // relative to the collider
    btCollisionObject object;
    void PlaceBelow(const btCollisionObject& ground) {
      object.setWorldTransform(ground.getWorldTransform() * btTransform(btQuaternion::getIdentity(), middle));
    }
  };
  void LayFoundation(const Collider& collider);  // if it is flat ground
  void AddToBroadphase(btCollisionObject& object);
  void RemoveFromBroadphase(btCollisionObject& object);
  void CollectPairs();
  void Notify(const Pair& pair, Handler trigger, Handler collision);
  void EndPairsOf(uint64_t number);
  Collision Describe(Collider& mine, Collider& other);

  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
  std::vector<RigidBody*> bodies;
  std::unordered_map<uint64_t, Collider*> byNumber;
  std::unordered_map<uint64_t, std::unique_ptr<Foundation>> foundations;  // by their collider's number
  std::vector<Pair> touching, touchedBefore, entering;  // `entering`: new pairs, whose handlers haven't been called yet
  uint64_t lastNumber = 0;
  bool anyDirty = false;  // some body has a new collider, and has to be rebuilt
};

// Runs in each fixed step, before the bodies move.
void StepWheels();

}  // namespace engine
