#pragma once
#include "game/core/Singleton.h"

// Puts the city to sleep piece by piece when the garage opens.
class SceneLoadOptimizer : public Component {
 public:
  static SceneLoadOptimizer* Instance();
  void OptimizeInGameObjectsForGarageLoad();
  void ReactivateInGameObjectsForTutorial();
  void FallbackImmediateDeactivation();
  MEMBERS(SceneLoadOptimizer, Component)
};
