#pragma once
#include "engine/interface/Canvas.h"
#include "game/Game.h"

// Raises an event when its object is activated or deactivated.
class StateNotifier : public Component {
 public:
  Event<> OnStateChanged;
  void OnStart() override { wasActive = object->Active(); }
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(StateNotifier, Component)

 private:
  bool wasActive = false;
};

// Moves its canvas above all others while one of the tracked objects is active. Two of these components must not track
// the same object: the first one to be disabled would remove the other's notifier. Not used so far.
class CanvasSortingTempOverride : public Component {
 public:
  static constexpr int OVERRIDE_SORTING_ORDER = 999;
  std::vector<Ref<SceneObject>> trackedObjects, tempObjects;  // `tempObjects` are active only during that time

  void UpdateSortingOrder();
  void SetTempObjectsState(bool active);
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(CanvasSortingTempOverride, Component, trackedObjects, tempObjects)

 private:
  bool FindCanvas();
  void SetRaised(bool raised);
  Ref<Canvas> canvas;
  int originalSortingOrder = 0;
  bool originalOwnOrder = true;
};
