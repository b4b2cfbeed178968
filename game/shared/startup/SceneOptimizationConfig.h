#pragma once
#include "game/Game.h"

// For trying out: another version of the city scene, and missions against slower rivals.
class SceneOptimizationConfig : public Component {
 public:
  bool useOptimizedScene = false, useEasierAIVariant = false;

  static SceneOptimizationConfig* Instance();  // none when no scene has one
  static std::string GetLevelSceneName(const std::string& originalName);
  void OnCreate() override;
  MEMBERS(SceneOptimizationConfig, Component, useOptimizedScene, useEasierAIVariant)
};
