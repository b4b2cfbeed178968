#pragma once
#include <deque>

#include "game/shared/core/EventManager.h"

namespace Qv::Utils::Performance {

// Spreads work over several frames: runs one queued action at the end of each frame, and raises one batched event per
// frame. Also caches the objects that it was asked to find, and stores values without blocking the frame.
class PerformanceOptimizationManager : public Singleton<PerformanceOptimizationManager> {
 public:
  bool debugLoggingEnabled = false;  // always turned off at the start, whatever content sets

  void EnqueueMainThreadAction(std::function<void()> action);            // from any thread
  static void RaiseLater(Tandrel::EventType event);                      // at the end of this frame or of a later one
  void BatchEvents(std::vector<Tandrel::EventType> events);              // one per frame
  Routine ProcessBatchedEvents(std::vector<Tandrel::EventType> events);  // the same, for any component to run

  // The result is cached until ClearCache(), even if nothing was found.
  SceneObject* GetCachedSceneObject(const std::string& name);
  template <class T>
  T* GetCachedSingleton() {
    const auto [known, isNew] = cachedSingletons.try_emplace(&T::StaticType());
    if (isNew) known->second = Find<T>();
    return static_cast<T*>(known->second.Get());
  }
  void ClearCache();

  // Stored as "Async_KEY" in the preferences. Returns false if that failed.
  template <class T>
  Task<bool> SaveDataAsync(const std::string& key, T data) {
    return SaveText(key, [data = std::move(data)] { return JsonText(ToJson(data)); });
  }
  void LogPerformance(const std::string& message);

  void OnStart() override;
  MEMBERS(PerformanceOptimizationManager, Component, debugLoggingEnabled, ClearCache)

 private:
  Routine Drain();  // runs one queued action per frame
  void RunNextAction();
  Task<bool> SaveText(const std::string& key, std::function<std::string()> makeText);
  Routine Store(std::string key, std::function<std::string()> makeText, Task<bool> stored);

  std::mutex queueLock;
  std::deque<std::function<void()>> mainThreadQueue;
  std::unordered_map<const Type*, Ref<Component>> cachedSingletons;
  std::unordered_map<std::string, Ref<SceneObject>> cachedSceneObjects;
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::PerformanceOptimizationManager;
