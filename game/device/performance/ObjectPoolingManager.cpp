#include "game/device/performance/ObjectPoolingManager.h"

namespace Qv::Utils {
REGISTER(ObjectPoolingManager)
void ObjectPoolingManager::CreatePool(const PoolConfig&) { NotBuilt("ObjectPoolingManager::CreatePool"); }
SceneObject* ObjectPoolingManager::Get(const std::string&, vec3, quat, SceneObject*) {
  NotBuilt("ObjectPoolingManager::Get");
  return {};
}
void ObjectPoolingManager::Return(SceneObject*) { NotBuilt("ObjectPoolingManager::Return"); }
}  // namespace Qv::Utils
