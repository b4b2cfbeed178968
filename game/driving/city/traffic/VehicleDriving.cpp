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

// No two cars keep quite the same speed.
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

// The cars of the pool are used again and again. So whatever a drive may leave behind is put back here.
void TrafficSystemVehicle::PlaceOn(TrafficSystemNode& node, std::vector<Ref<TrafficSystemNode>> route) {
  const vec3 place = node.transform->WorldPosition() - m_offsetPosVal;
  quat heading = FromEuler({0, ToEuler(node.transform->WorldRotation()).y, 0});
  TrafficSystemNode* next = route.empty() ? node.GetNextNode(*this, false) : route.front().Get();
  m_nodeToPathToRouteIndex = route.empty() ? 0 : 1;
  m_nodeToPathToRoute = std::move(route);
  if (next) {
    const vec3 way = Flat(next->transform->WorldPosition() - place);
    if (glm::dot(way, way) > 0.01f) heading = LookRotation(glm::normalize(way));
  }
  transform->SetWorldPose(place, heading);
  m_nextNode = next ? next : &node;
  side = node.m_driveSide;
  m_velocity = rolling = 0;
  if (const TrafficSystem* traffic = TrafficSystem::Instance())
    m_velocityMax = Random::Range(traffic->m_randVehicleVelocityMin, traffic->m_randVehicleVelocityMax);
  StopMoving = WaitingForTraffic = CrashDetected = killed = false;
  UseCrashCollider(false);
  m_crashes = 0;
  pass.reset();
  heldUp = 0;
  recoveredAt = vec3(INFINITY);
  inTouch.clear();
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
  const float before = rolling;
  Drive();
  KeepRolling();
  ShowLamps(rolling < before || (StopMoving && IsStopped()));
}

// Bright while it brakes, and on at night, like the lamps of racing cars.
void TrafficSystemVehicle::ShowLamps(bool braking) {
  if (!body) return;
  const bool night = View::environment.lamps;
  const float driving = night ? VKX_Light::rearLamps : 0;
  body->values0.w = night ? VKX_Light::frontLamps : 0;
  body->values1.x =
      MoveTowards(body->values1.x, braking ? VKX_Light::brakeLamps : driving, VKX_Light::lampsChange * Time::delta);
}

void TrafficSystemVehicle::Drive() {
  if (!TrafficLight) m_trafficLightCoolDown += Time::delta;
  if (CrashDetected) {
    m_timetoWaitAfterCrashTimer += Time::delta;
    CrashOverCheck();
  }
  CheckForStuckAndStop();  // uses the last update's StopMoving: a car in a queue is not stuck
  StopMoving = WaitingForTraffic;
  if (VehicleHit) {
    m_waitTimer += Time::delta;
    if (m_waitTimer < m_waitTime) {
      StopMoving = true;
      return;
    }
  }
  if (m_nextNode) Look();
  if (!GetsPastDrivenCar()) StopMoving = true;

  if (!StopMoving) {
    if (TrafficLight && !CrashDetected) MoveThroughIntersection();
    if (!StopMoving && m_nextNode) {
      if (!CrashDetected) MoveToNextNode();
      return;
    }
  }
  if (!CrashDetected && StopMoving) BrakeToStop();
  if (m_nextNode || (m_useNavMeshFallback && TryFindNearestNode()) || !m_killOnEmptyPath) return;
  LogDebug("Vehicle Destroyed - No path node (NavMesh fallback failed)");
  Kill();
}

// How freely it may drive, 0 to 1, by what it sees ahead. Two cars that see each other stop. Then one drives on if
// there is room beside the other; if not, one is removed.
float TrafficSystemVehicle::SightFactor() {
  constexpr float standoff = 8, room = 2.2f;       // metres
  constexpr float hesitates = 1.5f;                // seconds
  constexpr float creeps = 0.4f, yielding = 0.3f;  // shares of its speed
  VehicleInSights = CanSeeVehicleViaRay(false);
  if (!VehicleInSights) {
    _headOnStuckTimer = 0;
    return 1;
  }
  const TrafficSystemVehicle& other = *VehicleInSights;
  const float distance = glm::distance(transform->WorldPosition(), other.transform->WorldPosition()),
              share = Clamp01(distance / m_vehicleCheckDistRay);
  const bool headOn = other.VehicleInSights == this, yields = object->Id() < other.object->Id();
  if (headOn && distance < standoff) {
    _headOnStuckTimer += Time::delta;
    const float beside = glm::dot(other.transform->WorldPosition() - transform->WorldPosition(), transform->Right());
    if (!yields && _headOnStuckTimer > hesitates && std::abs(beside) > room) return creeps;
    StopMoving = true;
    if (_headOnStuckTimer > HEAD_ON_STUCK_TIMEOUT && yields) {
      LogDebug("[Traffic KILL] {} - HEAD-ON deadlock timeout, killing to resolve", object->name);
      Kill();
    }
    return 0;
  }
  _headOnStuckTimer = 0;
  if (headOn) return yields ? share * yielding : share;
  if (share < m_vehicleCheckDistRayMimicSpeedThreshold) m_velocityMax = other.m_velocityMax;
  return share;
}

void TrafficSystemVehicle::MoveToNextNode() {
  const float free = SightFactor(), dt = Time::delta;
  if (!object->Active()) return;
  if (StopMoving) return BrakeToStop();

  m_velocity = std::max(m_velocity, rolling);  // it had not come to a stop yet
  if (Accelerate) m_velocity += free * m_accelerationRate * dt;
  const float wanted = free * m_velocityMax;
  if (wanted <= m_velocity)
    m_velocity = wanted;
  else  // takes back a part of the gain: where it may not drive freely, it gets slower
    m_velocity -= m_accelerationRate * m_decelerationPercentage * dt;
  m_velocity = VehicleHit ? VehicleHit->m_velocity
                          : std::clamp(m_velocity, m_velocityMin, std::max(m_velocityMin, m_velocityMax));

  // Its speed may drop in one step, its body takes the time that brakes need.
  constexpr float hardestBraking = 9;  // m/s²
  rolling = std::max(m_velocity, rolling - hardestBraking * dt);
  Glide(rolling);
}

// Moves towards the next node; when it is reached, the one after it becomes the next.
void TrafficSystemVehicle::Glide(float speed) {
  constexpr float whilePassing = 5;  // m/s
  constexpr float turnsRound = 5;    // metres: for a node this near behind it, it would have to turn round
  const float dt = Time::delta;
  if (pass) speed = std::min(speed, whilePassing);
  const vec3 node = m_nextNode->transform->WorldPosition() + vec3(m_lanePosVariation, 0, m_lanePosVariation);
  const vec3 target = pass ? WayPast() : node;
  const vec3 way = target - (transform->WorldPosition() + m_offsetPosVal), direction = ground::Unit(way);
  SpinWheels(speed);

  // Standing it would turn three times as fast as at full speed.
  const float share = m_velocityMax != 0 ? std::min(speed / m_velocityMax, 1.f) : 1,
              sharpness = 1.5f - std::max(share, 0.f);
  quat heading = transform->WorldRotation();
  if (glm::dot(Flat(direction), Flat(direction)) > 0.001f) {
    const quat wanted = LookRotation(Flat(direction));
    const float angle = glm::degrees(2 * std::acos(std::min(std::abs(glm::dot(heading, wanted)), 1.f))),
                most = m_rotationSpeed * sharpness * 45 * dt;
    heading = angle <= most ? wanted : glm::slerp(heading, wanted, most / angle);
  }
  const vec3 angles = ToEuler(heading);
  constexpr float upright = 5;  // degrees
  if (std::abs(DeltaAngle(angles.x, 0)) > upright || std::abs(DeltaAngle(angles.z, 0)) > upright)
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
  const float left = glm::length(way);
  const bool missed = left < turnsRound && glm::dot(direction, transform->Forward()) < 0;
  if (!pass && (left < m_nextNodeThreshold || missed)) SetNextNode(m_nextNode->GetNextNode(*this, true));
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
  m_velocity = rolling = 0;
  if (m_rigidbody) m_rigidbody->Halt();
}

// It counts as stopped from now on, while its body still rolls as far as there is room.
void TrafficSystemVehicle::BrakeToStop() {
  const float was = rolling;
  Stop();
  rolling = was;
}

void TrafficSystemVehicle::KeepRolling() {
  if (m_velocity > 0 || rolling <= 0 || CrashDetected || !object->Active()) return;
  constexpr float gentle = 3, crawling = 0.15f;  // m/s², m/s
  constexpr float noRoom = 0.03f;                // metres
  const float room = RoomAhead();
  if (room < noRoom) return Stop();
  rolling -= std::max(rolling * rolling / (2 * room), gentle) * Time::delta;
  if (rolling < crawling || !m_nextNode) return Stop();
  Glide(rolling);
}

// Metres up to the line or the car where it has to stop.
float TrafficSystemVehicle::RoomAhead() const {
  constexpr float gap = 0.4f, ownLane = 1.9f;  // metres between two cars; and to the side
  constexpr float most = 8;                    // metres: more room makes no difference
  constexpr float looks = 15;                  // metres to the middle of another car
  const vec3 place = transform->WorldPosition(), forward = transform->Forward();
  float room = std::min(most, RoomToDrivenCars());
  if (TrafficLight) room = std::min(room, TrafficLight->DistanceToLine(place));
  for (const auto& other : _allVehicles) {
    if (!other || other == this) continue;
    const vec3 way = other->transform->WorldPosition() - place;
    const float ahead = glm::dot(way, forward);
    if (ahead > 0 && ahead < looks && glm::length(way - forward * ahead) < ownLane)
      room = std::min(room, ahead - halfLength - other->halfLength - gap);
  }
  return room;
}

// Metres up to a driven car in its own lane that is so near that it has to brake for it; infinite if there is none.
float TrafficSystemVehicle::RoomToDrivenCars(const DrivenCar** nearest) const {
  constexpr float ownLane = 2, carHalf = 2.4f, gap = 2.4f, looks = 30;  // metres
  constexpr float early = 0.3f;                                         // metres before it would have to brake
  constexpr float braking = 5;                                          // m/s²
  const vec3 place = transform->WorldPosition(), forward = transform->Forward();
  float least = INFINITY;
  for (const DrivenCar& car : drivenCars) {
    const vec3 way = car.place - place;
    const float ahead = glm::dot(way, forward);
    if (ahead < halfLength || ahead > looks || glm::length(way - forward * ahead) > ownLane) continue;
    const float room = ahead - halfLength - carHalf - gap, closing = rolling - glm::dot(car.velocity, forward);
    if (pass && car.standsFor > 0) continue;
    if (room >= (closing > 0 ? closing * closing / (2 * braking) : 0) + early || room >= least) continue;
    least = std::max(room, 0.f);
    if (nearest) *nearest = &car;
  }
  return least;
}

void TrafficSystemVehicle::SetNextNode(TrafficSystemNode* a_node) {
  m_nodeHighwaySearch = nullptr;
  if (a_node && m_nextNode &&
      glm::dot(ground::Unit(a_node->transform->WorldPosition() - transform->WorldPosition()), transform->Forward()) <
          liesBehind) {
    if (++_consecutiveNodeRejections >= MAX_NODE_REJECTIONS) RecoverFromRejections();
    return;
  }
  _consecutiveNodeRejections = _navMeshFallbackAttempts = 0;
  m_nextNode = a_node;
  if (FollowsRoute()) m_nextNode = m_nodeToPathToRoute[size_t(m_nodeToPathToRouteIndex++)];
  if (m_nextNode) ApplySpeedLimit();
}

void TrafficSystemVehicle::ApplySpeedLimit() {
  if (m_nextNode->m_roadType != TrafficSystem::RoadType::CHANGE_LANE) side = m_nextNode->m_driveSide;
  const float limit = m_nextNode->GetSpeedLimit() + m_speedVariation;
  if (m_changeMaxVelocityOnSpeedLimitInc) m_velocityMaxOriginal = limit;
  if (limit <= m_velocityMaxOriginal) m_velocityMax = limit;
}
