#pragma once
#include "game/Game.h"

// For experiments: loads another version of the city scene, and missions with slower rivals.
class SceneOptimizationConfig : public Component {
 public:
  bool useOptimizedScene = false, useEasierAIVariant = false;

  static SceneOptimizationConfig* Instance();  // null if no scene has one
  static std::string GetLevelSceneName(const std::string& originalName);
  void OnCreate() override;
  MEMBERS(SceneOptimizationConfig, Component, useOptimizedScene, useEasierAIVariant)
};
