#include "game/device/performance/OptimizedUIManager.h"

namespace Qv::Utils::Performance {

REGISTER(OptimizedUIManager)

OptimizedUIManager* OptimizedUIManager::Instance() {
  if (!instance) instance = Find<OptimizedUIManager>();
  if (!instance) {
    instance = (new SceneObject("OptimizedUIManager"))->Add<OptimizedUIManager>();
    instance->object->KeepAcrossScenes();
  }
  return instance.Get();
}

// A later request for the same object takes the place of one that still waits.
void OptimizedUIManager::OptimizedSetActive(SceneObject* target, bool active, float delay) {
  if (!target) return;
  if (const auto waiting = pendingActivations.find(target->Id()); waiting != pendingActivations.end()) {
    waiting->second.Stop();
    pendingActivations.erase(waiting);
  }
  if (delay <= 0) return QueueSwitch(target, active);
  pendingActivations[target->Id()] = Run([this, target = Ref<SceneObject>(target), active, delay]() -> Routine {
    const uint64_t id = target->Id();
    co_await Seconds(delay);
    SafeSetActive(target.Get(), active);
    pendingActivations.erase(id);
  });
}

void OptimizedUIManager::SafeSetActive(SceneObject* target, bool active) {
  if (target && target->ActiveSelf() != active) target->SetActive(active);
}

void OptimizedUIManager::QueueSwitch(SceneObject* target, bool active) {
  uiOperationQueue.emplace_back(target, active);
  if (!isProcessingQueue) Run(WorkOff());
}

// Two switches a frame, one after a slow frame.
Routine OptimizedUIManager::WorkOff() {
  const Finally done([this] { isProcessingQueue = false; });
  isProcessingQueue = true;
  constexpr float fast = 0.016f;  // seconds
  while (!uiOperationQueue.empty()) {
    for (int i = Time::unscaledDelta < fast ? 2 : 1; i > 0 && !uiOperationQueue.empty(); --i) {
      const auto [target, active] = uiOperationQueue.front();
      uiOperationQueue.pop_front();
      SafeSetActive(target.Get(), active);
    }
    if (!uiOperationQueue.empty()) co_await NextFrame();
  }
}

}  // namespace Qv::Utils::Performance
