#include "game/shared/device/performance/ObjectPoolingManager.h"

namespace Qv::Utils {

REGISTER(PoolableComponent)
REGISTER(ObjectPoolingManager)

namespace {

int CountLiving(const std::deque<Ref<SceneObject>>& copies) {
  return int(std::count_if(copies.begin(), copies.end(), [](const auto& copy) { return bool(copy); }));
}

}  // namespace

void ObjectPoolingManager::OnStart() {
  Root();
  for (const PoolConfig& config : poolConfigs) CreatePool(config);
}

void ObjectPoolingManager::OnDestroy() {
  for (const auto& [key, pool] : pools) ClearPool(key);
}

SceneObject* ObjectPoolingManager::Root() {
  if (!poolContainer) poolContainer = new SceneObject("ObjectPools", object);
  return poolContainer.Get();
}

ObjectPoolingManager::Pool* ObjectPoolingManager::PoolNamed(const std::string& key) {
  Pool* pool = Lookup(pools, key);
  if (pool) pool->RemoveDestroyed();
  return pool;
}

ObjectPoolingManager::Pool* ObjectPoolingManager::PoolOf(const SceneObject* copy) {
  for (auto& [key, pool] : pools)
    if (copy && copy->Alive() && Contains(pool.allCopies, copy)) return &pool;
  return nullptr;
}

void ObjectPoolingManager::CreatePool(const PoolConfig& config) {
  if (config.poolKey.empty() || !config.object) return LogError("Invalid pool configuration");
  if (pools.count(config.poolKey)) return LogWarning("Pool {} already exists", config.poolKey);
  Pool& pool = pools[config.poolKey];
  pool.config = config;
  pool.container = new SceneObject("Pool_" + config.poolKey, Root());
  if (config.prewarm) pool.MakeCopies(config.initialPoolSize);
}

void ObjectPoolingManager::Pool::MakeCopies(int count) {
  if (!config.object) return LogError("Pool {} has lost its template", config.poolKey);
  for (int i = 0; i < count; ++i) {
    SceneObject* copy = CopyObject(config.object.Get(), container.Get());
    copy->SetActive(false);
    copy->name = fmt::format("{}_{}", config.poolKey, allCopies.size());
    available.push_back(copy);
    allCopies.push_back(copy);
  }
}

void ObjectPoolingManager::Pool::RemoveDestroyed() {
  for (Copies* copies : {&available, &allCopies}) std::erase_if(*copies, [](const auto& copy) { return !copy; });
}

void ObjectPoolingManager::WarmPool(const std::string& poolKey, int count) {
  Pool* pool = PoolNamed(poolKey);
  if (!pool) return LogError("Pool {} doesn't exist", poolKey);
  pool->MakeCopies(std::min(count, pool->config.maxPoolSize - int(pool->allCopies.size())));
}

void ObjectPoolingManager::ClearPool(const std::string& poolKey) {
  Pool* pool = PoolNamed(poolKey);
  if (!pool) return LogWarning("Pool {} doesn't exist", poolKey);
  for (const auto& copy : pool->allCopies) Destroy(copy.Get());
  pool->allCopies.clear();
  pool->available.clear();
}

int ObjectPoolingManager::GetAvailableCount(const std::string& poolKey) const {
  const Pool* pool = Lookup(pools, poolKey);
  return pool ? CountLiving(pool->available) : 0;
}

int ObjectPoolingManager::GetTotalCount(const std::string& poolKey) const {
  const Pool* pool = Lookup(pools, poolKey);
  return pool ? CountLiving(pool->allCopies) : 0;
}

SceneObject* ObjectPoolingManager::Get(const std::string& poolKey, vec3 position, quat rotation, SceneObject* parent) {
  Pool* pool = PoolNamed(poolKey);
  if (!pool) {
    LogError("Pool {} doesn't exist", poolKey);
    return nullptr;
  }
  const bool mayGrow = pool->config.expandable && int(pool->allCopies.size()) < pool->config.maxPoolSize;
  if (pool->available.empty() && mayGrow) pool->MakeCopies(1);
  if (pool->available.empty()) {
    LogWarning("Pool {} is at max capacity", poolKey);
    return nullptr;
  }
  SceneObject* copy = pool->available.front().Get();
  pool->available.pop_front();
  copy->transform->SetWorldPose(position, rotation);
  if (parent) copy->SetParent(parent);
  copy->SetActive(true);
  if (IPoolable* poolable = copy->Get<IPoolable>()) poolable->OnPoolGet();
  return copy;
}

void ObjectPoolingManager::Return(SceneObject* copy) {
  Pool* pool = PoolOf(copy);
  if (!pool) return LogWarning("Trying to return non-pooled object");
  if (Contains(pool->available, copy)) return;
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

}  // namespace Qv::Utils
