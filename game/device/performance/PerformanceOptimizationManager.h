#pragma once
#include "game/core/EventManager.h"

namespace Qv::Utils::Performance {

// Spreads work over frames: one action at the end of each.
class PerformanceOptimizationManager : public Singleton<PerformanceOptimizationManager> {
 public:
  void EnqueueMainThreadAction(std::function<void()> action);  // from any thread
  void BatchEvents(std::vector<Tandrel::EventType> events);    // one each frame
  Routine ProcessBatchedEvents(std::vector<Tandrel::EventType> events);

  void OnStart() override;
  MEMBERS(PerformanceOptimizationManager, Component)

 private:
  Routine Drain();
  std::mutex queueLock;
  std::deque<std::function<void()>> mainThreadQueue;
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::PerformanceOptimizationManager;
