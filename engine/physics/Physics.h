#pragma once
#include <span>

#include "engine/physics/Collider.h"

namespace engine {

struct Contact {
  vec3 point, normal;  // the normal points to Collision::mine
};

struct Collision {
  Collider* mine = nullptr;
  Collider* other = nullptr;
  vec3 relativeVelocity{0};  // of `other`, relative to `mine`
  float impulse = 0;         // newton seconds
  int count = 0;             // of contacts
  Contact contacts[4];
};

struct Hit {
  Collider* collider = nullptr;
  vec3 point{0}, normal{0};
  float distance = 0;
  explicit operator bool() const { return collider; }
};

// Queries about the colliders in the world. Objects that code has just moved are found at their new positions. Queries
// allocate no memory.
struct Physics {
  static constexpr float unlimited = 1e6f;

  static Hit Ray(vec3 from, vec3 direction, float length = unlimited, uint32_t layers = ~0u, bool triggers = false);
  // Finds the nearest hits, as many as fit into `hits`, and sorts them by distance. Returns their number.
  static int RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits, uint32_t layers = ~0u,
                    bool triggers = false);
  // Sweeps a sphere. Ignores colliders that it already touches at the start.
  static Hit Sphere(vec3 from, float radius, vec3 direction, float length, uint32_t layers = ~0u,
                    bool triggers = false);
  // Finds colliders that touch a volume, as many as fit into `found`. Returns their number.
  static int OverlapSphere(vec3 centre, float radius, std::span<Collider*> found, uint32_t layers = ~0u,
                           bool triggers = false);
  static int OverlapBox(vec3 centre, vec3 halfSize, quat rotation, std::span<Collider*> found, uint32_t layers = ~0u,
                        bool triggers = false);  // a mesh counts as its bounding box

  static inline vec3 gravity{0, -9.81f, 0};
};

// Runs several queries in a small area. The colliders there are looked up only once, so rays and sweeps must not leave
// the area. Only use it as a local variable, since colliders may be destroyed later.
class Nearby {
 public:
  explicit Nearby(const Bounds& region, uint32_t layers = ~0u, const RigidBody* ignoredBody = nullptr);
  Hit Ray(vec3 from, vec3 direction, float length) const;  // directions must be normalised
  int RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits) const;
  Hit Sphere(vec3 from, float radius, vec3 direction, float length) const;

 private:
  template <class Query>
  void Test(Query& query, float radius) const;
  static constexpr int maxObjects = 64;
  uint32_t layers;
  const RigidBody* ignoredBody;
  btCollisionObject* objects[maxObjects];
  int count = 0;  // above maxObjects: not all of them could be stored
};

}  // namespace engine
