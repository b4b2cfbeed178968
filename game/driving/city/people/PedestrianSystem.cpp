#include "game/driving/city/people/PedestrianSystem.h"

#include "game/driving/city/people/PedestrianNode.h"
#include "game/driving/city/people/PedestrianObject.h"

REGISTER(PedestrianSystem)
REGISTER(PedestrianObjectSpawner)

namespace {

Ref<PedestrianSystem> peopleRegistry;

}  // namespace

Random::Sequence& PedestrianRandom() {
  static Random::Sequence sequence(20);
  return sequence;
}

PedestrianSystem* PedestrianSystem::Instance() { return peopleRegistry.Get(); }

void PedestrianSystem::OnCreate() {
  if (peopleRegistry && peopleRegistry != this) return Destroy(this);
  peopleRegistry = this;
}

void PedestrianSystem::OnStart() {
  for (PedestrianNode* node : FindAll<PedestrianNode>())
    for (int i = 0; i < m_numOfObjectsSpawnedPerNode; ++i) SpawnOn(*node);
}

PedestrianObject* PedestrianSystem::SpawnOn(PedestrianNode& node) {
  if (m_objectPrefabs.empty()) return nullptr;
  const auto& prefab = PedestrianRandom().OneOf(m_objectPrefabs);
  if (!prefab) return nullptr;
  SceneObject* walker = CopyAt(prefab.Get(), transform->WorldPosition(), transform->WorldRotation());
  walker->name = fmt::format("Ped-{}", spawned++);
  PedestrianObject* pedestrian = walker->Get<PedestrianObject>();
  if (pedestrian) pedestrian->Spawn(node.transform->WorldPosition(), &node, pedestriansParent.Get());
  return pedestrian;
}

void PedestrianSystem::RegisterObject(PedestrianObject* a_obj) { m_spawnedObjects.push_back(a_obj); }

void PedestrianSystem::UnRegisterObject(PedestrianObject* a_obj) {
  std::erase_if(m_spawnedObjects, [&](const auto& walker) { return walker == a_obj; });
  if (m_objectSpawners.empty()) return;
  if (const auto& spawner = PedestrianRandom().OneOf(m_objectSpawners)) spawner->RespawnObject();
}

void PedestrianObjectSpawner::RespawnObject() {
  if (PedestrianSystem* people = PedestrianSystem::Instance(); people && m_startNode) people->SpawnOn(*m_startNode);
}
