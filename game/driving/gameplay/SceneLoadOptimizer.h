#pragma once
#include "game/shared/core/EventManager.h"

// Puts the city to sleep piece by piece while the garage loads, and wakes it for players who take their first steps.
class SceneLoadOptimizer : public Component, public Tandrel::IEventNotifiable {
 public:
  static SceneLoadOptimizer* Instance();
  void OptimizeInGameObjectsForGarageLoad();
  void ReactivateInGameObjectsForTutorial();
  void FallbackImmediateDeactivation();

  // The player goes on in the same city: what sleeps wakes again, a part in each frame.
  static bool CitySleeps();
  Routine WakeCity();

  void OnCreate() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(SceneLoadOptimizer, Component, OptimizeInGameObjectsForGarageLoad, ReactivateInGameObjectsForTutorial,
          FallbackImmediateDeactivation)

 private:
  Routine DeferInGameObjectsDeactivation();
  static void Wake(SceneObject* part);
  Routine GradualDeactivation(std::vector<Ref<SceneObject>> objects);

  static inline Ref<SceneLoadOptimizer> _instance;
  RoutineHandle _activeCoroutine;
  std::vector<Ref<SceneObject>> parked;  // parts of the city that were awake; others are off for their own reasons
};
