#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"

namespace Qv::Utils {

// Called on one component of a pooled object when the object is taken from the pool, and when it is returned.
class IPoolable {
 public:
  virtual ~IPoolable() = default;
  virtual void OnPoolGet() = 0;
  virtual void OnPoolReturn() = 0;
};

class PoolableComponent : public Component, public IPoolable {
 public:
  void OnPoolGet() override {}
  void OnPoolReturn() override {}
  MEMBERS(PoolableComponent, Component)
};

// Reuses copies of a template by activating and deactivating them. If a copy is attached to an object of a scene and
// destroyed with it, the pool creates another one.
class ObjectPoolingManager : public Singleton<ObjectPoolingManager> {
 public:
  struct PoolConfig {
    std::string poolKey;
    Ref<SceneObject> object;  // the template
    int initialPoolSize = 10, maxPoolSize = 50;
    bool expandable = true;  // creates more if none is available
    bool prewarm = true;     // creates the first ones immediately
  };
  std::vector<PoolConfig> poolConfigs;

  void CreatePool(const PoolConfig& config);
  // Returns null if all copies are in use and no more may be created.
  SceneObject* Get(const std::string& poolKey, vec3 position, quat rotation, SceneObject* parent = nullptr);
  void Return(SceneObject* object);
  void ReturnDelayed(SceneObject* object, float delay);  // after `delay` seconds, even if it has been given out again
  void WarmPool(const std::string& poolKey, int count);
  void ClearPool(const std::string& poolKey);  // including copies that are in use
  int GetAvailableCount(const std::string& poolKey) const;
  int GetTotalCount(const std::string& poolKey) const;

  void OnStart() override;
  void OnDestroy() override;
  MEMBERS(ObjectPoolingManager, Component, poolConfigs)

 private:
  using Copies = std::deque<Ref<SceneObject>>;
  struct Pool {
    PoolConfig config;
    Ref<SceneObject> container;
    Copies available, allCopies;

    void RemoveDestroyed();
    void MakeCopies(int count);
  };
  SceneObject* Root();                      // `poolContainer`, created if necessary
  Pool* PoolNamed(const std::string& key);  // also removes destroyed copies from it
  Pool* PoolOf(const SceneObject* copy);

  std::map<std::string, Pool> pools;
  Ref<SceneObject> poolContainer;
};
FIELDS(ObjectPoolingManager::PoolConfig, poolKey, object, initialPoolSize, maxPoolSize, expandable, prewarm)

}  // namespace Qv::Utils

using Qv::Utils::ObjectPoolingManager;
