#pragma once
#include "game/core/Singleton.h"

// Puts the city to sleep piece by piece while the garage loads, and wakes it for players who take their first steps.
class SceneLoadOptimizer : public Component {
 public:
  static SceneLoadOptimizer* Instance();
  void OptimizeInGameObjectsForGarageLoad();
  void ReactivateInGameObjectsForTutorial();
  void FallbackImmediateDeactivation();

  // The player goes on in the same city: what sleeps wakes again, a part in each frame.
  bool CitySleeps() const { return asleep; }
  Routine WakeCity();

  void OnCreate() override;
  MEMBERS(SceneLoadOptimizer, Component, OptimizeInGameObjectsForGarageLoad, ReactivateInGameObjectsForTutorial,
          FallbackImmediateDeactivation)

 private:
  Routine DeferInGameObjectsDeactivation();
  void Wake(SceneObject* part);
  Routine GradualDeactivation(std::vector<Ref<SceneObject>> objects);

  static inline Ref<SceneLoadOptimizer> _instance;
  RoutineHandle _activeCoroutine;
  bool asleep = false;
};
