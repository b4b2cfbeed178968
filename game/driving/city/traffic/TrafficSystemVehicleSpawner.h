#pragma once
#include "game/Game.h"

class TrafficSystemNode;
class TrafficSystemVehicle;

// Spawns cars at its position, one after the other, whenever there is room.
class TrafficSystemVehicleSpawner : public Component {
 public:
  std::vector<Ref<TrafficSystemVehicle>> m_vehiclePrefabs;
  float m_nodeVehicleSpawnChance = 0;
  float m_onStartDelay = 2, m_spawnDelayBetweenTries = 5;  // seconds
  float m_spawnCheckDist = 0, m_spawnCheckRadius = 5;      // metres
  float m_randVelocityMin = 1, m_randVelocityMax = 5;      // m/s
  int m_totalToSpawn = 10, m_totalSpawned = 0;
  Ref<TrafficSystemNode> m_startNode;
  bool m_respawnVehicleOnVehicleDestroy = true;
  std::vector<Ref<TrafficSystemVehicle>> m_vehiclePool;

  void RespawnVehicle();  // no effect so far: waits until there is room, but spawns no car
  // `a_ignoreChangeOfSpawning`: spawns a car regardless of `m_nodeVehicleSpawnChance`.
  TrafficSystemVehicle* SpawnRandomVehicle(bool a_ignoreChangeOfSpawning);

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(TrafficSystemVehicleSpawner, Component, m_vehiclePrefabs, m_nodeVehicleSpawnChance, m_onStartDelay,
          m_spawnDelayBetweenTries, m_spawnCheckDist, m_spawnCheckRadius, m_randVelocityMin, m_randVelocityMax,
          m_totalToSpawn, m_startNode, m_respawnVehicleOnVehicleDestroy)

 private:
  Routine Spawn();
  bool IsFree() const;
};
