#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "engine/physics/PhysicsWorld.h"

namespace engine {
namespace {

struct Wanted {
  uint32_t layers = ~0u;
  bool triggers = false;
  const RigidBody* except = nullptr;
  bool operator()(const btCollisionObject& object) const {
    // The index is the layer, see SetLayer() in PhysicsWorld.cpp.
    if (!(layers >> (object.getUserIndex3() & 31) & 1) || (!triggers && !object.hasContactResponse())) return false;
    const auto* component = static_cast<const Component*>(object.getUserPointer());
    return component && component != except && component->Alive();
  }
};

btCollisionObject& ObjectOf(const btBroadphaseProxy* proxy) {
  return *static_cast<btCollisionObject*>(proxy->m_clientObject);
}

btDiscreteDynamicsWorld& UpToDate() {
  PhysicsWorld::Get().FollowTransforms();
  return PhysicsWorld::Get().Bullet();
}

// A body has a shape for each of its colliders.
template <class Query>
void TryShapes(Query& query, const btCollisionObject& object) {
  const btCollisionShape* shape = object.getCollisionShape();
  if (!shape->isCompound()) return query.Try(PhysicsWorld::ColliderOf(&object, -1), *shape, object.getWorldTransform());
  const auto* compound = static_cast<const btCompoundShape*>(shape);
  for (int i = 0; i < compound->getNumChildShapes(); ++i)
    query.Try(PhysicsWorld::ColliderOf(&object, i), *compound->getChildShape(i),
              object.getWorldTransform() * compound->getChildTransform(i));
}

struct AlongRay : btBroadphaseRayCallback {
  AlongRay(vec3 direction, float length) {
    const btVector3 d = ToBullet(direction);
    for (int i = 0; i < 3; ++i) {
      m_rayDirectionInverse[i] = d[i] == 0 ? BT_LARGE_FLOAT : 1 / d[i];
      m_signs[i] = m_rayDirectionInverse[i] < 0;
    }
    m_lambda_max = length;
  }
};

template <class Query>
bool Meets(const Query& query, const btBroadphaseProxy& proxy, float radius) {
  const btVector3 reach(radius, radius, radius), bounds[2] = {proxy.m_aabbMin - reach, proxy.m_aabbMax + reach};
  btScalar nearest = 0;
  return btRayAabb2(ToBullet(query.from), query.m_rayDirectionInverse, query.m_signs, bounds, nearest, 0,
                    query.m_lambda_max);
}

// A short way meets few objects: testing all that stand around it is quicker than following it through the whole city.
constexpr float shortWay = 40, longestWay = 20'000;  // metres

// Asks a query about all objects whose bounds its way meets.
template <class Query>
void AskAlong(Query& query, float radius) {
  btBroadphaseInterface& all = *UpToDate().getBroadphase();
  const btVector3 from = ToBullet(query.from), to = ToBullet(query.from + query.way), reach(radius, radius, radius);
  if (query.m_lambda_max > shortWay) return all.rayTest(from, to, query, -reach, reach);
  struct Around : btBroadphaseAabbCallback {
    Query& query;
    float radius;
    Around(Query& query, float radius) : query(query), radius(radius) {}
    bool process(const btBroadphaseProxy* proxy) override {
      return !Meets(query, *proxy, radius) || query.process(proxy);
    }
  } around(query, radius);
  btVector3 low = from, high = from;
  low.setMin(to);
  high.setMax(to);
  all.aabbTest(low - reach, high + reach, around);
}

struct RayQuery : AlongRay {
  Wanted wanted;
  vec3 from, way;
  float length, farthest = 1;  // share of the way that still counts
  std::span<Hit> hits;
  int count = 0;
  btCollisionObject* asked = nullptr;

  RayQuery(vec3 from, vec3 direction, float length, std::span<Hit> hits)
      : AlongRay(direction, length), from(from), way(direction * length), length(length), hits(hits) {}

  void Add(Collider* collider, float share, vec3 normal) {
    int at = count;
    while (at > 0 && hits[size_t(at - 1)].distance > length * share) --at;
    if (at >= int(hits.size())) return;
    count = std::min(count + 1, int(hits.size()));
    for (int i = count - 1; i > at; --i) hits[size_t(i)] = hits[size_t(i - 1)];
    hits[size_t(at)] = {collider, from + way * share, normal, length * share};
    if (count == int(hits.size())) farthest = hits.back().distance / length;
  }

  void Try(Collider* collider, const btCollisionShape& shape, const btTransform& pose) {
    if (!collider) return;
    if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE)
      return TryBox(collider, static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin(), pose);
    if (shape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE && length <= shortWay)
      return TryTriangles(collider, static_cast<const btConcaveShape&>(shape), pose);
    struct Result : btCollisionWorld::RayResultCallback {
      RayQuery& query;
      Collider* collider;
      Result(RayQuery& query, Collider* collider) : query(query), collider(collider) {
        m_closestHitFraction = query.farthest;
        m_flags |= btTriangleRaycastCallback::kF_UseSubSimplexConvexCastRaytest;
      }
      btScalar addSingleResult(btCollisionWorld::LocalRayResult& r, bool) override {
        query.Add(collider, r.m_hitFraction, FromBullet(r.m_hitNormalLocal));
        return m_closestHitFraction = query.farthest;
      }
    } result(*this, collider);
    btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), ToBullet(from)),
                                    btTransform(btQuaternion::getIdentity(), ToBullet(from + way)), asked, &shape, pose,
                                    result);
  }

  // Most of what stands in a city are boxes. A ray that begins inside a box does not hit it.
  void TryBox(Collider* collider, const btVector3& half, const btTransform& pose) {
    const btVector3 at = pose.invXform(ToBullet(from)), along = ToBullet(way) * pose.getBasis();
    float enter = 0, leave = farthest;
    int side = -1;
    for (int i = 0; i < 3; ++i) {
      if (std::abs(along[i]) < 1e-9f) {
        if (std::abs(at[i]) > half[i]) return;
        continue;
      }
      const float face = std::copysign(half[i], along[i]), in = (-face - at[i]) / along[i];
      if (in > enter) {
        enter = in;
        side = i;
      }
      leave = std::min(leave, (face - at[i]) / along[i]);
    }
    if (side < 0 || enter > leave) return;
    Add(collider, enter, FromBullet(pose.getBasis().getColumn(side)) * (along[side] > 0 ? -1.f : 1.f));
  }

  // Both sides of a triangle count, and so does the edge that it shares with the next one. This looks at all triangles
  // in the box around the ray, which is quick for short ways only.
  void TryTriangles(Collider* collider, const btConcaveShape& mesh, const btTransform& pose) {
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
            to(pose.invXform(ToBullet(query.from + query.way))) {}
      void processTriangle(btVector3* t, int, int) override {
        const btVector3 normal = (t[1] - t[0]).cross(t[2] - t[0]);
        const float before = normal.dot(from - t[0]), after = normal.dot(to - t[0]), share = before / (before - after);
        if (before * after >= 0 || share >= query.farthest) return;
        const btVector3 at = from.lerp(to, share);
        const float edge = -1e-4f * normal.length2();
        for (int i = 0; i < 3; ++i)
          if ((t[i] - at).cross(t[(i + 1) % 3] - at).dot(normal) < edge) return;
        query.Add(collider, share, FromBullet(pose.getBasis() * normal.normalized()) * (before > 0 ? 1.f : -1.f));
      }
    } each(*this, collider, pose);
    btVector3 low = each.from, high = each.from;
    low.setMin(each.to);
    high.setMax(each.to);
    mesh.processAllTriangles(&each, low, high);
  }

  void Ask(btCollisionObject& object) {
    asked = &object;
    TryShapes(*this, object);
  }
  bool process(const btBroadphaseProxy* proxy) override {
    if (wanted(ObjectOf(proxy))) Ask(ObjectOf(proxy));
    return true;
  }
};

// After which share of its way a sphere touches something: 0 at the start, above 1 when it never does. `gapAt` tells
// for each place of its centre how far it can certainly go on.
template <class Gap>
float Touch(vec3 from, vec3 way, Gap&& gapAt) {
  constexpr float touches = 0.0005f;  // metres
  constexpr int mostSteps = 48;       // a sphere that only grazes something comes nearer in ever smaller ones
  const float length = glm::length(way);
  float travelled = 0;
  for (int i = 0; i < mostSteps && travelled <= length; ++i) {
    const float gap = gapAt(from + way * (travelled / length));
    if (gap <= touches) return travelled / length;
    travelled += gap;
  }
  return 2;
}

float SweepTriangle(vec3 from, vec3 way, float radius, const vec3 (&t)[3], vec3& normal) {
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
      const vec3 a = t[i], b = t[(i + 1) % 3], q = Lerp(a, b, ShareOfLeg(p, a, b));
      if (glm::distance(p, q) < glm::distance(p, best)) best = q;
    }
    return best;
  };
  vec3 away{0};
  const float at = Touch(from, way, [&](vec3 p) {
    away = p - nearest(p);
    return glm::length(away) - radius;
  });
  if (at <= 1) normal = glm::length(away) > 1e-6f ? glm::normalize(away) : -way / glm::length(way);
  return at;
}

struct TriangleSweep : btTriangleCallback {
  vec3 from, way, normal{0};
  float radius, best = 2;
  bool overlap = false;
  void processTriangle(btVector3* corners, int, int) override {
    if (overlap) return;
    const vec3 t[3] = {FromBullet(corners[0]), FromBullet(corners[1]), FromBullet(corners[2])};
    vec3 n;
    const float at = SweepTriangle(from, way, radius, t, n);
    if (at == 0) overlap = true;
    if (at < best) {
      best = at;
      normal = n;
    }
  }
};

// In the shape's own space.
float SweepShape(const btCollisionShape& shape, vec3 from, vec3 way, float radius, vec3& normal) {
  if (shape.isConcave()) {
    TriangleSweep sweep;
    sweep.from = from;
    sweep.way = way;
    sweep.radius = radius;
    const vec3 low = glm::min(from, from + way) - radius, high = glm::max(from, from + way) + radius;
    static_cast<const btConcaveShape&>(shape).processAllTriangles(&sweep, ToBullet(low), ToBullet(high));
    normal = sweep.normal;
    return sweep.overlap ? 0 : sweep.best;
  }
  // Round shapes and boxes: the distance from a point to the shape tells how far is free.
  return Touch(from, way, [&](vec3 p) -> float {
    if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) {
      const float d = glm::length(p);
      normal = d > 1e-6f ? p / d : vec3(0, 1, 0);
      return d - static_cast<const btSphereShape&>(shape).getRadius() - radius;
    }
    if (shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
      const auto& capsule = static_cast<const btCapsuleShape&>(shape);
      const vec3 axis = vec3(0, glm::clamp(p.y, -capsule.getHalfHeight(), capsule.getHalfHeight()), 0), d = p - axis;
      normal = glm::length(d) > 1e-6f ? glm::normalize(d) : vec3(1, 0, 0);
      return glm::length(d) - capsule.getRadius() - radius;
    }
    btVector3 low, high;  // a box; any other shape, such as a convex mesh, counts as the box around it
    shape.getAabb(btTransform::getIdentity(), low, high);
    const vec3 inside = Bounds{FromBullet(low), FromBullet(high)}.Nearest(p), d = p - inside;
    normal = glm::length(d) > 1e-6f ? glm::normalize(d) : -way / glm::length(way);
    return glm::length(d) - radius;
  });
}

struct SphereSweep : AlongRay {
  Wanted wanted;
  vec3 from, way;
  float radius, best = 1;
  Hit hit;

  SphereSweep(vec3 from, float radius, vec3 direction, float length)
      : AlongRay(direction, length), from(from), way(direction * length), radius(radius) {}
  void Try(Collider* collider, const btCollisionShape& shape, const btTransform& pose) {
    if (!collider) return;
    const btTransform inverse = pose.inverse();
    vec3 normal;
    const float at = SweepShape(shape, FromBullet(inverse * ToBullet(from)),
                                FromBullet(inverse.getBasis() * ToBullet(way)), radius, normal);
    if (at <= 0 || at >= best) return;
    best = at;
    normal = FromBullet(pose.getBasis() * ToBullet(normal));
    const vec3 centre = from + way * at;
    hit = {collider, centre - normal * radius, normal, glm::length(way) * at};
  }
  void Ask(const btCollisionObject& object) { TryShapes(*this, object); }
  bool process(const btBroadphaseProxy* proxy) override {
    if (wanted(ObjectOf(proxy))) Ask(ObjectOf(proxy));
    return true;
  }
};

// What touches a sphere or, where `half` is not 0, a box. `radius` does not widen the box.
struct Overlaps : btBroadphaseAabbCallback {
  Wanted wanted;
  btTransform box;
  vec3 half;
  float radius;
  std::span<Collider*> found;
  int count = 0;

  void Try(Collider* collider, const btCollisionShape& shape, const btTransform& pose) {
    if (!collider || count >= int(found.size())) return;
    bool touches = false;
    if (half == vec3(0)) {
      vec3 normal;
      const btTransform inverse = pose.inverse();
      const vec3 anyWay(0, 1e-3f, 0);  // only its start counts
      touches = SweepShape(shape, FromBullet(inverse * box.getOrigin()), anyWay, radius, normal) == 0;
    } else {  // against the shape's bounds along the box's own axes, which are wide for a turned shape and for a mesh
      btVector3 low, high;
      shape.getAabb(box.inverse() * pose, low, high);
      touches = low.x() <= half.x && high.x() >= -half.x && low.y() <= half.y && high.y() >= -half.y &&
                low.z() <= half.z && high.z() >= -half.z;
    }
    if (touches) found[size_t(count++)] = collider;
  }
  bool process(const btBroadphaseProxy* proxy) override {
    const btCollisionObject& object = ObjectOf(proxy);
    if (wanted(object)) TryShapes(*this, object);
    return true;
  }
};

}  // namespace

int Physics::RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits, uint32_t layers, bool triggers) {
  if (hits.empty() || glm::dot(direction, direction) < 1e-12f) return 0;
  RayQuery query(from, glm::normalize(direction), std::min(length, longestWay), hits);
  query.wanted = {layers, triggers};
  AskAlong(query, 0);
  return query.count;
}

Hit Physics::Ray(vec3 from, vec3 direction, float length, uint32_t layers, bool triggers) {
  Hit hit;
  RayAll(from, direction, length, {&hit, 1}, layers, triggers);
  return hit;
}

Hit Physics::Sphere(vec3 from, float radius, vec3 direction, float length, uint32_t layers, bool triggers) {
  if (glm::dot(direction, direction) < 1e-12f || length <= 0) return {};
  SphereSweep sweep(from, radius, glm::normalize(direction), std::min(length, longestWay));
  sweep.wanted = {layers, triggers};
  AskAlong(sweep, radius);
  return sweep.hit;
}

Nearby::Nearby(const Bounds& place, uint32_t layers, const RigidBody* except) : layers(layers), except(except) {
  struct Find : btBroadphaseAabbCallback {
    Wanted wanted;
    Nearby& nearby;
    Find(Wanted wanted, Nearby& nearby) : wanted(wanted), nearby(nearby) {}
    bool process(const btBroadphaseProxy* proxy) override {
      if (wanted(ObjectOf(proxy)) && nearby.count++ < most) nearby.objects[nearby.count - 1] = &ObjectOf(proxy);
      return true;
    }
  } find({layers, false, except}, *this);
  UpToDate().getBroadphase()->aabbTest(ToBullet(place.low), ToBullet(place.high), find);
}

template <class Query>
void Nearby::Ask(Query& query, float radius) const {
  if (count > most) {  // too many to remember
    query.wanted = {layers, false, except};
    return AskAlong(query, radius);
  }
  for (int i = 0; i < count; ++i)
    if (Meets(query, *objects[i]->getBroadphaseHandle(), radius)) query.Ask(*objects[i]);
}

int Nearby::RayAll(vec3 from, vec3 direction, float length, std::span<Hit> hits) const {
  RayQuery query(from, direction, length, hits);
  Ask(query, 0);
  return query.count;
}

Hit Nearby::Sphere(vec3 from, float radius, vec3 direction, float length) const {
  SphereSweep sweep(from, radius, direction, length);
  Ask(sweep, radius);
  return sweep.hit;
}

Hit Nearby::Ray(vec3 from, vec3 direction, float length) const {
  Hit hit;
  RayAll(from, direction, length, {&hit, 1});
  return hit;
}

int Physics::OverlapSphere(vec3 centre, float radius, std::span<Collider*> found, uint32_t layers, bool triggers) {
  Overlaps overlaps;
  overlaps.wanted = {layers, triggers};
  overlaps.radius = radius;
  overlaps.half = vec3(0);
  overlaps.found = found;
  overlaps.box = btTransform(btQuaternion::getIdentity(), ToBullet(centre));
  UpToDate().getBroadphase()->aabbTest(ToBullet(centre - radius), ToBullet(centre + radius), overlaps);
  return overlaps.count;
}

int Physics::OverlapBox(vec3 centre, vec3 halfSize, quat rotation, std::span<Collider*> found, uint32_t layers,
                        bool triggers) {
  Overlaps overlaps;
  overlaps.wanted = {layers, triggers};
  overlaps.radius = 0;
  overlaps.half = halfSize;
  overlaps.found = found;
  overlaps.box = btTransform(ToBullet(rotation), ToBullet(centre));
  const mat3 m = glm::mat3_cast(rotation);
  const vec3 reach = glm::abs(m[0]) * halfSize.x + glm::abs(m[1]) * halfSize.y + glm::abs(m[2]) * halfSize.z;
  UpToDate().getBroadphase()->aabbTest(ToBullet(centre - reach), ToBullet(centre + reach), overlaps);
  return overlaps.count;
}

}  // namespace engine
