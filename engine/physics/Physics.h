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
  vec3 relativeVelocity{0};  // of the other one, as seen from mine
  float impulse = 0;         // newton seconds
  int count = 0;
  Contact contacts[4];
};

struct Hit {
  Collider* collider = nullptr;
  vec3 point{0}, normal{0};
  float distance = 0;
  explicit operator bool() const { return collider; }
};

// Questions about what stands where. Objects that code has moved are found in their new places. No query allocates.
struct Physics {
  static constexpr float anywhere = 1e6f;

  static Hit Ray(vec3 from, vec3 direction, float length = anywhere, uint32_t layers = ~0u, bool triggers = false);
  // All hits, nearest first, as many as fit into `hits`; gives how many that is.
  static int RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits, uint32_t layers = ~0u,
                    bool triggers = false);
  // A moving sphere; colliders that it touches at its start are ignored altogether.
  static Hit Sphere(vec3 from, float radius, vec3 direction, float length, uint32_t layers = ~0u,
                    bool triggers = false);
  // What touches a space, as much as fits into `found`; gives how much that is.
  static int OverlapSphere(vec3 centre, float radius, std::span<Collider*> found, uint32_t layers = ~0u,
                           bool triggers = false);
  static int OverlapBox(vec3 centre, vec3 halfSize, quat rotation, std::span<Collider*> found, uint32_t layers = ~0u,
                        bool triggers = false);  // a mesh counts as the whole box around it

  static inline vec3 gravity{0, -9.81f, 0};
};

// For several questions about one small place: what stands there is looked up once, so their ways must stay inside it.
// For use within one call only.
class Nearby {
 public:
  explicit Nearby(const Bounds& place, uint32_t layers = ~0u, const RigidBody* except = nullptr);
  Hit Ray(vec3 from, vec3 direction, float length) const;  // directions have length 1
  int RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits) const;
  Hit Sphere(vec3 from, float radius, vec3 direction, float length) const;

 private:
  template <class Query>
  void Ask(Query& query, float radius) const;
  static constexpr int most = 64;
  uint32_t layers;
  const RigidBody* except;
  btCollisionObject* objects[most];
  int count = 0;
};

}  // namespace engine
