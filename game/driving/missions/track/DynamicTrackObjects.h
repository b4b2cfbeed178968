#pragma once
#include "game/Game.h"

// Loose things on a course, which are put back in their places when it is started again.
class DynamicTrackObjects : public Component {
 public:
  std::vector<Ref<SceneObject>> dynamicObjects;
  bool AddExplosiveForceOnTrigger = false, SetKinematicOnReset = true;
  float explosiveForce = 250;

  void Reset();
  void OnCreate() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(DynamicTrackObjects, Component, dynamicObjects, AddExplosiveForceOnTrigger, SetKinematicOnReset,
          explosiveForce)

 private:
  std::vector<std::pair<vec3, quat>> defaultPlaces;
};
