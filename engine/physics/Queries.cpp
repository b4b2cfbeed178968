#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "engine/physics/PhysicsWorld.h"

namespace engine {
namespace {

struct QueryFilter {
  uint32_t layers = ~0u;
  bool triggers = false;
  const RigidBody* ignoredBody = nullptr;
  bool operator()(const btCollisionObject& object) const {
    const bool inLayers = layers >> (object.getUserIndex3() & 31) & 1;  // see SetLayer() in PhysicsWorld.cpp
    if (!inLayers || (!triggers && !object.hasContactResponse())) return false;
    const auto* component = static_cast<const Component*>(object.getUserPointer());
    return component && component != ignoredBody && component->Alive();
  }
};

btCollisionObject& ObjectOf(const btBroadphaseProxy* proxy) {
  return *static_cast<btCollisionObject*>(proxy->m_clientObject);
}

btDiscreteDynamicsWorld& UpdatedWorld() {
  PhysicsWorld::Get().FollowTransforms();
  return PhysicsWorld::Get().Bullet();
}

// A body has a shape for each of its colliders.
template <class Query>
void TestShapes(Query& query, const btCollisionObject& object) {
  const btCollisionShape* shape = object.getCollisionShape();
  if (!shape->isCompound())
    return query.TestShape(PhysicsWorld::ColliderOf(&object, -1), *shape, object.getWorldTransform());
  const auto* compound = static_cast<const btCompoundShape*>(shape);
  for (int i = 0; i < compound->getNumChildShapes(); ++i)
    query.TestShape(PhysicsWorld::ColliderOf(&object, i), *compound->getChildShape(i),
                    object.getWorldTransform() * compound->getChildTransform(i));
}

struct BroadphaseRay : btBroadphaseRayCallback {
  BroadphaseRay(vec3 direction, float length) {
    const btVector3 d = ToBullet(direction);
    for (int i = 0; i < 3; ++i) {
      m_rayDirectionInverse[i] = d[i] == 0 ? BT_LARGE_FLOAT : 1 / d[i];
      m_signs[i] = m_rayDirectionInverse[i] < 0;
    }
    m_lambda_max = length;
  }
};

template <class Query>
bool IntersectsBounds(const Query& query, const btBroadphaseProxy& proxy, float radius) {
  const btVector3 reach(radius, radius, radius), bounds[2] = {proxy.m_aabbMin - reach, proxy.m_aabbMax + reach};
  btScalar nearest = 0;
  return btRayAabb2(ToBullet(query.from), query.m_rayDirectionInverse, query.m_signs, bounds, nearest, 0,
                    query.m_lambda_max);
}

// Few objects are near a short ray. Testing all of them is faster than tracing the ray through the broadphase of the
// whole city.
constexpr float shortRay = 40;         // metres
constexpr float maxDistance = 20'000;  // metres; longer queries are shortened to this

// Tests a query against all objects whose bounds it hits.
template <class Query>
void TestAlong(Query& query, float radius) {
  btBroadphaseInterface& broadphase = *UpdatedWorld().getBroadphase();
  const btVector3 from = ToBullet(query.from), to = ToBullet(query.from + query.delta), reach(radius, radius, radius);
  if (query.m_lambda_max > shortRay) return broadphase.rayTest(from, to, query, -reach, reach);
  struct Around : btBroadphaseAabbCallback {
    Query& query;
    float radius;
    Around(Query& query, float radius) : query(query), radius(radius) {}
    bool process(const btBroadphaseProxy* proxy) override {
      if (IntersectsBounds(query, *proxy, radius)) query.process(proxy);
      return true;
    }
  } around(query, radius);
  btVector3 low = from, high = from;
  low.setMin(to);
  high.setMax(to);
  broadphase.aabbTest(low - reach, high + reach, around);
}

struct RayQuery : BroadphaseRay {
  QueryFilter filter;
  vec3 from, delta;
  float length, maxFraction = 1;  // hits beyond this fraction of the ray are ignored
  std::span<Hit> hits;
  int count = 0;
  btCollisionObject* tested = nullptr;

  RayQuery(vec3 from, vec3 direction, float length, std::span<Hit> hits)
      : BroadphaseRay(direction, length), from(from), delta(direction * length), length(length), hits(hits) {}

  // Keeps the hits sorted by distance. If there is no room, the furthest one is dropped.
  void Add(Collider* collider, float fraction, vec3 normal) {
    int index = count;
    while (index > 0 && hits[index - 1].distance > length * fraction) --index;
    if (index >= int(hits.size())) return;
    count = std::min(count + 1, int(hits.size()));
    for (int i = count - 1; i > index; --i) hits[i] = hits[i - 1];
    hits[index] = {collider, from + delta * fraction, normal, length * fraction};
    if (count == int(hits.size())) maxFraction = hits.back().distance / length;
  }

  void TestShape(Collider* collider, const btCollisionShape& shape, const btTransform& pose) {
    if (!collider) return;
    if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE)
      return TestBox(collider, static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin(), pose);
    if (shape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE && length <= shortRay)
      return TestTriangles(collider, static_cast<const btConcaveShape&>(shape), pose);
    struct Result : btCollisionWorld::RayResultCallback {
      RayQuery& query;
      Collider* collider;
      Result(RayQuery& query, Collider* collider) : query(query), collider(collider) {
        m_closestHitFraction = query.maxFraction;
        m_flags |= btTriangleRaycastCallback::kF_UseSubSimplexConvexCastRaytest;
      }
      btScalar addSingleResult(btCollisionWorld::LocalRayResult& r, bool) override {
        query.Add(collider, r.m_hitFraction, FromBullet(r.m_hitNormalLocal));
        return m_closestHitFraction = query.maxFraction;
      }
    } result(*this, collider);
    btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), ToBullet(from)),
                                    btTransform(btQuaternion::getIdentity(), ToBullet(from + delta)), tested, &shape,
                                    pose, result);
  }

  // Most objects in a city are boxes, so they have their own fast test. A ray that starts inside a box doesn't hit it.
  void TestBox(Collider* collider, const btVector3& half, const btTransform& pose) {
    const btVector3 at = pose.invXform(ToBullet(from)), along = ToBullet(delta) * pose.getBasis();
    float enter = 0, leave = maxFraction;
    int side = -1;
    for (int i = 0; i < 3; ++i) {
      if (std::abs(along[i]) < 1e-9f) {
        if (std::abs(at[i]) > half[i]) return;
        continue;
      }
      const float face = std::copysign(half[i], along[i]), sideEntry = (-face - at[i]) / along[i];
      if (sideEntry > enter) {
        enter = sideEntry;
        side = i;
      }
      leave = std::min(leave, (face - at[i]) / along[i]);
    }
    if (side < 0 || enter > leave) return;
    Add(collider, enter, FromBullet(pose.getBasis().getColumn(side)) * (along[side] > 0 ? -1.f : 1.f));
  }

  // Hits both sides of a triangle, and never slips through the edge between two triangles. Tests all triangles in the
  // bounding box of the ray, which is only fast for short rays.
  void TestTriangles(Collider* collider, const btConcaveShape& mesh, const btTransform& pose) {
    struct EachTriangle : btTriangleCallback {
      RayQuery& query;
      Collider* collider;
      const btTransform& pose;
      btVector3 from, to;
      EachTriangle(RayQuery& query, Collider* collider, const btTransform& pose)
          : query(query),
            collider(collider),
            pose(pose),
            from(pose.invXform(ToBullet(query.from))),
            to(pose.invXform(ToBullet(query.from + query.delta))) {}
      void processTriangle(btVector3* t, int, int) override {
        const btVector3 normal = (t[1] - t[0]).cross(t[2] - t[0]);
        const float before = normal.dot(from - t[0]), after = normal.dot(to - t[0]),
                    fraction = before / (before - after);
        if (before * after >= 0 || fraction >= query.maxFraction) return;
        const btVector3 at = from.lerp(to, fraction);
        const float minInside = -1e-4f * normal.length2();
        for (int i = 0; i < 3; ++i)
          if ((t[i] - at).cross(t[(i + 1) % 3] - at).dot(normal) < minInside) return;
        query.Add(collider, fraction, FromBullet(pose.getBasis() * normal.normalized()) * (before > 0 ? 1.f : -1.f));
      }
    } each(*this, collider, pose);
    btVector3 low = each.from, high = each.from;
    low.setMin(each.to);
    high.setMax(each.to);
    mesh.processAllTriangles(&each, low, high);
  }

  void Test(btCollisionObject& object) {
    tested = &object;
    TestShapes(*this, object);
  }
  bool process(const btBroadphaseProxy* proxy) override {
    if (filter(ObjectOf(proxy))) Test(ObjectOf(proxy));
    return true;
  }
};

// Returns the time of impact of a moving sphere, as a fraction of its path: 0 if it touches something at the start,
// above 1 if it never does. `gapAt` returns how far the sphere can safely move from a position.
template <class Gap>
float TimeOfImpact(vec3 from, vec3 delta, Gap&& gapAt) {
  constexpr float contactGap = 0.0005f;  // metres
  constexpr int maxSteps = 48;  // a sphere that only grazes something approaches it in smaller and smaller steps
  const float length = glm::length(delta);
  float travelled = 0;
  for (int i = 0; i < maxSteps && travelled <= length; ++i) {
    const float gap = gapAt(from + delta * (travelled / length));
    if (gap <= contactGap) return travelled / length;
    travelled += gap;
  }
  return 2;
}

float SweepTriangle(vec3 from, vec3 delta, float radius, const vec3 (&t)[3], vec3& normal) {
  const auto nearest = [&](vec3 p) {
    const vec3 ab = t[1] - t[0], ac = t[2] - t[0], n = glm::cross(ab, ac);
    const float area = glm::dot(n, n);
    if (area > 1e-12f) {
      const vec3 ap = p - t[0];
      const float v = glm::dot(glm::cross(ap, ac), n) / area, w = glm::dot(glm::cross(ab, ap), n) / area;
      if (v >= 0 && w >= 0 && v + w <= 1) return t[0] + ab * v + ac * w;
    }
    vec3 best = t[0];
    for (int i = 0; i < 3; ++i) {
      const vec3 a = t[i], b = t[(i + 1) % 3], q = Lerp(a, b, FractionAlong(p, a, b));
      if (glm::distance(p, q) < glm::distance(p, best)) best = q;
    }
    return best;
  };
  vec3 away{0};
  const float at = TimeOfImpact(from, delta, [&](vec3 p) {
    away = p - nearest(p);
    return glm::length(away) - radius;
  });
  if (at <= 1) normal = glm::length(away) > 1e-6f ? glm::normalize(away) : -delta / glm::length(delta);
  return at;
}

struct TriangleSweep : btTriangleCallback {
  vec3 from, delta, normal{0};
  float radius, best = 2;
  void processTriangle(btVector3* corners, int, int) override {
    if (best == 0) return;  // touches a triangle at the start
    const vec3 t[3] = {FromBullet(corners[0]), FromBullet(corners[1]), FromBullet(corners[2])};
    vec3 n;
    const float at = SweepTriangle(from, delta, radius, t, n);
    if (at < best) {
      best = at;
      normal = n;
    }
  }
};

// Returns the time of impact, and the surface's normal there. All vectors are in the shape's local space.
float SweepShape(const btCollisionShape& shape, vec3 from, vec3 delta, float radius, vec3& normal) {
  if (shape.isConcave()) {
    TriangleSweep sweep;
    sweep.from = from;
    sweep.delta = delta;
    sweep.radius = radius;
    const vec3 low = glm::min(from, from + delta) - radius, high = glm::max(from, from + delta) + radius;
    static_cast<const btConcaveShape&>(shape).processAllTriangles(&sweep, ToBullet(low), ToBullet(high));
    normal = sweep.normal;
    return sweep.best;
  }
  // For spheres, capsules and boxes, the distance from a point to the shape is how far the sphere can safely move.
  return TimeOfImpact(from, delta, [&](vec3 p) -> float {
    if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) {
      const float d = glm::length(p);
      normal = d > 1e-6f ? p / d : vec3(0, 1, 0);
      return d - static_cast<const btSphereShape&>(shape).getRadius() - radius;
    }
    if (shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
      const auto& capsule = static_cast<const btCapsuleShape&>(shape);
      const vec3 onAxis(0, glm::clamp(p.y, -capsule.getHalfHeight(), capsule.getHalfHeight()), 0), d = p - onAxis;
      normal = glm::length(d) > 1e-6f ? glm::normalize(d) : vec3(1, 0, 0);
      return glm::length(d) - capsule.getRadius() - radius;
    }
    btVector3 low, high;  // a box; any other shape, such as a convex mesh, counts as its bounding box
    shape.getAabb(btTransform::getIdentity(), low, high);
    const vec3 inside = Bounds{FromBullet(low), FromBullet(high)}.Nearest(p), d = p - inside;
    normal = glm::length(d) > 1e-6f ? glm::normalize(d) : -delta / glm::length(delta);
    return glm::length(d) - radius;
  });
}

struct SphereSweep : BroadphaseRay {
  QueryFilter filter;
  vec3 from, delta;
  float radius, best = 1;
  Hit hit;

  SphereSweep(vec3 from, float radius, vec3 direction, float length)
      : BroadphaseRay(direction, length), from(from), delta(direction * length), radius(radius) {}
  void TestShape(Collider* collider, const btCollisionShape& shape, const btTransform& pose) {
    if (!collider) return;
    const btTransform inverse = pose.inverse();
    vec3 normal;
    const float at = SweepShape(shape, FromBullet(inverse * ToBullet(from)),
                                FromBullet(inverse.getBasis() * ToBullet(delta)), radius, normal);
    if (at <= 0 || at >= best) return;  // 0: touches it at the start
    best = at;
    normal = FromBullet(pose.getBasis() * ToBullet(normal));
    const vec3 centre = from + delta * at;
    hit = {collider, centre - normal * radius, normal, glm::length(delta) * at};
  }
  void Test(const btCollisionObject& object) { TestShapes(*this, object); }
  bool process(const btBroadphaseProxy* proxy) override {
    if (filter(ObjectOf(proxy))) Test(ObjectOf(proxy));
    return true;
  }
};

// Finds the colliders that touch a sphere, or a box if `half` isn't 0.
struct Overlaps : btBroadphaseAabbCallback {
  QueryFilter filter;
  btTransform box;  // only its origin counts for a sphere
  vec3 half;
  float radius;  // of the sphere
  std::span<Collider*> found;
  int count = 0;

  void TestShape(Collider* collider, const btCollisionShape& shape, const btTransform& pose) {
    if (!collider || count >= int(found.size())) return;
    bool touches = false;
    if (half == vec3(0)) {
      vec3 normal;
      const btTransform inverse = pose.inverse();
      const vec3 anyDelta(0, 1e-3f, 0);  // only the start of the path matters
      touches = SweepShape(shape, FromBullet(inverse * box.getOrigin()), anyDelta, radius, normal) == 0;
    } else {  // compares bounds along the box's own axes, which are too large for rotated shapes and for meshes
      btVector3 low, high;
      shape.getAabb(box.inverse() * pose, low, high);
      touches = low.x() <= half.x && high.x() >= -half.x && low.y() <= half.y && high.y() >= -half.y &&
                low.z() <= half.z && high.z() >= -half.z;
    }
    if (touches) found[count++] = collider;
  }
  bool process(const btBroadphaseProxy* proxy) override {
    const btCollisionObject& object = ObjectOf(proxy);
    if (filter(object)) TestShapes(*this, object);
    return true;
  }
};

}  // namespace

int Physics::RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits, uint32_t layers, bool triggers) {
  if (hits.empty() || glm::dot(direction, direction) < 1e-12f) return 0;
  RayQuery query(from, glm::normalize(direction), std::min(length, maxDistance), hits);
  query.filter = {layers, triggers};
  TestAlong(query, 0);
  return query.count;
}

Hit Physics::Ray(vec3 from, vec3 direction, float length, uint32_t layers, bool triggers) {
  Hit hit;
  RayAll(from, direction, length, {&hit, 1}, layers, triggers);
  return hit;
}

Hit Physics::Sphere(vec3 from, float radius, vec3 direction, float length, uint32_t layers, bool triggers) {
  if (glm::dot(direction, direction) < 1e-12f || length <= 0) return {};
  SphereSweep sweep(from, radius, glm::normalize(direction), std::min(length, maxDistance));
  sweep.filter = {layers, triggers};
  TestAlong(sweep, radius);
  return sweep.hit;
}

Nearby::Nearby(const Bounds& region, uint32_t layers, const RigidBody* ignoredBody)
    : layers(layers), ignoredBody(ignoredBody) {
  struct Find : btBroadphaseAabbCallback {
    QueryFilter filter;
    Nearby& nearby;
    Find(QueryFilter filter, Nearby& nearby) : filter(filter), nearby(nearby) {}
    bool process(const btBroadphaseProxy* proxy) override {
      if (!filter(ObjectOf(proxy))) return true;
      if (nearby.count < maxObjects) nearby.objects[nearby.count] = &ObjectOf(proxy);
      ++nearby.count;
      return true;
    }
  } find({layers, false, ignoredBody}, *this);
  UpdatedWorld().getBroadphase()->aabbTest(ToBullet(region.low), ToBullet(region.high), find);
}

template <class Query>
void Nearby::Test(Query& query, float radius) const {
  if (count > maxObjects) {  // too many to store
    query.filter = {layers, false, ignoredBody};
    return TestAlong(query, radius);
  }
  for (int i = 0; i < count; ++i)
    if (IntersectsBounds(query, *objects[i]->getBroadphaseHandle(), radius)) query.Test(*objects[i]);
}

int Nearby::RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits) const {
  RayQuery query(from, direction, length, hits);
  Test(query, 0);
  return query.count;
}

Hit Nearby::Sphere(vec3 from, float radius, vec3 direction, float length) const {
  SphereSweep sweep(from, radius, direction, length);
  Test(sweep, radius);
  return sweep.hit;
}

Hit Nearby::Ray(vec3 from, vec3 direction, float length) const {
  Hit hit;
  RayAll(from, direction, length, {&hit, 1});
  return hit;
}

int Physics::OverlapSphere(vec3 centre, float radius, std::span<Collider*> found, uint32_t layers, bool triggers) {
  Overlaps overlaps;
  overlaps.filter = {layers, triggers};
  overlaps.radius = radius;
  overlaps.half = vec3(0);
  overlaps.found = found;
  overlaps.box = btTransform(btQuaternion::getIdentity(), ToBullet(centre));
  UpdatedWorld().getBroadphase()->aabbTest(ToBullet(centre - radius), ToBullet(centre + radius), overlaps);
  return overlaps.count;
}

int Physics::OverlapBox(vec3 centre, vec3 halfSize, quat rotation, std::span<Collider*> found, uint32_t layers,
                        bool triggers) {
  Overlaps overlaps;
  overlaps.filter = {layers, triggers};
  overlaps.radius = 0;
  overlaps.half = halfSize;
  overlaps.found = found;
  overlaps.box = btTransform(ToBullet(rotation), ToBullet(centre));
  const mat3 m = glm::mat3_cast(rotation);
  const vec3 reach = glm::abs(m[0]) * halfSize.x + glm::abs(m[1]) * halfSize.y + glm::abs(m[2]) * halfSize.z;
  UpdatedWorld().getBroadphase()->aabbTest(ToBullet(centre - reach), ToBullet(centre + reach), overlaps);
  return overlaps.count;
}

}  // namespace engine
