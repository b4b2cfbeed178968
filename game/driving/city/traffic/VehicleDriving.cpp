// How a traffic car drives along its lane.
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/traffic/LogDebug.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/vehicles/kit/VKX_Light.h"

REGISTER(TrafficSystemVehicle)

void TrafficSystemVehicle::OnCreate() {
  RegisterTrafficAgent();
  TrafficSystem* traffic = TrafficSystem::Instance();
  if (traffic) traffic->RegisterVehicle(this);
  if (!m_audioSource)
    if (SoundSource* source = Get<SoundSource>()) {
      m_audioSource = source;
      Run(InitPlaySoundEngine());
    }
  UseCrashCollider(false);
  m_trafficLightCoolDown = m_trafficLightCoolDownMax + 1;
  m_trafficLightYellowEnterDuration = Random::Range(0.1f, 0.5f);
  if (traffic) object->SetParent(traffic->object);
}

void TrafficSystemVehicle::OnEnable() { OnStart(); }

// Each time it is activated, the car gets a slightly different speed.
void TrafficSystemVehicle::OnStart() {
  if (const TrafficSystem* traffic = TrafficSystem::Instance()) {
    m_speedVariation = Random::Range(0.f, traffic->m_globalSpeedVariation);
    m_lanePosVariation = Random::Range(-traffic->m_globalLanePosVariation, traffic->m_globalLanePosVariation);
  }
  WatchAllVehicles();
  m_velocityMaxOriginal = m_velocityMax + m_speedVariation;
  if (m_useNodeToPathToOnStart && m_nodeToPathTo) CalculatePathToTake(m_nodeToPathTo.Get());
}

void TrafficSystemVehicle::OnDestroy() {
  UnregisterTrafficAgent();
  if (TrafficSystem* traffic = TrafficSystem::Instance())
    std::erase_if(traffic->m_spawnedVehicles, [&](const auto& vehicle) { return !vehicle; });
}

void TrafficSystemVehicle::RegisterTrafficAgent() {
  if (auto* manager = TrafficAgentUpdateManager::Instance()) manager->AddAgent(this);
}
void TrafficSystemVehicle::UnregisterTrafficAgent() {
  if (auto* manager = TrafficAgentUpdateManager::Instance()) manager->RemoveAgent(this);
}

void TrafficSystemVehicle::PlaceOn(TrafficSystemNode& node, std::vector<Ref<TrafficSystemNode>> route) {
  const vec3 position = node.transform->WorldPosition() - m_offsetPosVal;
  quat heading = FromEuler({0, ToEuler(node.transform->WorldRotation()).y, 0});
  TrafficSystemNode* next = route.empty() ? node.GetNextNode(*this, false) : route.front().Get();
  m_nodeToPathToRouteIndex = route.empty() ? 0 : 1;
  m_nodeToPathToRoute = std::move(route);
  if (next) {
    const vec3 offset = Flat(next->transform->WorldPosition() - position);
    if (glm::dot(offset, offset) > 0.01f) heading = LookRotation(glm::normalize(offset));
  }
  transform->SetWorldPose(position, heading);
  m_nextNode = next ? next : &node;
  side = node.m_driveSide;
  m_velocity = bodySpeed = 0;
  if (const TrafficSystem* traffic = TrafficSystem::Instance())
    m_velocityMax = Random::Range(traffic->m_randVehicleVelocityMin, traffic->m_randVehicleVelocityMax);
  StopMoving = WaitingForTraffic = CrashDetected = killPending = false;
  UseCrashCollider(false);
  m_crashes = 0;
  pass.reset();
  heldUp = 0;
  recoveredAt = vec3(INFINITY);
  contacts.clear();
  VehicleHit = VehicleInSights = nullptr;
  TrafficLight = nullptr;
  m_trafficLightCoolDown = m_trafficLightCoolDownMax + 1;
  m_stuckDestroyTimer = m_waitingDestroyTimer = 0;
  if (m_rigidbody) {
    m_rigidbody->useGravity = false;
    m_rigidbody->Halt();
  }
  vehicleState = VehicleState::Moving;
  object->SetActive(true);
}

void TrafficSystemVehicle::CommonUpdate() {
  if (m_calculatingPathToTake) return;
  const float previousSpeed = bodySpeed;
  Drive();
  RollToStop();
  ShowLamps(bodySpeed < previousSpeed || (StopMoving && IsStopped()));
}

// Shows the brake lights and, at night, front and rear lights, as on drivable cars.
void TrafficSystemVehicle::ShowLamps(bool braking) {
  if (!body) return;
  const bool night = View::environment.lamps;
  const float rearLights = night ? VKX_Light::rearLamps : 0;
  body->values0.w = night ? VKX_Light::frontLamps : 0;
  body->values1.x =
      MoveTowards(body->values1.x, braking ? VKX_Light::brakeLamps : rearLights, VKX_Light::lampsChange * Time::delta);
}

void TrafficSystemVehicle::Drive() {
  m_waitTimer += Time::delta;
  if (!TrafficLight) m_trafficLightCoolDown += Time::delta;
  if (CrashDetected) {
    m_timetoWaitAfterCrashTimer += Time::delta;
    CrashOverCheck();
  }
  CheckForStuckAndStop();  // uses StopMoving of the last update: a car in a queue isn't stuck
  const bool isPausing = VehicleHit && m_waitTimer < m_waitTime;
  StopMoving = isPausing || WaitingForTraffic;
  if (isPausing) return;

  if (m_nextNode) CheckAhead();
  const bool isWayFree = PassWhenHeldUp();
  if (!isWayFree) StopMoving = true;
  if (!CrashDetected) {
    if (!StopMoving && TrafficLight) MoveThroughIntersection();
    if (!StopMoving && m_nextNode) return MoveToNextNode();
    if (StopMoving) StartBraking();
  }
  const bool hasNode = m_nextNode || (m_useNavMeshFallback && TryFindNearestNode());
  if (hasNode || !m_killOnEmptyPath) return;
  LogDebug("Vehicle Destroyed - No path node (NavMesh fallback failed)");
  Kill();
}

// Returns the fraction of its top speed that the car may drive. Close behind another car, it also takes over that car's
// top speed.
float TrafficSystemVehicle::AdaptToCarAhead() {
  constexpr float standoffDistance = 8;  // metres; if they are closer, cars that face each other both stop
  constexpr float yieldFactor = 0.3f;    // fraction of its speed
  constexpr bool onlyStationary = false;
  VehicleInSights = CanSeeVehicleViaRay(onlyStationary);
  if (!VehicleInSights) {
    _headOnStuckTimer = 0;
    return 1;
  }
  const TrafficSystemVehicle& other = *VehicleInSights;
  const float distance = glm::distance(transform->WorldPosition(), other.transform->WorldPosition());
  const float fraction = Clamp01(distance / m_vehicleCheckDistRay);
  const bool headOn = other.VehicleInSights == this;
  const bool yields = object->Id() < other.object->Id();  // arbitrary, but only one of the two does
  if (headOn && distance < standoffDistance) return ResolveStandoff(other, yields);
  _headOnStuckTimer = 0;
  if (headOn) return yields ? fraction * yieldFactor : fraction;
  if (fraction < m_vehicleCheckDistRayMimicSpeedThreshold) m_velocityMax = other.m_velocityMax;
  return fraction;
}

// Two cars that face each other both stop. Then one of them drives on if there is room beside the other; otherwise one
// is removed. Returns the fraction of its top speed that this one may drive.
float TrafficSystemVehicle::ResolveStandoff(const TrafficSystemVehicle& other, bool yields) {
  constexpr float hesitation = 1.5f;   // seconds until a car drives on
  constexpr float room = 2.2f;         // metres to the side that it needs for that
  constexpr float creepFactor = 0.4f;  // fraction of its speed
  _headOnStuckTimer += Time::delta;
  const float beside = glm::dot(other.transform->WorldPosition() - transform->WorldPosition(), transform->Right());
  if (!yields && _headOnStuckTimer > hesitation && std::abs(beside) > room) return creepFactor;
  StopMoving = true;
  if (yields && _headOnStuckTimer > HEAD_ON_STUCK_TIMEOUT) {
    LogDebug("[Traffic KILL] {} - HEAD-ON deadlock timeout, killing to resolve", object->name);
    Kill();
  }
  return 0;
}

void TrafficSystemVehicle::MoveToNextNode() {
  const float speedFraction = AdaptToCarAhead(), dt = Time::delta;
  if (!object->Active()) return;  // just removed by Kill()
  if (StopMoving) return StartBraking();

  m_velocity = std::max(m_velocity, bodySpeed);  // the body hasn't stopped yet
  if (Accelerate) m_velocity += speedFraction * m_accelerationRate * dt;
  const float wanted = speedFraction * m_velocityMax;
  if (wanted <= m_velocity)
    m_velocity = wanted;
  else  // close behind another car, this is more than it has just gained
    m_velocity -= m_accelerationRate * m_decelerationPercentage * dt;
  m_velocity = VehicleHit ? VehicleHit->m_velocity
                          : std::clamp(m_velocity, m_velocityMin, std::max(m_velocityMin, m_velocityMax));

  // `m_velocity` may drop within one step, but the body brakes gradually.
  constexpr float maxBraking = 9;  // m/s²
  bodySpeed = std::max(m_velocity, bodySpeed - maxBraking * dt);
  Advance(bodySpeed);
}

// Moves towards the next node, and continues with the one after it as soon as it is reached.
void TrafficSystemVehicle::Advance(float speed) {
  constexpr float passingSpeed = 5;  // m/s
  // Metres. A node this close behind the car counts as reached, since the car would have to turn round for it.
  constexpr float missedWithin = 5;
  const float dt = Time::delta;
  if (pass) speed = std::min(speed, passingSpeed);
  const vec3 node = m_nextNode->transform->WorldPosition() + vec3(m_lanePosVariation, 0, m_lanePosVariation);
  const vec3 target = pass ? ContinuePass() : node;
  const vec3 offset = target - (transform->WorldPosition() + m_offsetPosVal), direction = ground::Unit(offset);
  SpinWheels(speed);

  // The slower the car, the faster it turns: at a standstill three times as fast as at full speed.
  const float fraction = m_velocityMax != 0 ? Clamp01(speed / m_velocityMax) : 1;
  const float sharpness = 1.5f - fraction;
  quat heading = transform->WorldRotation();
  if (glm::dot(Flat(direction), Flat(direction)) > 0.001f) {
    const quat wanted = LookRotation(Flat(direction));
    const float angle = glm::degrees(2 * std::acos(std::min(std::abs(glm::dot(heading, wanted)), 1.f)));
    const float maxAngle = m_rotationSpeed * sharpness * 45 * dt;
    heading = angle <= maxAngle ? wanted : glm::slerp(heading, wanted, maxAngle / angle);
  }
  const vec3 angles = ToEuler(heading);
  constexpr float maxTilt = 5;  // degrees
  if (std::abs(DeltaAngle(angles.x, 0)) > maxTilt || std::abs(DeltaAngle(angles.z, 0)) > maxTilt)
    heading = FromEuler({0, angles.y, 0});
  transform->SetWorldRotation(heading);

  if (m_rigidbody) {
    m_rigidbody->SetAngularVelocity(vec3(0));
    m_rigidbody->SetVelocity(direction * speed);
  } else {
    if (m_collider || Get<Collider>())
      LogWarning(
          "Traffic System Warning -> VehicleBase has a collider. You should think about moving the object with a "
          "rigidbody instead.");
    transform->SetWorldPosition(transform->WorldPosition() + direction * speed * dt);
  }
  const float remaining = glm::length(offset);
  const bool missed = remaining < missedWithin && glm::dot(direction, transform->Forward()) < 0;
  if (!pass && (remaining < m_nextNodeThreshold || missed)) SetNextNode(m_nextNode->GetNextNode(*this, true));
}

void TrafficSystemVehicle::SpinWheels(float speed) const {
  if (m_wheelAxis == AxisType::NONE) return;
  const vec3 axis(m_wheelAxis == AxisType::X, m_wheelAxis == AxisType::Y, m_wheelAxis == AxisType::Z);
  const quat turn = glm::angleAxis(glm::radians(m_wheelRotMultiplier * speed), axis);
  for (const auto* wheels : {&m_wheelsFront, &m_wheelsRear})
    for (const auto& wheel : *wheels)
      if (wheel) wheel->SetRotation(wheel->Rotation() * turn);
}

void TrafficSystemVehicle::Stop() {
  m_velocity = bodySpeed = 0;
  if (m_rigidbody) m_rigidbody->Halt();
}

// Counts as stopped from now on, but the body still rolls to a stop.
void TrafficSystemVehicle::StartBraking() {
  m_velocity = 0;
  if (m_rigidbody) m_rigidbody->Halt();
}

// Brakes the body of a car that counts as stopped already, hard enough to stop within the room ahead.
void TrafficSystemVehicle::RollToStop() {
  if (m_velocity > 0 || bodySpeed <= 0 || CrashDetected || !object->Active()) return;
  constexpr float minBraking = 3;     // m/s²
  constexpr float stopBelow = 0.15f;  // m/s
  constexpr float noRoom = 0.03f;     // metres
  const float room = RoomAhead();
  if (room < noRoom) return Stop();
  bodySpeed -= std::max(bodySpeed * bodySpeed / (2 * room), minBraking) * Time::delta;
  if (bodySpeed < stopBelow || !m_nextNode) return Stop();
  Advance(bodySpeed);
}

// Metres to the stop line or to the next car, whichever is closer.
float TrafficSystemVehicle::RoomAhead() const {
  constexpr float gap = 0.4f;            // metres between two cars
  constexpr float laneHalfWidth = 1.9f;  // metres
  constexpr float most = 8;              // metres; more room makes no difference
  constexpr float lookAhead = 15;        // metres to the centre of another car
  const vec3 position = transform->WorldPosition(), forward = transform->Forward();
  float room = std::min(most, FindDrivableCarAhead().room);
  if (TrafficLight) room = std::min(room, TrafficLight->DistanceToLine(position));
  for (const auto& other : _allVehicles) {
    if (!other || other == this) continue;
    const vec3 offset = other->transform->WorldPosition() - position;
    const float ahead = glm::dot(offset, forward);
    if (ahead > 0 && ahead < lookAhead && glm::length(offset - forward * ahead) < laneHalfWidth)
      room = std::min(room, ahead - halfLength - other->halfLength - gap);
  }
  return room;
}

// Finds the nearest drivable car in its lane that it has to brake for now.
TrafficSystemVehicle::DrivableCarAhead TrafficSystemVehicle::FindDrivableCarAhead() const {
  constexpr float laneHalfWidth = 2, carHalfLength = 2.4f, gap = 2.4f, lookAhead = 30;  // metres
  constexpr float margin = 0.3f;  // metres before it would have to brake
  constexpr float braking = 5;    // m/s²
  const vec3 position = transform->WorldPosition(), forward = transform->Forward();
  DrivableCarAhead nearest;
  for (const DrivableCar& car : drivableCars) {
    if (pass && car.stoppedFor > 0) continue;
    const vec3 offset = car.position - position;
    const float ahead = glm::dot(offset, forward);
    // A car that stands across the lane reaches farther to the side than one that stands along it.
    const float halfWidth =
        laneHalfWidth + DrivableCar::extraLength * std::abs(glm::dot(car.forward, transform->Right()));
    if (ahead < halfLength || ahead > lookAhead || glm::length(offset - forward * ahead) > halfWidth) continue;
    const float room = ahead - halfLength - carHalfLength - gap;
    const float closingSpeed = std::max(0.f, bodySpeed - glm::dot(car.velocity, forward));
    const float brakingDistance = closingSpeed * closingSpeed / (2 * braking);
    if (room >= brakingDistance + margin || room >= nearest.room) continue;
    nearest = {&car, std::max(room, 0.f)};
  }
  return nearest;
}

// Rejects nodes behind the car. If the car follows a route, it takes the next node of that instead of `a_node`.
void TrafficSystemVehicle::SetNextNode(TrafficSystemNode* a_node) {
  m_nodeHighwaySearch = nullptr;
  if (a_node && m_nextNode &&
      glm::dot(ground::Unit(a_node->transform->WorldPosition() - transform->WorldPosition()), transform->Forward()) <
          behindCosine) {
    if (++_consecutiveNodeRejections >= MAX_NODE_REJECTIONS) RecoverFromRejections();
    return;
  }
  _consecutiveNodeRejections = _navMeshFallbackAttempts = 0;
  m_nextNode = a_node;
  if (FollowsRoute()) m_nextNode = m_nodeToPathToRoute[m_nodeToPathToRouteIndex++];
  if (m_nextNode) ApplySpeedLimit();
}

void TrafficSystemVehicle::ApplySpeedLimit() {
  if (m_nextNode->m_roadType != TrafficSystem::RoadType::CHANGE_LANE) side = m_nextNode->m_driveSide;
  const float limit = m_nextNode->GetSpeedLimit() + m_speedVariation;
  if (m_changeMaxVelocityOnSpeedLimitInc) m_velocityMaxOriginal = limit;
  if (limit <= m_velocityMaxOriginal) m_velocityMax = limit;
}
