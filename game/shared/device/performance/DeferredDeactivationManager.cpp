#include "game/shared/device/performance/DeferredDeactivationManager.h"

REGISTER(DeferredDeactivationManager)

void DeferredDeactivationManager::DeferredDeactivate(SceneObject* target) {
  DeferredDeactivate(std::vector<SceneObject*>{target});
}

void DeferredDeactivationManager::DeferredDeactivate(const std::vector<SceneObject*>& objects) {
  for (SceneObject* target : objects)
    if (target && target->Active()) deactivationQueue.push_back(target);
  StartProcessing();
}

void DeferredDeactivationManager::ImmediateDeactivate(SceneObject* target) {
  if (target && target->Active()) target->SetActive(false);
}

void DeferredDeactivationManager::FallbackImmediateDeactivation(const std::vector<SceneObject*>& objects) {
  for (SceneObject* target : objects) ImmediateDeactivate(target);
}

void DeferredDeactivationManager::Keep(const SceneObject* target) {
  std::erase_if(deactivationQueue, [&](const Ref<SceneObject>& queued) { return queued == target; });
}

void DeferredDeactivationManager::ClearQueue() {
  deactivationQueue.clear();
  deactivationCoroutine.Stop();
  isProcessing = false;
}

void DeferredDeactivationManager::StartProcessing() {
  if (!isProcessing && !deactivationQueue.empty()) deactivationCoroutine = Run(ProcessDeactivationQueue());
}

// Deactivating an object never throws: errors in its handlers are caught and logged one by one.
Routine DeferredDeactivationManager::ProcessDeactivationQueue() {
  isProcessing = true;
  const Finally ended([this] { isProcessing = false; });
  for (const double began = Time::now; !deactivationQueue.empty(); co_await NextFrame()) {
    if (Time::now - began > double(SAFETY_TIMEOUT)) {
      LogWarning("Deferred deactivation timed out. Clearing remaining queue.");
      deactivationQueue.clear();
      co_return;
    }
    const double deadline = Time::RealNow() + double(SHARE_OF_FRAME) / 1000;
    for (int i = 0; i < MAX_DEACTIVATIONS_PER_FRAME && !deactivationQueue.empty() && Time::RealNow() <= deadline; ++i) {
      const Ref<SceneObject> next = deactivationQueue.front();
      deactivationQueue.pop_front();
      ImmediateDeactivate(next.Get());
    }
  }
}
