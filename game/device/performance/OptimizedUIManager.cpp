#include "game/device/performance/OptimizedUIManager.h"

namespace Qv::Utils::Performance {
REGISTER(OptimizedUIManager)
OptimizedUIManager* OptimizedUIManager::Instance() {
  NotBuilt("OptimizedUIManager::Instance");
  return {};
}
void OptimizedUIManager::OptimizedSetActive(SceneObject*, bool, float) {
  NotBuilt("OptimizedUIManager::OptimizedSetActive");
}
void OptimizedUIManager::SafeSetActive(SceneObject*, bool) { NotBuilt("OptimizedUIManager::SafeSetActive"); }
}  // namespace Qv::Utils::Performance
