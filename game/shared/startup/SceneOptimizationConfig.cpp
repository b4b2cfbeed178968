#include "game/shared/startup/SceneOptimizationConfig.h"

REGISTER(SceneOptimizationConfig)

namespace {
Ref<SceneOptimizationConfig> _instance;
}

SceneOptimizationConfig* SceneOptimizationConfig::Instance() {
  if (!_instance) _instance = Find<SceneOptimizationConfig>();
  return _instance.Get();
}

std::string SceneOptimizationConfig::GetLevelSceneName(const std::string& originalName) {
  const bool optimized = originalName == "game_newroadnetwork" && Instance() && Instance()->useOptimizedScene;
  return optimized ? "game_newroadnetwork_CityLodComparison" : originalName;
}

void SceneOptimizationConfig::OnCreate() {
  if (_instance && _instance != this) return Destroy(object);
  _instance = this;
  object->KeepAcrossScenes();
}
