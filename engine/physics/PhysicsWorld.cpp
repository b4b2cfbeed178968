#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include "engine/scene/App.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Lifecycle.h"

namespace engine {
namespace {

bool IsTrigger(const btCollisionObject* object) { return !object->hasContactResponse(); }

struct Filter : btOverlapFilterCallback {
  static bool Ignores(const btCollisionObject* body, const btCollisionObject* otherObject) {
    return body->getInternalType() == btCollisionObject::CO_RIGID_BODY &&
           static_cast<const RigidBody*>(body->getUserPointer())->Ignores(otherObject->getUserPointer());
  }
  bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
    const auto* first = static_cast<const btCollisionObject*>(a->m_clientObject);
    const auto* second = static_cast<const btCollisionObject*>(b->m_clientObject);
    if (first->isStaticObject() && second->isStaticObject()) return false;
    if (Ignores(first, second) || Ignores(second, first)) return false;
    if (IsTrigger(first) != IsTrigger(second)) {  // triggers only detect bodies that physics moves, never their own
      const auto [trigger, solid] = IsTrigger(first) ? std::pair(first, second) : std::pair(second, first);
      if (solid->isStaticObject()) return false;
      if (PhysicsWorld::ColliderOf(trigger, -1)->Body() == solid->getUserPointer()) return false;
    }
    return Layers::Collide(first->getUserIndex3(), second->getUserIndex3());
  }
};

// Bullet reports contacts a few centimetres before they happen, and stops bodies that come too fast. A car that passes
// closely above the edge of a mesh, such as a kerb, would hit thin air there. Only the face itself is in its way.
void PassAboveEdges(btManifoldPoint& point, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b) {
  if (point.m_distance1 <= 0 || b.getCollisionShape()->getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) return;
  const auto& triangle = static_cast<const btTriangleShape&>(*b.getCollisionShape());
  btVector3 face;
  triangle.calcNormal(face);
  face = b.getWorldTransform().getBasis() * face;
  const btVector3 corner = b.getWorldTransform() * triangle.getVertexPtr(0);
  if (face.dot(a.getCollisionObject()->getWorldTransform().getOrigin() - corner) < 0) face = -face;
  const float above = face.dot(point.m_normalWorldOnB);
  if (above <= 0) return;
  point.m_normalWorldOnB = face;
  point.m_distance1 *= above;
  point.m_positionWorldOnB = point.m_positionWorldOnA - face * point.m_distance1;
  point.m_localPointB = b.getCollisionObject()->getWorldTransform().invXform(point.m_positionWorldOnB);
}

// A fast body can be deep inside a pole or a wall before the contact is found. The shortest way out may then lead over
// the top, or down through the road. This pushes the body out through the nearest side instead. The way may also lead
// back from where the next piece of a wall begins. Nothing is in the way there, so this removes the contact.
void PushOutSideways(btManifoldPoint& point, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b) {
  const bool aMoves = !a.getCollisionObject()->isStaticObject();
  const float normalSign = aMoves ? 1 : -1;  // the normal points to `a`
  const btCollisionObjectWrapper &moving = aMoves ? a : b, &obstacle = aMoves ? b : a;
  const btCollisionShape& shape = *obstacle.getCollisionShape();
  if (!obstacle.getCollisionObject()->isStaticObject() || shape.getShapeType() != BOX_SHAPE_PROXYTYPE) return;
  const auto* box = static_cast<const BoxCollider*>(PhysicsWorld::ColliderOf(obstacle.getCollisionObject(), -1));
  if (!box) return;  // a Foundation, which objects must leave upwards
  const btTransform& pose = obstacle.getWorldTransform();
  if (std::abs(point.m_normalWorldOnB.y()) < 0.5f) {                    // already pushes sideways
    const btVector3 normal = point.m_normalWorldOnB * pose.getBasis();  // as seen from the box
    if (!box->continues || std::abs(normal.x()) > std::abs(normal.z())) return;
    point.m_distance1 = 100;  // metres, so that it has no effect
  } else {
    const btVector3 half = static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin();
    const btVector3 at = pose.invXform(moving.getCollisionObject()->getWorldTransform().getOrigin());
    if (std::abs(at.y()) > half.y()) return;  // on the box, or below it
    const bool isBeside = std::abs(at.x()) - half.x() > std::abs(at.z()) - half.z();
    const int nearestAxis = isBeside || box->continues ? 0 : 2;
    point.m_normalWorldOnB = pose.getBasis().getColumn(nearestAxis) * std::copysign(1.f, at[nearestAxis] * normalSign);
  }
  point.m_positionWorldOnB = point.m_positionWorldOnA - point.m_normalWorldOnB * point.m_distance1;
  point.m_localPointB = b.getCollisionObject()->getWorldTransform().invXform(point.m_positionWorldOnB);
}

bool AdjustContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                   const btCollisionObjectWrapper* b, int partB, int indexB) {
  btAdjustInternalEdgeContacts(point, b, a, partB, indexB);
  PassAboveEdges(point, *a, *b);
  PushOutSideways(point, *a, *b);
  return true;
}

void SetLayer(btCollisionObject& object, const SceneObject& sceneObject) { object.setUserIndex3(sceneObject.layer); }

template <class Call>
void CallHandlers(SceneObject& object, Handler handler, Call&& call) {
  const auto& components = object.Components();
  for (size_t i = 0; i < components.size(); ++i)
    if (components[i]->Alive() && components[i]->Handles(handler))
      Lifecycle::Guarded(components[i].get(), NameOf(handler), [&] { call(*components[i]); });
}

}  // namespace

PhysicsWorld& PhysicsWorld::Get() {
  static PhysicsWorld* world = new PhysicsWorld;
  return *world;
}

PhysicsWorld::PhysicsWorld() {
  configuration.setConvexConvexMultipointIterations(3, 3);  // flat objects touch the ground with a whole face at once
  world.setForceUpdateAllAabbs(false);
  broadphase.setVelocityPrediction(0.4f);  // enlarges the bounds of moving objects, so that they change less often
  broadphase.m_fupdates = 0;  // percentage of static objects to re-sort in each step: a city doesn't change
  world.getPairCache()->setOverlapFilterCallback(new Filter);
  gContactAddedCallback = AdjustContact;
}

Collider* PhysicsWorld::ColliderOf(const btCollisionObject* object, int child) {
  if (object->getInternalType() != btCollisionObject::CO_RIGID_BODY)
    return static_cast<Collider*>(object->getUserPointer());
  const RigidBody* body = static_cast<RigidBody*>(object->getUserPointer());
  if (body->parts.empty()) return nullptr;
  return body->parts[child >= 0 && size_t(child) < body->parts.size() ? size_t(child) : 0];
}

void PhysicsWorld::Add(Collider& c) {
  c.number = ++lastNumber;
  byNumber[c.number] = &c;
  c.scaled = c.MakeShape(c.transform->WorldScale());
  c.scaled.shape->setUserPointer(&c);
  c.body = c.object->GetInParents<RigidBody>(Inactive::Include);
  if (c.body && !c.isTrigger) {
    if (c.scaled.shape->isConcave() && !c.body->Kinematic())
      LogError("[Physics] {} falls through the ground: the mesh of a moving body has to be convex", c.object->Path());
    c.body->parts.push_back(&c);
    if (c.body->bullet) c.body->dirty = anyDirty = true;
    return;
  }
  c.ownObject = std::make_unique<btCollisionObject>();
  btCollisionObject& object = *c.ownObject;
  object.setCollisionShape(c.scaled.shape.get());
  object.setUserPointer(&c);
  object.setFriction(0.6f);
  SetLayer(object, *c.object);
  int flags = c.body ? btCollisionObject::CF_KINEMATIC_OBJECT : btCollisionObject::CF_STATIC_OBJECT;
  if (c.isTrigger) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
  object.setCollisionFlags(flags);
  object.forceActivationState(c.body ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);  // a body's trigger moves with it
  c.transform->Watch();
  object.setWorldTransform(PoseOf(*c.transform, c.scaled.centre));
  AddToBroadphase(object);
  if (!c.isTrigger) LayFoundation(c);
}

void PhysicsWorld::AddToBroadphase(btCollisionObject& object) {
  // Not added to the world, which goes through all its objects several times per step: only bodies need that. All
  // groups and masks are set, since Filter decides.
  btVector3 low, high;
  object.getCollisionShape()->getAabb(object.getWorldTransform(), low, high);
  object.setBroadphaseHandle(broadphase.createProxy(low, high, object.getCollisionShape()->getShapeType(), &object,
                                                    btBroadphaseProxy::AllFilter, btBroadphaseProxy::AllFilter,
                                                    &dispatcher));
}

void PhysicsWorld::RemoveFromBroadphase(btCollisionObject& object) {
  btBroadphaseProxy* proxy = object.getBroadphaseHandle();
  broadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &dispatcher);
  broadphase.destroyProxy(proxy, &dispatcher);
}

void PhysicsWorld::LayFoundation(const Collider& c) {
  if (!c.scaled.shape->isConcave()) return;
  constexpr float gap = 0.03f, thickness = 1, maxUnevenness = 0.02f;  // metres
  // The fraction of its bounding rectangle that the ground must fill. The ground beside a road is higher, so it does no
  // harm if a road's foundation extends below it.
  const float minFilled = c.object->tag == "Road" ? 0.3f : 0.98f;
  struct Area : btTriangleCallback {
    float area = 0;
    void processTriangle(btVector3* t, int, int) override {
      area += std::abs((t[1] - t[0]).cross(t[2] - t[0]).y()) / 2;
    }
  } ground;
  btVector3 low, high;
  c.scaled.shape->getAabb(btTransform::getIdentity(), low, high);
  const btVector3 margin = btVector3(1, 1, 1) * c.scaled.shape->getMargin();
  low += margin;
  high -= margin;
  const btVector3 size = high - low;
  if (size.y() > maxUnevenness) return;
  static_cast<const btConcaveShape&>(*c.scaled.shape).processAllTriangles(&ground, low - margin, high + margin);
  if (ground.area < minFilled * size.x() * size.z()) return;
  auto& newFoundation = foundations[c.number];
  newFoundation.reset(new Foundation{btBoxShape(btVector3(size.x(), thickness, size.z()) / 2),
                                     (low + high) / 2 - btVector3(0, gap + thickness / 2, 0),
                                     {}});
  btCollisionObject& object = newFoundation->object;
  object.setCollisionShape(&newFoundation->shape);
  object.setUserIndex3(c.ownObject->getUserIndex3());
  object.setFriction(c.ownObject->getFriction());
  object.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT);
  object.forceActivationState(ISLAND_SLEEPING);
  newFoundation->PlaceBelow(*c.ownObject);
  AddToBroadphase(object);
}

void PhysicsWorld::Remove(Collider& c) {
  EndPairsOf(c.number);  // comes first, because Notify() only reaches colliders in `byNumber`
  byNumber.erase(c.number);
  if (c.ownObject) {
    if (const auto foundation = foundations.find(c.number); foundation != foundations.end()) {
      RemoveFromBroadphase(foundation->second->object);
      foundations.erase(foundation);
    }
    RemoveFromBroadphase(*c.ownObject);
    c.ownObject.reset();
  } else if (c.body) {
    std::erase(c.body->parts, &c);
    if (c.body->bullet) c.body->Rebuild();
  }
  c.scaled = {};
}

void PhysicsWorld::Add(RigidBody& body) {
  SetLayer(*body.bullet, *body.object);
  world.addRigidBody(body.bullet.get(), btBroadphaseProxy::AllFilter, btBroadphaseProxy::AllFilter);
  bodies.push_back(&body);
  body.transform->Watch();
}

void PhysicsWorld::Remove(RigidBody& body) {
  world.removeRigidBody(body.bullet.get());
  std::erase(bodies, &body);
}

void PhysicsWorld::FollowTransforms() {
  if (anyDirty)
    for (RigidBody* body : bodies)
      if (body->dirty) body->Rebuild();
  anyDirty = false;
  if (!Transform::AnyMoved()) return;
  for (const Ref<Transform>& moved : Transform::TakeMoved()) {
    if (!moved) continue;
    const uint32_t version = moved->Version();  // also makes sure that the next move is noticed
    for (const auto& component : moved->object->Components()) {
      const Type& type = component->GetType();
      if (type.IsA(Collider::StaticType())) {
        Collider& c = static_cast<Collider&>(*component);
        if (!c.ownObject) continue;
        c.ownObject->setWorldTransform(PoseOf(*c.transform, c.scaled.centre));
        world.updateSingleAabb(c.ownObject.get());
        if (const auto foundation = foundations.find(c.number); foundation != foundations.end()) {
          foundation->second->PlaceBelow(*c.ownObject);
          world.updateSingleAabb(&foundation->second->object);
        }
      } else if (type.IsA(RigidBody::StaticType())) {
        RigidBody& body = static_cast<RigidBody&>(*component);
        if (body.bullet && version != body.shownVersion) body.PlaceFromTransform();
      }
    }
  }
}

void PhysicsWorld::Step() {
  FollowTransforms();
  for (RigidBody* body : bodies) {
    body->velocityBefore = body->Velocity();
    body->spinBefore = body->AngularVelocity();
    body->bullet->setDamping(body->damping, body->angularDamping);
    body->bullet->setGravity(body->useGravity ? ToBullet(Physics::gravity) : btVector3(0, 0, 0));
    const bool layerChanged = body->bullet->getUserIndex3() != body->object->layer;
    if (body->ignoredChanged || layerChanged) {
      body->ignoredChanged = false;
      SetLayer(*body->bullet, *body->object);
      world.refreshBroadphaseProxy(body->bullet.get());
    }
  }
  StepWheels();
  world.stepSimulation(Time::fixedStep, 0);
  for (RigidBody* body : bodies) {
    if (body->kinematic) continue;
    const btVector3 spin = body->bullet->getAngularVelocity();
    if (spin.length() > body->maxAngularVelocity)
      body->bullet->setAngularVelocity(spin.normalized() * body->maxAngularVelocity);
    const btTransform& pose = body->bullet->getWorldTransform();
    body->position[0] = body->position[1];
    body->rotation[0] = body->rotation[1];
    body->rotation[1] = FromBullet(pose.getRotation());
    body->position[1] = FromBullet(pose.getOrigin()) - body->rotation[1] * body->centreOfMass;
    body->ShowPose(1);
  }
  CollectPairs();
}

void PhysicsWorld::ShowPoses(float fraction) {
  for (RigidBody* body : bodies)
    if (body->interpolate && !body->dirty && body->transform->Version() == body->shownVersion) body->ShowPose(fraction);
}

void PhysicsWorld::CollectPairs() {
  touchedBefore.swap(touching);
  touching.clear();
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& m = *dispatcher.getManifoldByIndexInternal(i);
    const bool trigger = IsTrigger(m.getBody0()) || IsTrigger(m.getBody1());
    const float maxGap = trigger ? 0 : 0.02f;  // metres
    for (int k = 0; k < m.getNumContacts(); ++k) {
      const btManifoldPoint& p = m.getContactPoint(k);
      if (p.getDistance() > maxGap) continue;
      const Collider* a = ColliderOf(m.getBody0(), p.m_index0);
      const Collider* b = ColliderOf(m.getBody1(), p.m_index1);
      if (a && b) touching.push_back({std::min(a->number, b->number), std::max(a->number, b->number), trigger});
    }
  }
  std::sort(touching.begin(), touching.end());
  touching.erase(std::unique(touching.begin(), touching.end()), touching.end());
  entering.clear();
  std::set_difference(touching.begin(), touching.end(), touchedBefore.begin(), touchedBefore.end(),
                      std::back_inserter(entering));
}

void PhysicsWorld::RaiseEvents() {
  const std::vector<Pair> now = touching, before = touchedBefore;  // copies, since handlers may disable colliders
  std::vector<Pair> stayed, left;
  std::set_intersection(now.begin(), now.end(), before.begin(), before.end(), std::back_inserter(stayed));
  std::set_difference(before.begin(), before.end(), now.begin(), now.end(), std::back_inserter(left));
  for (const Pair& pair : left) Notify(pair, Handler::TriggerExit, Handler::CollisionExit);
  while (!entering.empty()) {
    const Pair pair = entering.front();
    entering.erase(entering.begin());
    Notify(pair, Handler::TriggerEnter, Handler::CollisionEnter);
  }
  for (const Pair& pair : stayed) Notify(pair, Handler::TriggerStay, Handler::CollisionStay);
}

// Pairs that are still in `entering` end silently, because no handler has been called for them.
void PhysicsWorld::EndPairsOf(uint64_t number) {
  const auto hasNumber = [&](const Pair& pair) { return pair.a == number || pair.b == number; };
  std::vector<Pair> ended;
  for (const Pair& pair : touching)
    if (hasNumber(pair) && !std::ranges::count(entering, pair)) ended.push_back(pair);
  std::erase_if(entering, hasNumber);
  std::erase_if(touching, hasNumber);
  for (const Pair& pair : ended) Notify(pair, Handler::TriggerExit, Handler::CollisionExit);
}

// Calls the handlers on both colliders' objects, and on their bodies' objects.
void PhysicsWorld::Notify(const Pair& pair, Handler trigger, Handler collision) {
  const auto a = byNumber.find(pair.a), b = byNumber.find(pair.b);
  if (a == byNumber.end() || b == byNumber.end()) return;
  const auto notify = [&](Collider& mine, Collider& other) {
    const Handler handler = pair.trigger ? trigger : collision;
    std::optional<Collision> event;
    const auto call = [&](Component& c) {
      if (handler == Handler::TriggerEnter) return c.OnTriggerEnter(other);
      if (handler == Handler::TriggerStay) return c.OnTriggerStay(other);
      if (handler == Handler::TriggerExit) return c.OnTriggerExit(other);
      if (!event) event = Describe(mine, other);
      if (handler == Handler::CollisionEnter) return c.OnCollisionEnter(*event);
      if (handler == Handler::CollisionStay) return c.OnCollisionStay(*event);
      c.OnCollisionExit(*event);
    };
    const Ref<RigidBody> body = mine.body;
    SceneObject& object = *mine.object;
    CallHandlers(object, handler, call);
    if (body && body->object != &object) CallHandlers(*body->object, handler, call);
  };
  Collider &first = *a->second, &second = *b->second;
  notify(first, second);
  if (byNumber.count(pair.a) && byNumber.count(pair.b)) notify(second, first);  // unless a handler has disabled one
}

Collision PhysicsWorld::Describe(Collider& mine, Collider& other) {
  Collision event{.mine = &mine, .other = &other};
  const auto velocity = [](const Collider& c, vec3 at) {  // before they collided
    const RigidBody* body = c.Body();
    return body ? body->velocityBefore + glm::cross(body->spinBefore, at - body->WorldCentreOfMass()) : vec3(0);
  };
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& m = *dispatcher.getManifoldByIndexInternal(i);
    for (int k = 0; k < m.getNumContacts() && event.count < int(std::size(event.contacts)); ++k) {
      const btManifoldPoint& p = m.getContactPoint(k);
      const Collider *a = ColliderOf(m.getBody0(), p.m_index0), *b = ColliderOf(m.getBody1(), p.m_index1);
      const bool sameOrder = a == &mine && b == &other;
      if (!sameOrder && !(a == &other && b == &mine)) continue;
      event.contacts[event.count++] = {FromBullet(p.getPositionWorldOnB()),
                                       FromBullet(p.m_normalWorldOnB) * (sameOrder ? 1.f : -1.f)};
      event.impulse += p.getAppliedImpulse();
    }
  }
  const vec3 at = event.count ? event.contacts[0].point : mine.transform->WorldPosition();
  event.relativeVelocity = velocity(other, at) - velocity(mine, at);
  return event;
}

namespace {

const AtFrame step(FramePhase::Physics, [] { PhysicsWorld::Get().Step(); });
const AtFrame events(FramePhase::PhysicsEvents, [] { PhysicsWorld::Get().RaiseEvents(); });
// Fixed steps work with the actual poses of bodies, the rest of the frame with poses between the last two steps.
const AtFrame showActualPoses(FramePhase::Begin, [] { PhysicsWorld::Get().ShowPoses(1); });
// -100: before the UI looks for what is below the pointer.
const AtFrame showInterpolatedPoses(FramePhase::Input, [] { PhysicsWorld::Get().ShowPoses(Time::betweenSteps); }, -100);

}  // namespace
}  // namespace engine
