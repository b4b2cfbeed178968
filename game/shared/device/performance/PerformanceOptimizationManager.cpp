#include "game/shared/device/performance/PerformanceOptimizationManager.h"

#include "game/shared/device/performance/FlushPreferences.h"
#include "game/shared/save/QvPrefs.h"

namespace Qv::Utils::Performance {

REGISTER(PerformanceOptimizationManager)

void PerformanceOptimizationManager::OnStart() {
  debugLoggingEnabled = false;
  Run(Drain());
}

void PerformanceOptimizationManager::EnqueueMainThreadAction(std::function<void()> action) {
  std::lock_guard guard(queueLock);
  mainThreadQueue.push_back(std::move(action));
}

void PerformanceOptimizationManager::RaiseLater(Tandrel::EventType event) {
  Instance()->EnqueueMainThreadAction([event] { Tandrel::EventManager::Instance()->PropagateEvent(event); });
}

Routine PerformanceOptimizationManager::Drain() {
  for (;; co_await EndOfFrame()) RunNextAction();
}

void PerformanceOptimizationManager::RunNextAction() {
  std::function<void()> next;
  {
    std::lock_guard guard(queueLock);
    if (mainThreadQueue.empty()) return;
    next = std::move(mainThreadQueue.front());
    mainThreadQueue.pop_front();
  }
  if (next) Guard("[PERF] queued action", next);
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

SceneObject* PerformanceOptimizationManager::GetCachedSceneObject(const std::string& name) {
  const auto [known, isNew] = cachedSceneObjects.try_emplace(name);
  if (isNew) known->second = FindByName(name);
  return known->second.Get();
}

void PerformanceOptimizationManager::ClearCache() {
  cachedSingletons.clear();
  cachedSceneObjects.clear();
}

Task<bool> PerformanceOptimizationManager::SaveText(const std::string& key, std::function<std::string()> makeText) {
  const auto stored = Task<bool>::Begin();
  Run(Store("Async_" + key, std::move(makeText), stored));
  return stored;
}

// Only the text is created on another thread: preferences are written on the main thread.
Routine PerformanceOptimizationManager::Store(std::string key, std::function<std::string()> makeText,
                                              Task<bool> stored) {
  const Finally ended([stored] { stored.Complete(false); });  // in case the manager is destroyed before the end
  bool written = false;
  try {
    const std::string text = co_await Task<std::string>::Run(std::move(makeText));
    QvPrefs::SetString(key, text);
    written = true;
  } catch (const std::exception& error) {
    if (debugLoggingEnabled) LogWarning("Failed to save data async: {}", error.what());
  }
  // Goes through the queue, so that at most one value per frame is flushed.
  const auto flushed = Task<bool>::Begin();
  EnqueueMainThreadAction([flushed] {
    FlushPreferences().Then([flushed](const Task<bool>& done) { flushed.Complete(done.Succeeded() && done.Value()); });
  });
  const bool onDisk = co_await flushed;
  stored.Complete(written && onDisk);
}

void PerformanceOptimizationManager::LogPerformance(const std::string& message) {
  if (debugLoggingEnabled) Log("[PERF] {}", message);
}

}  // namespace Qv::Utils::Performance
