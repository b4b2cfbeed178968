#pragma once
#include <deque>

#include "game/shared/core/EventManager.h"

namespace Qv::Utils::Performance {

// Spreads the work that a change causes over frames: one action at the end of each, one event in each. It also
// remembers the objects that it was asked to find, and stores a value without holding up the frame.
class PerformanceOptimizationManager : public Singleton<PerformanceOptimizationManager> {
 public:
  bool debugLoggingEnabled = false;  // off after the start, whatever content says

  void EnqueueMainThreadAction(std::function<void()> action);  // from any thread
  static void TellLater(Tandrel::EventType event);             // at the end of this frame or of a later one
  void BatchEvents(std::vector<Tandrel::EventType> events);
  Routine ProcessBatchedEvents(std::vector<Tandrel::EventType> events);  // for any component to run

  // Whether something was found is remembered until ClearCache.
  SceneObject* GetCachedSceneObject(const std::string& name);
  template <class T>
  T* GetCachedSingleton() {
    const auto [known, isNew] = cachedSingletons.try_emplace(&T::StaticType());
    if (isNew) known->second = Find<T>();
    return static_cast<T*>(known->second.Get());
  }
  void ClearCache();

  // Under "Async_KEY" in the preferences. False when it could not be stored.
  template <class T>
  Task<bool> SaveDataAsync(const std::string& key, T data) {
    return SaveText(key, [data = std::move(data)] { return JsonText(ToJson(data)); });
  }
  void LogPerformance(const std::string& message);

  void OnStart() override;
  MEMBERS(PerformanceOptimizationManager, Component, debugLoggingEnabled, ClearCache)

 private:
  Routine Drain();
  void RunNextAction();
  Task<bool> SaveText(const std::string& key, std::function<std::string()> write);
  Routine Store(std::string key, std::function<std::string()> write, Task<bool> stored);

  std::mutex queueLock;
  std::deque<std::function<void()>> mainThreadQueue;
  std::unordered_map<const Type*, Ref<Component>> cachedSingletons;
  std::unordered_map<std::string, Ref<SceneObject>> cachedSceneObjects;
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::PerformanceOptimizationManager;
