#include "game/shared/startup/SceneOptimizationConfig.h"

#include "game/shared/startup/ShaderVariantPreloader.h"

REGISTER(SceneOptimizationConfig)

namespace {
Ref<SceneOptimizationConfig> _instance;
}

SceneOptimizationConfig* SceneOptimizationConfig::Instance() {
  if (!_instance) _instance = Find<SceneOptimizationConfig>();
  return _instance.Get();
}

std::string SceneOptimizationConfig::GetLevelSceneName(const std::string& originalName) {
  const bool isCity = originalName == ShaderVariantPreloader::CitySceneNamePrefix;
  const bool optimized = isCity && Instance() && Instance()->useOptimizedScene;
  return optimized ? originalName + "_CityLodComparison" : originalName;
}

void SceneOptimizationConfig::OnCreate() {
  if (_instance && _instance != this) return Destroy(object);
  _instance = this;
  object->KeepAcrossScenes();
}
