#include "game/device/performance/SceneLoadOptimizer.h"

REGISTER(SceneLoadOptimizer)
SceneLoadOptimizer* SceneLoadOptimizer::Instance() {
  NotBuilt("SceneLoadOptimizer::Instance");
  return {};
}
void SceneLoadOptimizer::OptimizeInGameObjectsForGarageLoad() {
  NotBuilt("SceneLoadOptimizer::OptimizeInGameObjectsForGarageLoad");
}
void SceneLoadOptimizer::ReactivateInGameObjectsForTutorial() {
  NotBuilt("SceneLoadOptimizer::ReactivateInGameObjectsForTutorial");
}
void SceneLoadOptimizer::FallbackImmediateDeactivation() {
  NotBuilt("SceneLoadOptimizer::FallbackImmediateDeactivation");
}
