#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"

namespace Qv::Utils {

// What a pooled copy may want to know. One component on the copy itself is told, none further down.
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

// Copies of a template that come and go are switched on and off instead of being created again. A copy that code puts
// below an object of a scene is destroyed with that object; the pool then makes another.
class ObjectPoolingManager : public Singleton<ObjectPoolingManager> {
 public:
  struct PoolConfig {
    std::string poolKey;
    Ref<SceneObject> object;  // the template
    int initialPoolSize = 10, maxPoolSize = 50;
    bool expandable = true;  // makes more when none is left
    bool prewarm = true;     // makes the first ones at once
  };
  std::vector<PoolConfig> poolConfigs;

  void CreatePool(const PoolConfig& config);
  // None while all copies are in use and no more may be made.
  SceneObject* Get(const std::string& poolKey, vec3 position, quat rotation, SceneObject* parent = nullptr);
  void Return(SceneObject* object);
  void ReturnDelayed(SceneObject* object, float delay);  // after seconds, even if it has been given out again
  void WarmPool(const std::string& poolKey, int count);
  void ClearPool(const std::string& poolKey);  // those in use, too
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
    Copies available, all;

    void ForgetDestroyed();
    void MakeCopies(int count);
  };
  SceneObject* Root();
  Pool* PoolNamed(const std::string& key);
  Pool* PoolOf(const SceneObject* copy);

  std::map<std::string, Pool> pools;
  Ref<SceneObject> poolContainer;
};
FIELDS(ObjectPoolingManager::PoolConfig, poolKey, object, initialPoolSize, maxPoolSize, expandable, prewarm)

}  // namespace Qv::Utils

using Qv::Utils::ObjectPoolingManager;
