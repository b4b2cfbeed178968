#pragma once
#include "game/shared/core/EventManager.h"

// Deactivates the city step by step while the garage loads, and reactivates it when it is needed again.
class SceneLoadOptimizer : public Component, public Tandrel::IEventNotifiable {
 public:
  static SceneLoadOptimizer* Instance();
  void OptimizeInGameObjectsForGarageLoad();  // deactivates the city part by part
  void ReactivateInGameObjectsForTutorial();  // all at once
  void FallbackImmediateDeactivation();       // deactivates it all at once; not used so far

  // Whether all of the city or parts of it are inactive
  static bool IsCityInactive();
  // Reactivates the city when the player returns to it, one part per frame.
  Routine ReactivateCity();

  void OnCreate() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(SceneLoadOptimizer, Component, OptimizeInGameObjectsForGarageLoad, ReactivateInGameObjectsForTutorial,
          FallbackImmediateDeactivation)

 private:
  Routine DeferInGameObjectsDeactivation();
  static void Reactivate(SceneObject* part);
  Routine GradualDeactivation(std::vector<Ref<SceneObject>> objects);

  static inline Ref<SceneLoadOptimizer> _instance;
  RoutineHandle _activeCoroutine;
  // Parts of the city that this class deactivates. Those that were inactive before are not among them.
  std::vector<Ref<SceneObject>> deactivatedParts;
};
