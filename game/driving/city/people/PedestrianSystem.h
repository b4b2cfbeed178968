#pragma once
#include "game/Game.h"

class PedestrianNode;
class PedestrianObject;
class VKX_CarControllerV3;

// A random sequence for pedestrians only. They would otherwise change the random numbers of a race, and how it ends.
Random::Sequence& PedestrianRandom();

// A spawn point, where a new pedestrian appears when another one has left.
class PedestrianObjectSpawner : public Component {
 public:
  Ref<PedestrianNode> m_startNode;
  void RespawnObject();
  MEMBERS(PedestrianObjectSpawner, Component, m_startNode)
};

// Creates pedestrians, and keeps a list of them. `m_numOfObjectsSpawnedPerNode` is 0 in the city, where NearbyPeople
// places them all.
class PedestrianSystem : public Component {
 public:
  static constexpr int order = -30;  // before the pedestrians that register with it
  enum class ObjectFrequency { HIGH, MEDIUM, LOW };
  static PedestrianSystem* Instance();  // null while no city is loaded

  float m_globalSpeedVariation = 0, m_globalLanePosVariation = 0;
  int m_numOfObjectsSpawnedPerNode = 1;
  std::vector<Ref<SceneObject>> m_objectPrefabs;
  std::vector<Colour> tops, trousers;  // each pedestrian wears one of each
  std::vector<Ref<PedestrianObjectSpawner>> m_objectSpawners;
  std::vector<Ref<PedestrianObject>> m_spawnedObjects;
  Ref<Transform> pedestriansParent;

  void RegisterObject(PedestrianObject* a_obj);
  void UnRegisterObject(PedestrianObject* a_obj);  // then a random spawner creates another one
  PedestrianObject* SpawnOn(PedestrianNode& node);

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(PedestrianSystem, Component, m_globalSpeedVariation, m_globalLanePosVariation, m_numOfObjectsSpawnedPerNode,
          m_objectPrefabs, tops, trousers, m_objectSpawners, pedestriansParent)

 private:
  int spawned = 0;
};
