// How a traffic car returns to its lane after it got stuck, was pushed off the road, or has no node to drive to.
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/traffic/LogDebug.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

constexpr const char* tracking = "TrackPosition";  // the routine that checks whether the car is stuck

// The cost of driving to a node: higher if it is far away or to the side. Empty if it is behind or beside the car.
std::optional<float> CostOf(vec3 offset, const Transform& car, float routeLength) {
  constexpr float minAhead = 0.5f, minSide = 0.3f, farSide = 0.7f;  // cosines to the car's forward and side axes
  constexpr float backwardsFactor = 10;
  const vec3 direction = ground::Unit(offset);
  const float ahead = glm::dot(direction, car.Forward()), side = std::abs(glm::dot(direction, car.Right()));
  const bool isBehind = ahead < TrafficSystemVehicle::behindCosine;
  const bool isBeside = ahead < minAhead && side > farSide;
  if (isBehind || isBeside) return std::nullopt;
  const float backwards = ahead < 0 ? backwardsFactor : 1, turn = side > minSide ? side * 2 + 1 : 1;
  return routeLength * backwards * turn;
}

// Whether a node belongs to a lane in the opposite direction, where the car would have to turn round.
bool LeadsBack(const TrafficSystemNode& node, vec3 forward) {
  const TrafficSystemNode* next = node.m_connectedNodes.empty() ? nullptr : node.m_connectedNodes.front().Get();
  return next && glm::dot(next->transform->WorldPosition() - node.transform->WorldPosition(), forward) < 0;
}

}  // namespace

void TrafficSystemVehicle::Kill() {
  killPending = PlayersView::WouldNotice(transform->WorldPosition());
  if (!killPending) object->SetActive(false);
}

void TrafficSystemVehicle::GameStarted() {
  StopRoutine(tracking);
  m_hasNotMovedSinceLastCheck = false;
  m_previousPos = vec3(INFINITY);
  Run(TrackPosition(), tracking);
}

Routine TrafficSystemVehicle::TrackPosition() {
  constexpr float minProgress = 2;  // metres from one check to the next
  while (true) {
    const vec3 position = transform->WorldPosition();
    m_hasNotMovedSinceLastCheck = glm::distance(position, m_previousPos) <= minProgress;
    if (!m_hasNotMovedSinceLastCheck) m_previousPos = position;
    co_await Seconds(1);
  }
}

// Whether the car should be driving but makes no progress, or has fallen out of the city.
bool TrafficSystemVehicle::IsStuck() const {
  constexpr float movingSpeed = 0.5f, maxDrop = 10;  // m/s, metres
  if (m_velocity > movingSpeed) return m_hasNotMovedSinceLastCheck;
  if (!m_hasNotMovedSinceLastCheck) return false;
  if (!StopMoving && m_nextNode && !TrafficLight) return true;
  Hit below[4];  // its own colliders among them
  const int count = Physics::RayAll(transform->WorldPosition(), {0, -1, 0}, maxDrop, below);
  const auto isGround = [this](const Hit& hit) { return !m_rigidbody || hit.collider->Body() != m_rigidbody.Get(); };
  return std::none_of(below, below + count, isGround);
}

// Finding a new lane only helps once at the same position: a car that still stands there afterwards is removed.
bool TrafficSystemVehicle::TryRecover() {
  constexpr float samePosition = 10;  // metres
  const vec3 position = transform->WorldPosition();
  if (!m_useNavMeshFallback || glm::distance(position, recoveredAt) < samePosition) return false;
  recoveredAt = position;
  return TryFindNearestNode();
}

void TrafficSystemVehicle::CheckForStuckAndStop() {
  if (killPending) Kill();
  if (IsStuck()) {
    m_stuckDestroyTimer += Time::delta;
    if (!_triedNavMeshRecovery && m_stuckDestroyTimer >= m_stuckDestroyTimerMax / 2) {
      _triedNavMeshRecovery = true;
      if (TryRecover()) {
        m_stuckDestroyTimer = 0;
        m_hasNotMovedSinceLastCheck = false;
        return;
      }
    }
    if (m_stuckDestroyTimer >= m_stuckDestroyTimerMax) Kill();
  } else if (IsStopped() && m_enableWaitingDestroyTimer) {
    m_waitingDestroyTimer += Time::delta;
    if (m_waitingDestroyTimer >= m_waitingDestroyTimerMax) {
      if (TryRecover()) {
        m_waitingDestroyTimer = 0;
        return;
      }
      Kill();
    }
  } else {
    m_waitingDestroyTimer = m_stuckDestroyTimer = 0;
    _triedNavMeshRecovery = false;
  }

  // Some time after the top speed was changed, the car returns to its usual one.
  if (m_useRoadSpeedLimits || m_velocityMax == m_velocityMaxOriginal) return;
  m_returnToOriginalVelocityTimer += Time::delta;
  if (m_returnToOriginalVelocityTimer < m_returnToOriginalVelocityTimerMax) return;
  m_returnToOriginalVelocityTimer = 0;
  m_velocityMax = m_velocityMaxOriginal;
}

// One list for all cars, since the roads hardly ever change.
void TrafficSystemVehicle::CollectNodes() {
  if (!_cachedAllNodes.empty() && Time::now - _lastNodeCacheTime <= NODE_CACHE_DURATION) return;
  _cachedAllNodes.clear();
  for (TrafficSystemNode* node : FindAll<TrafficSystemNode>()) _cachedAllNodes.push_back(node);
  _lastNodeCacheTime = Time::now;
}

bool TrafficSystemVehicle::TryFindNearestNode() {
  constexpr float meshNearCar = 10, meshNearNode = 5;  // metres
  CollectNodes();
  const vec3 position = transform->WorldPosition();
  const std::optional<vec3> start = _cachedAllNodes.empty() ? std::nullopt : Navigation::Nearest(position, meshNearCar);
  if (!start) return false;

  TrafficSystemNode* best = nullptr;
  float lowestCost = INFINITY;
  std::vector<vec3> corners;
  for (const auto& node : _cachedAllNodes) {
    if (!node || !node->LeadsOn()) continue;
    const vec3 offset = node->transform->WorldPosition() - position;
    if (glm::dot(offset, offset) > m_navMeshSearchRadius * m_navMeshSearchRadius) continue;
    // The lowest possible cost, since no route is shorter than the straight line.
    const std::optional<float> minCost = CostOf(offset, *transform, glm::length(offset));
    if (!minCost || *minCost >= lowestCost || LeadsBack(*node, transform->Forward())) continue;
    const std::optional<vec3> end = Navigation::Nearest(node->transform->WorldPosition(), meshNearNode);
    if (!end || Navigation::Route(*start, *end, corners) != RouteStatus::Complete) continue;
    if (corners.size() > 2) continue;  // around a corner, but the car drives straight to its node
    const float cost = *CostOf(offset, *transform, LengthOf(corners));
    if (cost >= lowestCost) continue;
    lowestCost = cost;
    best = node.Get();
  }
  if (!best) {
    LogDebug("[Traffic NavMesh] {} - NO valid forward-facing nodes found within {}m", object->name,
             m_navMeshSearchRadius);
    return false;
  }
  m_nextNode = best;
  m_nodeToPathToRoute.clear();  // no longer valid
  pass.reset();
  _consecutiveNodeRejections = 0;
  ApplySpeedLimit();
  return true;
}

void TrafficSystemVehicle::RecoverFromRejections() {
  _consecutiveNodeRejections = 0;
  const std::string position = ground::PositionText(transform->WorldPosition());
  if (++_navMeshFallbackAttempts >= MAX_NAVMESH_FALLBACK_ATTEMPTS) {
    LogDebug(
        "[Traffic KILL] {} - NavMesh fallback limit reached ({}x), car is stuck in bad road segment, killing at "
        "pos={}",
        object->name, MAX_NAVMESH_FALLBACK_ATTEMPTS, position);
    return Kill();
  }
  if (m_useNavMeshFallback && TryFindNearestNode()) return;
  LogDebug("[Traffic KILL] {} - NODE-REJECT max reached, NavMesh failed, killing at pos={}", object->name, position);
  Kill();
}

bool TrafficSystemVehicle::IsCollisionHazard(const SceneObject* obj) {
  return obj && (obj->GetInParents<PedestrianObject>() || obj->GetInParents<VKX_CarControllerV3>());
}

void TrafficSystemVehicle::UseCrashCollider(bool crashed) {
  if (!m_colliderOnCrash) return;
  m_colliderOnCrash->SetEnabled(crashed);
  if (m_collider) m_collider->SetEnabled(!crashed);
}

void TrafficSystemVehicle::Crashed() {
  CrashDetected = true;
  pass.reset();
  m_timetoWaitAfterCrashTimer = 0;
  m_velocity = bodySpeed = 0;
  if (m_rigidbody) m_rigidbody->useGravity = true;
  UseCrashCollider(true);
}

void TrafficSystemVehicle::CrashOverCheck() {
  // A crash lasts longer while the car still touches a pedestrian or another car. But it always ends, because they may
  // never move away.
  constexpr float contactFactor = 3;  // times the usual wait
  const float wait = m_timetoWaitAfterCrash * (!m_strictCrashCheck && m_crashes >= 1 ? contactFactor : 1);
  if (m_timetoWaitAfterCrashTimer < wait) return;
  m_timetoWaitAfterCrashTimer = 0;
  CrashDetected = false;
  if (m_rigidbody) m_rigidbody->useGravity = false;
  UseCrashCollider(false);

  // The car has rolled on. If the node is behind it now, it would turn round on the spot.
  const vec3 forward = transform->Forward();
  if (m_nextNode && glm::dot(m_nextNode->transform->WorldPosition() - transform->WorldPosition(), forward) < 0)
    TryFindNearestNode();
  // If the car was turned round, it now drives away from its traffic light.
  if (TrafficLight && glm::dot(TrafficLight->transform->Forward(), forward) < 0) TrafficLight = nullptr;
}

void TrafficSystemVehicle::OnCollisionEnter(Collision& collision) {
  if (m_strictCrashCheck || !IsCollisionHazard(collision.other->object)) return;
  const bool first = !CrashDetected;
  Crashed();
  contacts.insert(collision.other->Id());
  m_crashes = int(contacts.size());
  if (m_playHornOnCrash && first) PlaySoundHorn();
}

void TrafficSystemVehicle::OnCollisionExit(Collision& collision) {
  if (m_strictCrashCheck || !contacts.erase(collision.other->Id())) return;
  m_crashes = int(contacts.size());
  Crashed();         // restarts the timer
  CrashOverCheck();  // ends the crash at once if m_timetoWaitAfterCrash is 0
}

void TrafficSystemVehicle::OnCollisionStay(Collision& collision) {
  if (m_strictCrashCheck && IsCollisionHazard(collision.other->object)) Crashed();
}
void TrafficSystemVehicle::OnTriggerStay(Collider& other) {
  if (m_strictCrashCheck && IsCollisionHazard(other.object)) Crashed();
}
