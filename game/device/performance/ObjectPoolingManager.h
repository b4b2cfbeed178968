#pragma once
#include "game/core/Singleton.h"

namespace Qv::Utils {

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
  MEMBERS(ObjectPoolingManager, Component)
};

}  // namespace Qv::Utils

using Qv::Utils::ObjectPoolingManager;
