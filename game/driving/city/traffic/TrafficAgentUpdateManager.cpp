#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TrafficAgentUpdateManager)

using VehicleState = TrafficAgent::VehicleState;

namespace {

Ref<TrafficAgentUpdateManager> trafficManager;

bool HasValidHeight(vec3 place) { return place.y > TrafficAgentUpdateManager::MinValidYPosition(); }
// What was never placed lies at the origin.
bool IsPlaced(vec3 place) { return HasValidHeight(place) && glm::dot(place, place) > 0.01f; }

}  // namespace

TrafficAgentUpdateManager* TrafficAgentUpdateManager::Instance() { return trafficManager.Get(); }
float TrafficAgentUpdateManager::MinValidYPosition() {
  return trafficManager ? trafficManager->minValidYPosition : lowestPlace;
}

void TrafficAgentUpdateManager::OnCreate() {
  constexpr int fewestAgents = 20;
  constexpr int band = 60;  // metres: a car that drives may be so much farther away
  if (!trafficManager)
    trafficManager = this;
  else
    Destroy(this);
  cachedAgents.clear();
  cachedAgents.reserve(size_t(std::max(maxAgents, 0)));
  numAgents = 0;
  agentsPerUpdate = std::max(maxAgents / 8, fewestAgents);
  maxVehicleDistance = std::max(maxVehicleDistance, leastVehicleDistance);
  const float far = float(maxVehicleDistance + band);
  _activationDistanceSqr = float(maxVehicleDistance * maxVehicleDistance);
  _deactivationDistanceSqr = far * far;
  // A car drives one fixed step each time that it is updated.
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
  if (++numAgents == agentsPerUpdate + 1)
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
  constexpr float betweenReturns = 0.1f, betweenSent = 0.5f, betweenHeard = 0.5f, standing = 2;  // seconds
  if (!isgameStarted || numAgents == 0) return;
  const VKX_CarControllerV3* car = ThisDrive().currentCar.Get();
  if (!car) return;
  const vec3 player = car->transform->WorldPosition();
  _timeSinceLastCommonUpdate += Time::fixedStep;
  if (_timeSinceLastCommonUpdate < updateFrequencySeconds) return;
  const float passed = std::exchange(_timeSinceLastCommonUpdate, 0.f);  // seconds
  NoteDrivers(passed);
  UpdateByDistanceAndVisibility(player);

  sinceReturn += passed;
  if (sinceReturn >= betweenReturns) {
    sinceReturn = 0;
    const RigidBody* body = car->Get<RigidBody>();
    BringBackOne(player, car->transform->Forward(), body ? glm::length(body->Velocity()) : 0);
  }

  // Not on a course: there nothing may drive onto his way, and at its start he has to stand.
  sinceSent += passed;
  const SharedMission& mission = ThisDrive().currentMissionData;
  const auto standsLong = [&](const TrafficSystemVehicle::DrivenCar& one) {
    return one.id == car->Id() && one.standsFor > standing;
  };
  if (sinceSent >= betweenSent && !(mission && mission->HasCourse()) &&
      std::ranges::any_of(TrafficSystemVehicle::drivenCars, standsLong)) {
    sinceSent = 0;
    SendOneIntoView(player);
  }
  sinceHeard += passed;
  if (sinceHeard >= betweenHeard) HearNearest(player);
  if (std::exchange(changed, false)) TellAllWhoDrives();
}

void TrafficAgentUpdateManager::NoteDrivers(float passed) {
  constexpr float stands = 0.5f;  // m/s
  const std::vector<TrafficSystemVehicle::DrivenCar> before = std::exchange(TrafficSystemVehicle::drivenCars, {});
  FindAll(drivers);
  for (const VKX_CarControllerV3* driver : drivers) {
    const RigidBody* body = driver->Get<RigidBody>();
    if (!body) continue;
    TrafficSystemVehicle::DrivenCar car{driver->transform->WorldPosition(), body->Velocity(), driver->Id()};
    const auto known = std::ranges::find(before, car.id, &TrafficSystemVehicle::DrivenCar::id);
    if (known != before.end() && glm::length(car.velocity) < stands) car.standsFor = known->standsFor + passed;
    TrafficSystemVehicle::drivenCars.push_back(car);
  }
}

// A street full of engines is only noise.
void TrafficAgentUpdateManager::HearNearest(vec3 player) {
  constexpr size_t most = 6;
  sinceHeard = 0;
  std::vector<std::pair<float, TrafficSystemVehicle*>> near;
  for (const CachedAgent& record : cachedAgents)
    if (record.IsActive() && record.cachedVehicle)
      near.emplace_back(glm::distance(record.cachedTransform->WorldPosition(), player), record.cachedVehicle.Get());
  std::ranges::sort(near);
  for (size_t i = 0; i < near.size(); ++i) near[i].second->HearEngine(i < most);
}

// In spite of its name, only the distance counts: cars that nobody sees drive on.
void TrafficAgentUpdateManager::UpdateByDistanceAndVisibility(vec3 player) {
  const int count = int(cachedAgents.size()), end = staggerIndex + agentsPerUpdate;
  for (int i = staggerIndex; i < std::min(end, int(cachedAgents.size())); ++i) {
    CachedAgent& record = cachedAgents[size_t(i)];
    if (!record.cachedGameObject || !record.agent) continue;
    const bool was = record.IsActive();
    record.SyncExternalActiveState();
    if (record.agent->GetVehicleState() == VehicleState::NoNodeAssigned) {
      if (!record.cachedVehicle || !record.cachedVehicle->m_nextNode || !record.IsActive()) {
        record.SetActive(false);
        changed |= was;
        continue;
      }
      record.cachedVehicle->vehicleState = VehicleState::Moving;
    }
    const bool active = record.IsActive();
    if (active || !ComesBackAhead(record)) {
      const vec3 way = (active ? record.cachedTransform->WorldPosition() : record.lastPosition) - player;
      const bool near = glm::dot(way, way) < (active ? _deactivationDistanceSqr : _activationDistanceSqr);
      record.SetActive(near);
      if (near) record.CommonUpdate();
    }
    changed |= was != record.IsActive();
  }
  staggerIndex = end < count ? end : 0;
}

// Each traffic car watches all others that drive.
void TrafficAgentUpdateManager::TellAllWhoDrives() {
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
  constexpr float radius = 4, aside = 8;  // metres
  if (_isActive == state || !cachedGameObject) return;
  if (!state) {
    if (HasValidHeight(cachedTransform->WorldPosition())) RecordPose();
    if (!_positionInitialized) return;  // it would have nowhere to come back to
  } else if (_positionInitialized) {
    const vec3 ahead = lastRotation * vec3(0, 0, aside);
    const vec3 spots[] = {lastPosition, lastPosition + ahead, lastPosition - ahead};
    const vec3* spot =
        std::ranges::find_if(spots, [&](vec3 place) { return CountActiveVehicleOverlaps(place, radius, ~0u) == 0; });
    if (spot == std::end(spots)) return;
    cachedTransform->SetWorldPose(*spot, lastRotation);
    if (cachedRigidbody) cachedRigidbody->Halt();
  }
  _isActive = state;
  cachedGameObject->SetActive(state);
}

// Counts traffic cars and those of players, but not itself.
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
