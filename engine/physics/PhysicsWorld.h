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

// The pose of a collider's shape, whose `centre` has the scale in it already.
inline btTransform PoseOf(const Transform& transform, vec3 centre) {
  const quat turn = transform.WorldRotation();
  return btTransform(ToBullet(turn), ToBullet(transform.WorldPosition() + turn * centre));
}

// The one world of bodies, for the files of this folder.
class PhysicsWorld {
 public:
  static PhysicsWorld& Get();
  btDiscreteDynamicsWorld& Bullet() { return world; }

  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Add(RigidBody& body);
  void Remove(RigidBody& body);
  void FollowTransforms();  // takes over what code has moved since the last call

  void Step();                  // one fixed step
  void RaiseEvents();           // triggers and collisions of that step
  void ShowPoses(float share);  // between the last two steps

  // A collider from what Bullet found: an object and, for a body, the child of its compound. None for a Foundation.
  static Collider* ColliderOf(const btCollisionObject* object, int child);

 private:
  PhysicsWorld();
  struct Pair {  // of colliders in touch, by number, so that a pair can outlast its colliders
    uint64_t a, b;
    bool trigger;
    auto operator<=>(const Pair&) const = default;
  };
  // What lies under a flat piece of ground, whose surface has no thickness: loose things that were pressed through
  // it land here. It belongs to no component, so no question about the world finds it.
  struct Foundation {
    btBoxShape shape;
    btVector3 middle;  // from the collider
    btCollisionObject object;
    void PlaceBelow(const btCollisionObject& ground) {
      object.setWorldTransform(ground.getWorldTransform() * btTransform(btQuaternion::getIdentity(), middle));
    }
  };
  void LayFoundation(const Collider& collider);
  void AddStanding(btCollisionObject& object);
  void RemoveStanding(btCollisionObject& object);
  void CollectPairs();
  void Tell(const Pair& pair, Handler trigger, Handler collision);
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
  std::vector<Pair> touching, before, entering;  // entering: in touch, but nobody has been told yet
  uint64_t lastNumber = 0;
  bool anyDirty = false;  // some body got or lost a part
};

// Work of each fixed step before the bodies move: the wheels.
void StepWheels();

}  // namespace engine
