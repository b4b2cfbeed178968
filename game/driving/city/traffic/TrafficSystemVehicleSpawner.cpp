#include "game/driving/city/traffic/TrafficSystemVehicleSpawner.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

REGISTER(TrafficSystemVehicleSpawner)

void TrafficSystemVehicleSpawner::OnCreate() {
  if (MeshRenderer* renderer = Get<MeshRenderer>()) renderer->SetEnabled(false);
}

void TrafficSystemVehicleSpawner::OnStart() { Run(Spawn()); }

Routine TrafficSystemVehicleSpawner::Spawn() {
  if (TrafficSystem* traffic = TrafficSystem::Instance()) traffic->RegisterVehicleSpawner(this);
  for (int i = 0; i < m_totalToSpawn; ++i)
    if (TrafficSystemVehicle* vehicle = SpawnRandomVehicle(true)) {
      vehicle->object->SetActive(false);
      m_vehiclePool.push_back(vehicle);
    }
  co_await Seconds(m_onStartDelay);
  while (m_totalSpawned < m_totalToSpawn) {
    if (IsFree()) {
      const size_t next = size_t(m_totalSpawned++);
      if (next < m_vehiclePool.size() && m_vehiclePool[next]) m_vehiclePool[next]->object->SetActive(true);
    }
    co_await Seconds(m_spawnDelayBetweenTries);
  }
}

bool TrafficSystemVehicleSpawner::IsFree() const {
  Collider* found[32];
  const int count = Physics::OverlapSphere(transform->WorldPosition(), m_spawnCheckRadius, found);
  return std::none_of(found, found + count,
                      [](const Collider* c) { return c->object->GetInParents<TrafficSystemVehicle>(); });
}

TrafficSystemVehicle* TrafficSystemVehicleSpawner::SpawnRandomVehicle(bool a_ignoreChangeOfSpawning) {
  const TrafficSystem* traffic = TrafficSystem::Instance();
  if (m_vehiclePrefabs.empty() || (traffic && !traffic->CanSpawn())) return nullptr;
  if (!a_ignoreChangeOfSpawning && Random::Value() > m_nodeVehicleSpawnChance) return nullptr;
  const auto& prefab = Random::OneOf(m_vehiclePrefabs);
  if (!prefab) return nullptr;
  SceneObject* car = CopyAt(prefab->object, transform->WorldPosition(), transform->WorldRotation());
  TrafficSystemVehicle* vehicle = car->Get<TrafficSystemVehicle>();
  vehicle->m_nextNode = m_startNode;
  vehicle->m_velocityMax = Random::Range(m_randVelocityMin, m_randVelocityMax);
  return vehicle;
}

void TrafficSystemVehicleSpawner::RespawnVehicle() {
  Run([this]() -> Routine {
    while (!IsFree()) co_await Seconds(m_spawnDelayBetweenTries);
  });
}
