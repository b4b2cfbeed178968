#include "game/driving/city/traffic/TrafficSystem.h"

#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/scene/Template.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/city/traffic/TrafficSystemVehicleSpawner.h"

REGISTER(TrafficSystem)
REGISTER(TrafficSystemFollowCamera)
REGISTER(ToolTip)

using VehicleState = TrafficSystemVehicle::VehicleState;

namespace {

Ref<TrafficSystem> cityTraffic;

void DeactivateCar(TrafficSystemVehicle& vehicle) {
  vehicle.vehicleState = VehicleState::NoNodeAssigned;
  vehicle.object->SetActive(false);
}

}  // namespace

TrafficSystem* TrafficSystem::Instance() { return cityTraffic.Get(); }

void TrafficSystem::OnCreate() {
  if (cityTraffic && cityTraffic != this) return Destroy(this);
  cityTraffic = this;
}

void TrafficSystem::OnStart() {
  if (!m_followCameraScript) m_followCameraScript = Get<TrafficSystemFollowCamera>();
}

// Each car registers itself when it is created.
void TrafficSystem::InstantiateTrafficVehicles() {
  if (!m_spawnedVehicles.empty()) return;
  if (m_vehiclePrefabs.empty())
    for (const std::string& name : m_vehiclePrefabNames)
      if (SceneObject* prefab = Template::Load("Traffic Cars/" + name)) m_vehiclePrefabs.push_back(prefab);
  if (m_vehiclePrefabs.empty()) return;
  for (int i = 0; i < m_vehicleSpawnCountMax; ++i) {
    const auto& prefab = Random::OneOf(m_vehiclePrefabs);
    SceneObject* car = prefab ? CopyObject(prefab.Get()) : nullptr;
    if (!car) continue;
    car->name = std::to_string(i);
    if (TrafficSystemVehicle* vehicle = car->Get<TrafficSystemVehicle>())
      DeactivateCar(*vehicle);
    else
      car->SetActive(false);
  }
}

void TrafficSystem::ClearAllRegisteredVehicle() {
  for (const auto& vehicle : std::exchange(m_spawnedVehicles, {}))
    if (vehicle) Destroy(vehicle->object);
}

void TrafficSystem::ResetTrafficVehicles() {
  const int count = std::min(m_vehicleSpawnCountMax, int(m_spawnedVehicles.size()));
  for (int i = 0; i < count; ++i)
    if (const auto& vehicle = m_spawnedVehicles[i]) DeactivateCar(*vehicle);
}

void TrafficSystem::ResetAndRespawnTraffic() {
  ResetTrafficVehicles();
  SpawnTrafficVehicles();
}

void TrafficSystem::SpawnTrafficVehicles() {
  if (!m_randomVehicleSpawnPerNode) return;
  if (roadPieces.empty())
    for (TrafficSystemPiece* piece : FindAll<TrafficSystemPiece>()) roadPieces.push_back(piece);
  const size_t cars = size_t(std::max(0, std::min(m_vehicleSpawnCountMax, int(m_spawnedVehicles.size()))));
  for (size_t i = 0; i < std::min(cars, roadPieces.size()); ++i)
    if (roadPieces[i] && m_spawnedVehicles[i]) roadPieces[i]->SpawnRandomVehicle(*m_spawnedVehicles[i]);
}

void TrafficSystem::ClearTrafficNearPosition(vec3 position, float radius) {
  for (const auto& vehicle : m_spawnedVehicles)
    if (vehicle && vehicle->object->Active() && glm::distance(vehicle->transform->WorldPosition(), position) < radius)
      DeactivateCar(*vehicle);
}

void TrafficSystem::RegisterVehicle(TrafficSystemVehicle* a_vehicle) { m_spawnedVehicles.push_back(a_vehicle); }

void TrafficSystem::UnRegisterVehicle(TrafficSystemVehicle* a_vehicle) {
  std::erase_if(m_spawnedVehicles, [&](const auto& vehicle) { return vehicle == a_vehicle; });
  RespawnVehicle();
}

bool TrafficSystem::IsInView(vec3 a_worldPos, bool a_isTraffic) const {
  if (!m_mainGameCamera) return true;
  return glm::distance(m_mainGameCamera->transform->WorldPosition(), a_worldPos) <=
         (a_isTraffic ? m_distanceToCullTraffic : m_distanceToCullRoad);
}

void TrafficSystem::RegisterVehicleSpawner(TrafficSystemVehicleSpawner* a_spawner) {
  m_vehicleSpawners.push_back(a_spawner);
}

void TrafficSystem::RespawnVehicle() {
  if (m_vehicleSpawners.empty()) return;
  if (const auto& spawner = Random::OneOf(m_vehicleSpawners)) spawner->RespawnVehicle();
}

bool TrafficSystem::CanSpawn() const {
  return m_vehicleSpawnCountMax < 0 || int(m_spawnedVehicles.size()) < m_vehicleSpawnCountMax;
}

bool TrafficSystem::VehicleHasFocus(const TrafficSystemVehicle* a_vehicle) const {
  return m_followCameraScript && a_vehicle && m_followCameraScript->m_vehicleToFollow == a_vehicle;
}

void TrafficSystem::SetTrafficSystemPiece(TrafficSystemTooltip a_tooltip, TrafficSystemPiece* a_obj) {
  if (a_tooltip == TrafficSystemTooltip::ANCHOR) AnchorTrafficSystemPiece = a_obj;
  if (a_tooltip == TrafficSystemTooltip::EDIT) EditTrafficSystemPiece = a_obj;
  PositionTooltip(a_tooltip, a_obj);
}

void TrafficSystem::PositionTooltip(TrafficSystemTooltip a_tooltip, const TrafficSystemPiece* a_obj) {
  constexpr float anchorAbove = 2, editAbove = 2.4f;  // metres over the top of the piece
  const bool anchor = a_tooltip == TrafficSystemTooltip::ANCHOR;
  const Ref<SceneObject>& tooltip = anchor ? TooltipAnchor : TooltipEdit;
  if (!tooltip || !a_obj) return;
  const float half = a_obj->m_renderer ? a_obj->m_renderer->WorldBounds().Size().y / 2 : 0;
  tooltip->transform->SetWorldPosition(a_obj->transform->WorldPosition() +
                                       vec3(0, half + (anchor ? anchorAbove : editAbove), 0));
}

void TrafficSystem::ShowTooltip(TrafficSystemTooltip a_tooltip, bool a_show) {
  if (a_tooltip == TrafficSystemTooltip::ANCHOR && TooltipAnchor) TooltipAnchor->SetActive(a_show);
  if (a_tooltip == TrafficSystemTooltip::EDIT && TooltipEdit) TooltipEdit->SetActive(a_show);
}

void ToolTip::OnStart() { object->SetActive(!m_disableOnStart); }
