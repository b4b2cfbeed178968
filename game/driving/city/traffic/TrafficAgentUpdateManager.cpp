#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TrafficAgentUpdateManager)

using VehicleState = TrafficAgent::VehicleState;

namespace {

Ref<TrafficAgentUpdateManager> trafficManager;

bool HasValidHeight(vec3 position) { return position.y > TrafficAgentUpdateManager::MinValidYPosition(); }
// Objects that were never placed are at the origin.
bool IsPlaced(vec3 position) { return HasValidHeight(position) && glm::dot(position, position) > 0.01f; }

}  // namespace

TrafficAgentUpdateManager* TrafficAgentUpdateManager::Instance() { return trafficManager.Get(); }
float TrafficAgentUpdateManager::MinValidYPosition() {
  return trafficManager ? trafficManager->minValidYPosition : defaultMinY;
}

void TrafficAgentUpdateManager::OnCreate() {
  constexpr int minAgents = 20;
  constexpr int hysteresis = 60;  // metres; active cars may be this much farther away
  if (!trafficManager)
    trafficManager = this;
  else
    Destroy(this);
  cachedAgents.clear();
  cachedAgents.reserve(size_t(std::max(maxAgents, 0)));
  numAgents = 0;
  agentsPerUpdate = std::max(maxAgents / 8, minAgents);
  maxVehicleDistance = std::max(maxVehicleDistance, minVehicleDistance);
  const float far = float(maxVehicleDistance + hysteresis);
  _activationDistanceSqr = float(maxVehicleDistance * maxVehicleDistance);
  _deactivationDistanceSqr = far * far;
  // Each update moves a car by one fixed step, so with fewer updates the cars would be slower.
  if (updateFrequencySeconds > Time::fixedStep)
    LogError("[Traffic] drives too slowly: updateFrequencySeconds is {}, and has to be 0", updateFrequencySeconds);
}

void TrafficAgentUpdateManager::SetIsgameStarted(bool started) {
  isgameStarted = started;
  if (!started) DeactivateAllAgents();
}

void TrafficAgentUpdateManager::AddAgent(TrafficAgent* agent) {
  if (numAgents >= maxAgents) return LogWarning("Too many agents {}", numAgents);
  CachedAgent record;
  record.agent = agent;
  SceneObject* go = agent->GetGameObject();
  record.cachedGameObject = go;
  record._isActive = isgameStarted;
  if (go) {
    record.cachedTransform = go->transform;
    record.cachedRigidbody = go->Get<RigidBody>();
    record.cachedVehicle = go->Get<TrafficSystemVehicle>();
    if (IsPlaced(go->transform->WorldPosition())) record.RecordPose();
    ApplyVehiclePaintVariety(go, numAgents);
  }
  cachedAgents.push_back(record);
  ++numAgents;
  if (numAgents == agentsPerUpdate + 1)
    LogError("[Traffic] drives at half speed: {} cars take turns; maxAgents has to be 8 for each car", numAgents);
  if (go) go->SetActive(isgameStarted);
}

void TrafficAgentUpdateManager::RemoveAgent(TrafficAgent* agent) {
  const auto found =
      std::ranges::find_if(cachedAgents, [&](const CachedAgent& record) { return record.agent.SameHandle(agent); });
  if (found == cachedAgents.end()) return;
  *found = cachedAgents.back();
  cachedAgents.pop_back();
  --numAgents;
}

void TrafficAgentUpdateManager::DeactivateAllAgents() {
  for (CachedAgent& record : cachedAgents)
    if (record.cachedGameObject) record.ForceDeactivate();
}

void TrafficAgentUpdateManager::ClearAgentsNearPosition(vec3 position, float radius) {
  for (CachedAgent& record : cachedAgents)
    if (record.IsActive() && record.cachedGameObject &&
        glm::distance(record.cachedTransform->WorldPosition(), position) < radius)
      record.ForceDeactivate();
}

void TrafficAgentUpdateManager::InitAllTrafficVehicles() {
  for (const CachedAgent& record : cachedAgents)
    if (record.agent && record.cachedGameObject && record.cachedVehicle) record.cachedVehicle->GameStarted();
}

void TrafficAgentUpdateManager::OnFixedUpdate() {
  constexpr float relocationInterval = 0.1f;  // seconds
  constexpr float sendInterval = 0.5f;        // seconds
  constexpr float soundInterval = 0.5f;       // seconds
  constexpr float minStopped = 2;             // seconds that the player's car has to stand still
  if (!isgameStarted || numAgents == 0) return;
  const VKX_CarControllerV3* car = ThisDrive().currentCar.Get();
  if (!car) return;
  const vec3 player = car->transform->WorldPosition();
  _timeSinceLastCommonUpdate += Time::fixedStep;
  if (_timeSinceLastCommonUpdate < updateFrequencySeconds) return;
  const float passed = std::exchange(_timeSinceLastCommonUpdate, 0.f);  // seconds
  UpdateDrivableCars(passed);
  UpdateByDistanceAndVisibility(player);

  relocationTimer += passed;
  if (relocationTimer >= relocationInterval) {
    relocationTimer = 0;
    const RigidBody* body = car->Get<RigidBody>();
    RelocateOne(player, car->transform->Forward(), body ? glm::length(body->Velocity()) : 0);
  }

  // Sends cars into view of a player who has stopped, but not on a course, where they would be in the way.
  sendTimer += passed;
  const SharedMission& mission = ThisDrive().currentMissionData;
  const bool hasCourse = mission && mission->HasCourse();
  const auto hasStopped = [&](const TrafficSystemVehicle::DrivableCar& one) {
    return one.id == car->Id() && one.stoppedFor > minStopped;
  };
  if (sendTimer >= sendInterval && !hasCourse && std::ranges::any_of(TrafficSystemVehicle::drivableCars, hasStopped)) {
    sendTimer = 0;
    SendOneIntoView(player);
  }
  soundTimer += passed;
  if (soundTimer >= soundInterval) {
    soundTimer = 0;
    UpdateEngineSounds(player);
  }
  if (activeChanged) ShareActiveVehicles();
  activeChanged = false;
}

void TrafficAgentUpdateManager::UpdateDrivableCars(float passed) {
  constexpr float stopSpeed = 0.5f;  // m/s
  const std::vector<TrafficSystemVehicle::DrivableCar> before = std::exchange(TrafficSystemVehicle::drivableCars, {});
  FindAll(drivers);
  for (const VKX_CarControllerV3* driver : drivers) {
    const RigidBody* body = driver->Get<RigidBody>();
    if (!body) continue;
    TrafficSystemVehicle::DrivableCar car{driver->transform->WorldPosition(), body->Velocity(),
                                          driver->transform->Forward(), driver->Id()};
    const auto known = std::ranges::find(before, car.id, &TrafficSystemVehicle::DrivableCar::id);
    if (known != before.end() && glm::length(car.velocity) < stopSpeed) car.stoppedFor = known->stoppedFor + passed;
    TrafficSystemVehicle::drivableCars.push_back(car);
  }
}

// Only plays the nearest engines, since more would just be noise.
void TrafficAgentUpdateManager::UpdateEngineSounds(vec3 player) {
  constexpr size_t most = 6;
  std::vector<std::pair<float, TrafficSystemVehicle*>> near;
  for (const CachedAgent& record : cachedAgents)
    if (record.IsActive() && record.cachedVehicle)
      near.emplace_back(glm::distance(record.cachedTransform->WorldPosition(), player), record.cachedVehicle.Get());
  std::ranges::sort(near);
  for (size_t i = 0; i < near.size(); ++i) near[i].second->SetEngineAudible(i < most);
}

// Despite its name, only the distance counts: cars that are out of view keep driving.
void TrafficAgentUpdateManager::UpdateByDistanceAndVisibility(vec3 player) {
  const int count = int(cachedAgents.size()), end = staggerIndex + agentsPerUpdate;
  for (int i = staggerIndex; i < std::min(end, int(cachedAgents.size())); ++i) {
    CachedAgent& record = cachedAgents[i];
    if (!record.cachedGameObject || !record.agent) continue;
    const bool wasActive = record.IsActive();
    record.SyncExternalActiveState();
    if (record.agent->GetVehicleState() == VehicleState::NoNodeAssigned) {
      if (!record.cachedVehicle || !record.cachedVehicle->m_nextNode || !record.IsActive()) {
        record.SetActive(false);
        activeChanged |= wasActive;
        continue;
      }
      record.cachedVehicle->vehicleState = VehicleState::Moving;  // other code, like a spawner, has placed the car
    }
    const bool active = record.IsActive();
    if (active || !CanRelocate(record)) {  // RelocateOne() activates the others
      const vec3 offset = (active ? record.cachedTransform->WorldPosition() : record.lastPosition) - player;
      const bool near = glm::dot(offset, offset) < (active ? _deactivationDistanceSqr : _activationDistanceSqr);
      record.SetActive(near);
      if (near) record.CommonUpdate();
    }
    activeChanged |= wasActive != record.IsActive();
  }
  staggerIndex = end < count ? end : 0;
}

// Tells all active cars about each other.
void TrafficAgentUpdateManager::ShareActiveVehicles() {
  std::vector<Ref<TrafficSystemVehicle>> driving;
  for (const CachedAgent& record : cachedAgents)
    if (record.cachedVehicle && record.cachedVehicle->object->Active()) driving.push_back(record.cachedVehicle);
  for (const auto& vehicle : driving) vehicle->_allVehicles = driving;
}

void CachedAgent::RecordPose() {
  lastPosition = cachedTransform->WorldPosition();
  lastRotation = cachedTransform->WorldRotation();
  _positionInitialized = true;
}

void CachedAgent::CommonUpdate() {
  if (agent) agent->CommonUpdate();
}

void CachedAgent::SetActive(bool state) {
  constexpr float radius = 4, spacing = 8;  // metres
  constexpr uint32_t allLayers = ~0u;
  if (_isActive == state || !cachedGameObject) return;
  if (!state) {
    if (HasValidHeight(cachedTransform->WorldPosition())) RecordPose();
    if (!_positionInitialized) return;  // there is no position to return to
  } else if (_positionInitialized) {
    const vec3 ahead = lastRotation * vec3(0, 0, spacing);
    const vec3 spots[] = {lastPosition, lastPosition + ahead, lastPosition - ahead};
    const vec3* spot = std::ranges::find_if(
        spots, [&](vec3 position) { return CountActiveVehicleOverlaps(position, radius, allLayers) == 0; });
    if (spot == std::end(spots)) return;
    cachedTransform->SetWorldPose(*spot, lastRotation);
    if (cachedRigidbody) cachedRigidbody->Halt();
  }
  _isActive = state;
  cachedGameObject->SetActive(state);
}

// Counts traffic cars and drivable cars, except itself.
int CachedAgent::CountActiveVehicleOverlaps(vec3 position, float radius, uint32_t layerMask) const {
  Collider* found[64];
  const int count = Physics::OverlapSphere(position, radius, found, layerMask);
  return int(std::count_if(found, found + count, [this](const Collider* collider) {
    const SceneObject* of = collider->object;
    if (!of->Active()) return false;
    if (const auto* vehicle = of->GetInParents<TrafficSystemVehicle>()) return vehicle != cachedVehicle.Get();
    return of->GetInParents<VKX_CarControllerV3>() != nullptr;
  }));
}

void CachedAgent::ForceDeactivate() {
  if (IsPlaced(cachedTransform->WorldPosition())) RecordPose();
  if (cachedVehicle) cachedVehicle->vehicleState = VehicleState::NoNodeAssigned;
  _isActive = false;
  cachedGameObject->SetActive(false);
}

void CachedAgent::SyncExternalActiveState() {
  if (cachedGameObject->ActiveSelf() != _isActive) SyncFromTransformImmediate();
}

void CachedAgent::SyncFromTransformImmediate() {
  if (!cachedGameObject) return;
  _isActive = cachedGameObject->ActiveSelf();
  if (_isActive && HasValidHeight(cachedTransform->WorldPosition())) RecordPose();
}
