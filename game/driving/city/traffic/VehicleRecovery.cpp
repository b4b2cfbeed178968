// How a traffic car gets back to its lane: when it is stuck, was pushed off, or has no way to go on.
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/traffic/LogDebug.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

constexpr const char* tracking = "TrackPosition";  // the routine that notices when the car is stuck

// The cost of a way to a node: higher if it is long or leads sideways. None for what lies behind or beside the car.
std::optional<float> CostOf(vec3 way, const Transform& car, float length) {
  constexpr float hardlyAhead = 0.5f;             // cosine to its heading
  constexpr float aside = 0.3f, farAside = 0.7f;  // cosines to its right or left
  constexpr float forBackwards = 10;              // times the cost of a way that leads ahead
  const vec3 direction = ground::Unit(way);
  const float ahead = glm::dot(direction, car.Forward()), side = std::abs(glm::dot(direction, car.Right()));
  if (ahead < TrafficSystemVehicle::liesBehind || (ahead < hardlyAhead && side > farAside)) return std::nullopt;
  const float backwards = ahead < 0 ? forBackwards : 1, turn = side > aside ? side * 2 + 1 : 1;
  return length * backwards * turn;
}

// A car that drives onto a node of the other direction would have to turn round there.
bool LeadsBack(const TrafficSystemNode& node, vec3 forward) {
  const TrafficSystemNode* next = node.m_connectedNodes.empty() ? nullptr : node.m_connectedNodes.front().Get();
  return next && glm::dot(next->transform->WorldPosition() - node.transform->WorldPosition(), forward) < 0;
}

}  // namespace

void TrafficSystemVehicle::Kill() {
  killed = PlayersView::Notices(transform->WorldPosition());
  if (!killed) object->SetActive(false);
}

void TrafficSystemVehicle::GameStarted() {
  StopRoutine(tracking);
  m_hasNotMovedSinceLastCheck = false;
  m_previousPos = vec3(INFINITY);
  Run(TrackPosition(), tracking);
}

Routine TrafficSystemVehicle::TrackPosition() {
  constexpr float hardlyMoved = 2;  // metres in a second
  while (true) {
    const vec3 place = transform->WorldPosition();
    m_hasNotMovedSinceLastCheck = glm::distance(place, m_previousPos) <= hardlyMoved;
    if (!m_hasNotMovedSinceLastCheck) m_previousPos = place;
    co_await Seconds(1);
  }
}

// Whether it should drive but gets nowhere, or has fallen out of the city.
bool TrafficSystemVehicle::IsStuck() const {
  constexpr float drives = 0.5f, groundWithin = 10;  // m/s, metres
  if (m_velocity > drives) return m_hasNotMovedSinceLastCheck;
  if (!m_hasNotMovedSinceLastCheck) return false;
  if (!StopMoving && m_nextNode && !TrafficLight) return true;
  Hit below[4];  // itself among them
  const int count = Physics::RayAll(transform->WorldPosition(), {0, -1, 0}, groundWithin, below);
  const auto isGround = [this](const Hit& hit) { return !m_rigidbody || hit.collider->Body() != m_rigidbody.Get(); };
  return std::none_of(below, below + std::min(count, 4), isGround);
}

// Finding a new lane helps only once at a place: a car that still stands there afterwards is removed.
bool TrafficSystemVehicle::FindsWayOut() {
  constexpr float elsewhere = 10;  // metres
  const vec3 place = transform->WorldPosition();
  if (!m_useNavMeshFallback || glm::distance(place, recoveredAt) < elsewhere) return false;
  recoveredAt = place;
  return TryFindNearestNode();
}

void TrafficSystemVehicle::CheckForStuckAndStop() {
  if (killed) Kill();
  if (IsStuck()) {
    m_stuckDestroyTimer += Time::delta;
    if (!_triedNavMeshRecovery && m_stuckDestroyTimer >= m_stuckDestroyTimerMax / 2) {
      _triedNavMeshRecovery = true;
      if (FindsWayOut()) {
        m_stuckDestroyTimer = 0;
        m_hasNotMovedSinceLastCheck = false;
        return;
      }
    }
    if (m_stuckDestroyTimer >= m_stuckDestroyTimerMax) Kill();
  } else if (IsStopped() && m_enableWaitingDestroyTimer) {
    m_waitingDestroyTimer += Time::delta;
    if (m_waitingDestroyTimer >= m_waitingDestroyTimerMax) {
      if (FindsWayOut()) {
        m_waitingDestroyTimer = 0;
        return;
      }
      Kill();
    }
  } else {
    m_waitingDestroyTimer = m_stuckDestroyTimer = 0;
    _triedNavMeshRecovery = false;
  }
  if (m_useRoadSpeedLimits || m_velocityMax == m_velocityMaxOriginal) return;
  m_returnToOriginalVelocityTimer += Time::delta;
  if (m_returnToOriginalVelocityTimer < m_returnToOriginalVelocityTimerMax) return;
  m_returnToOriginalVelocityTimer = 0;
  m_velocityMax = m_velocityMaxOriginal;
}

// One list for all cars: the roads hardly change.
void TrafficSystemVehicle::CollectNodes() {
  if (!_cachedAllNodes.empty() && Time::now - _lastNodeCacheTime <= NODE_CACHE_DURATION) return;
  _cachedAllNodes.clear();
  for (TrafficSystemNode* node : FindAll<TrafficSystemNode>()) _cachedAllNodes.push_back(node);
  _lastNodeCacheTime = Time::now;
}

bool TrafficSystemVehicle::TryFindNearestNode() {
  constexpr float meshNearCar = 10, meshNearNode = 5;  // metres
  CollectNodes();
  const vec3 place = transform->WorldPosition();
  const std::optional<vec3> start = _cachedAllNodes.empty() ? std::nullopt : Navigation::Nearest(place, meshNearCar);
  if (!start) return false;

  TrafficSystemNode* best = nullptr;
  float least = INFINITY;
  std::vector<vec3> corners;
  for (const auto& node : _cachedAllNodes) {
    if (!node || !node->LeadsOn()) continue;
    const vec3 way = node->transform->WorldPosition() - place;
    if (glm::dot(way, way) > m_navMeshSearchRadius * m_navMeshSearchRadius) continue;
    const std::optional<float> atBest = CostOf(way, *transform, glm::length(way));  // no route is shorter than that
    if (!atBest || *atBest >= least || LeadsBack(*node, transform->Forward())) continue;
    const std::optional<vec3> end = Navigation::Nearest(node->transform->WorldPosition(), meshNearNode);
    if (!end || Navigation::Route(*start, *end, corners) != RouteStatus::Complete) continue;
    if (corners.size() > 2) continue;  // round a corner: the car drives straight to its node
    const float cost = *CostOf(way, *transform, LengthOf(corners));
    if (cost >= least) continue;
    least = cost;
    best = node.Get();
  }
  if (!best) {
    LogDebug("[Traffic NavMesh] {} - NO valid forward-facing nodes found within {}m", object->name,
             m_navMeshSearchRadius);
    return false;
  }
  m_nextNode = best;
  m_nodeToPathToRoute.clear();  // it has left that route
  pass.reset();
  _consecutiveNodeRejections = 0;
  ApplySpeedLimit();
  return true;
}

void TrafficSystemVehicle::RecoverFromRejections() {
  _consecutiveNodeRejections = 0;
  const std::string place = ground::PlaceText(transform->WorldPosition());
  if (++_navMeshFallbackAttempts >= MAX_NAVMESH_FALLBACK_ATTEMPTS) {
    LogDebug(
        "[Traffic KILL] {} - NavMesh fallback limit reached ({}x), car is stuck in bad road segment, killing at "
        "pos={}",
        object->name, MAX_NAVMESH_FALLBACK_ATTEMPTS, place);
    return Kill();
  }
  if (m_useNavMeshFallback && TryFindNearestNode()) return;
  LogDebug("[Traffic KILL] {} - NODE-REJECT max reached, NavMesh failed, killing at pos={}", object->name, place);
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
  m_velocity = rolling = 0;
  if (m_rigidbody) m_rigidbody->useGravity = true;
  UseCrashCollider(true);
}

void TrafficSystemVehicle::CrashOverCheck() {
  // Without a limit it would lean for ever against somebody who stays where he is.
  constexpr float leansFor = 3;  // times the usual wait
  const float wait = m_timetoWaitAfterCrash * (!m_strictCrashCheck && m_crashes >= 1 ? leansFor : 1);
  if (m_timetoWaitAfterCrashTimer < wait) return;
  m_timetoWaitAfterCrashTimer = 0;
  CrashDetected = false;
  if (m_rigidbody) m_rigidbody->useGravity = false;
  UseCrashCollider(false);

  // It rolled on meanwhile: for a node behind it, it would turn round on the spot.
  if (m_nextNode &&
      glm::dot(m_nextNode->transform->WorldPosition() - transform->WorldPosition(), transform->Forward()) < 0)
    TryFindNearestNode();
}

void TrafficSystemVehicle::OnCollisionEnter(Collision& collision) {
  if (m_strictCrashCheck || !IsCollisionHazard(collision.other->object)) return;
  const bool first = !CrashDetected;
  Crashed();
  inTouch.insert(collision.other->Id());
  m_crashes = int(inTouch.size());
  if (m_playHornOnCrash && first) PlaySoundHorn();
}

void TrafficSystemVehicle::OnCollisionExit(Collision& collision) {
  if (m_strictCrashCheck || !inTouch.erase(collision.other->Id())) return;
  m_crashes = int(inTouch.size());
  Crashed();         // begins the wait anew
  CrashOverCheck();  // ends it at once if m_timetoWaitAfterCrash is 0
}

void TrafficSystemVehicle::OnCollisionStay(Collision& collision) {
  if (m_strictCrashCheck && IsCollisionHazard(collision.other->object)) Crashed();
}
void TrafficSystemVehicle::OnTriggerStay(Collider& other) {
  if (m_strictCrashCheck && IsCollisionHazard(other.object)) Crashed();
}
