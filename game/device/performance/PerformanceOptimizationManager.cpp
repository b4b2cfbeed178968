#include "game/device/performance/PerformanceOptimizationManager.h"

namespace Qv::Utils::Performance {
REGISTER(PerformanceOptimizationManager)
void PerformanceOptimizationManager::EnqueueMainThreadAction(std::function<void()>) {
  NotBuilt("PerformanceOptimizationManager::EnqueueMainThreadAction");
}
void PerformanceOptimizationManager::BatchEvents(std::vector<Tandrel::EventType>) {
  NotBuilt("PerformanceOptimizationManager::BatchEvents");
}
Routine PerformanceOptimizationManager::ProcessBatchedEvents(std::vector<Tandrel::EventType>) {
  NotBuilt("PerformanceOptimizationManager::ProcessBatchedEvents");
  co_return;
}
void PerformanceOptimizationManager::OnStart() { NotBuilt("PerformanceOptimizationManager::OnStart"); }
Routine PerformanceOptimizationManager::Drain() {
  NotBuilt("PerformanceOptimizationManager::Drain");
  co_return;
}
}  // namespace Qv::Utils::Performance
