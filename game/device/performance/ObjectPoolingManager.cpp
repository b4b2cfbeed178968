#include "game/device/performance/ObjectPoolingManager.h"

namespace Qv::Utils {

REGISTER(ObjectPoolingManager)

SceneObject* ObjectPoolingManager::Root() {
  if (!poolContainer) poolContainer = new SceneObject("ObjectPools", object);
  return poolContainer.Get();
}

void ObjectPoolingManager::CreatePool(const PoolConfig& config) {
  if (config.poolKey.empty() || !config.object) return LogError("Invalid pool configuration");
  if (pools.count(config.poolKey)) return LogWarning("Pool {} already exists", config.poolKey);
  Pool& pool = pools[config.poolKey];
  pool.config = config;
  pool.container = new SceneObject("Pool_" + config.poolKey, Root());
  if (config.prewarm) WarmPool(config.poolKey, config.initialPoolSize);
}

void ObjectPoolingManager::MakeCopy(Pool& pool) {
  std::erase_if(pool.all, [](const auto& copy) { return !copy; });  // scenes take their copies along
  SceneObject* copy = CopyObject(pool.config.object.Get());
  copy->SetActive(false);
  copy->SetParent(pool.container.Get());
  copy->name = fmt::format("{}_{}", pool.config.poolKey, pool.all.size());
  pool.available.push_back(copy);
  pool.all.push_back(copy);
}

SceneObject* ObjectPoolingManager::Get(const std::string& poolKey, vec3 position, quat rotation, SceneObject* parent) {
  const auto found = pools.find(poolKey);
  if (found == pools.end()) return LogError("Pool {} doesn't exist", poolKey), nullptr;
  Pool& pool = found->second;
  std::erase_if(pool.available, [](const auto& copy) { return !copy; });
  if (pool.available.empty()) {
    if (!pool.config.expandable || GetTotalCount(poolKey) >= pool.config.maxPoolSize) {
      LogWarning("Pool {} is at max capacity", poolKey);
      return nullptr;
    }
    MakeCopy(pool);
  }
  SceneObject* copy = pool.available.front().Get();
  pool.available.pop_front();
  copy->transform->SetWorldPose(position, rotation);
  if (parent) copy->SetParent(parent);
  copy->SetActive(true);
  if (IPoolable* poolable = copy->Get<IPoolable>()) poolable->OnPoolGet();
  return copy;
}

ObjectPoolingManager::Pool* ObjectPoolingManager::PoolOf(const SceneObject* copy) {
  for (auto& [key, pool] : pools)
    if (copy && std::find(pool.all.begin(), pool.all.end(), copy) != pool.all.end()) return &pool;
  return nullptr;
}

void ObjectPoolingManager::Return(SceneObject* copy) {
  Pool* pool = PoolOf(copy);
  if (!pool) return LogWarning("Trying to return non-pooled object");
  if (std::find(pool->available.begin(), pool->available.end(), copy) != pool->available.end()) return;
  if (IPoolable* poolable = copy->Get<IPoolable>()) poolable->OnPoolReturn();
  copy->SetActive(false);
  copy->SetParent(pool->container.Get());
  copy->transform->SetPosition(vec3(0));
  copy->transform->SetRotation(quat(1, 0, 0, 0));
  pool->available.push_back(copy);
}

void ObjectPoolingManager::ReturnDelayed(SceneObject* copy, float delay) {
  Run([this, copy = Ref<SceneObject>(copy), delay]() -> Routine {
    co_await Seconds(delay);
    Return(copy.Get());
  });
}

void ObjectPoolingManager::WarmPool(const std::string& poolKey, int count) {
  const auto found = pools.find(poolKey);
  if (found == pools.end()) return LogError("Pool {} doesn't exist", poolKey);
  for (int i = std::min(count, found->second.config.maxPoolSize - GetTotalCount(poolKey)); i > 0; --i)
    MakeCopy(found->second);
}

void ObjectPoolingManager::ClearPool(const std::string& poolKey) {
  const auto found = pools.find(poolKey);
  if (found == pools.end()) return LogWarning("Pool {} doesn't exist", poolKey);
  for (const auto& copy : found->second.all)
    if (copy) Destroy(copy.Get());
  found->second.all.clear();
  found->second.available.clear();
}

int ObjectPoolingManager::GetAvailableCount(const std::string& poolKey) const {
  const auto found = pools.find(poolKey);
  return found == pools.end() ? 0
                              : int(std::count_if(found->second.available.begin(), found->second.available.end(),
                                                  [](const auto& copy) { return bool(copy); }));
}

int ObjectPoolingManager::GetTotalCount(const std::string& poolKey) const {
  const auto found = pools.find(poolKey);
  return found == pools.end() ? 0
                              : int(std::count_if(found->second.all.begin(), found->second.all.end(),
                                                  [](const auto& copy) { return bool(copy); }));
}

}  // namespace Qv::Utils
