#pragma once
#include "game/core/Singleton.h"

namespace Qv::Utils {

// What a pooled copy may want to know.
class IPoolable {
 public:
  virtual ~IPoolable() = default;
  virtual void OnPoolGet() {}
  virtual void OnPoolReturn() {}
};

// Copies of a template that come and go are switched on and off instead of being made anew.
class ObjectPoolingManager : public Singleton<ObjectPoolingManager> {
 public:
  struct PoolConfig {
    std::string poolKey;
    Ref<SceneObject> object;  // the template
    int initialPoolSize = 10, maxPoolSize = 50;
    bool expandable = true, prewarm = true;
  };
  void CreatePool(const PoolConfig& config);
  SceneObject* Get(const std::string& poolKey, vec3 position, quat rotation, SceneObject* parent = nullptr);
  void Return(SceneObject* object);
  void ReturnDelayed(SceneObject* object, float delay);
  void WarmPool(const std::string& poolKey, int count);
  void ClearPool(const std::string& poolKey);
  int GetAvailableCount(const std::string& poolKey) const;
  int GetTotalCount(const std::string& poolKey) const;
  MEMBERS(ObjectPoolingManager, Component)

 private:
  struct Pool {
    PoolConfig config;
    Ref<SceneObject> container;
    std::deque<Ref<SceneObject>> available;
    std::vector<Ref<SceneObject>> all;
  };
  void MakeCopy(Pool& pool);
  Pool* PoolOf(const SceneObject* object);
  SceneObject* Root();
  std::map<std::string, Pool> pools;
  Ref<SceneObject> poolContainer;
};

}  // namespace Qv::Utils

using Qv::Utils::ObjectPoolingManager;
