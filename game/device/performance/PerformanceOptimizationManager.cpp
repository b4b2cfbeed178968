#include "game/device/performance/PerformanceOptimizationManager.h"

namespace Qv::Utils::Performance {

REGISTER(PerformanceOptimizationManager)

void PerformanceOptimizationManager::OnStart() { Run(Drain()); }

void PerformanceOptimizationManager::EnqueueMainThreadAction(std::function<void()> action) {
  std::lock_guard guard(queueLock);
  mainThreadQueue.push_back(std::move(action));
}

Routine PerformanceOptimizationManager::Drain() {
  for (;; co_await EndOfFrame()) {
    std::function<void()> next;
    {
      std::lock_guard guard(queueLock);
      if (mainThreadQueue.empty()) continue;
      next = std::move(mainThreadQueue.front());
      mainThreadQueue.pop_front();
    }
    if (next) Guard("[PERF] queued action", next);
  }
}

void PerformanceOptimizationManager::BatchEvents(std::vector<Tandrel::EventType> events) {
  Run(ProcessBatchedEvents(std::move(events)));
}

Routine PerformanceOptimizationManager::ProcessBatchedEvents(std::vector<Tandrel::EventType> events) {
  for (const Tandrel::EventType event : events) {
    Tandrel::EventManager::Instance()->PropagateEvent(event);
    co_await NextFrame();
  }
}

}  // namespace Qv::Utils::Performance
