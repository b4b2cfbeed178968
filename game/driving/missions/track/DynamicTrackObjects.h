#pragma once
#include "game/Game.h"

// Loose props on a course, which return to their original positions when it is restarted. Not used so far: no course
// has any.
class DynamicTrackObjects : public Component {
 public:
  std::vector<Ref<SceneObject>> dynamicObjects;
  bool AddExplosiveForceOnTrigger = false;
  bool SetKinematicOnReset = true;  // OnCreate() copies it from the first prop
  float explosiveForce = 250;

  void Reset();
  void OnCreate() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(DynamicTrackObjects, Component, dynamicObjects, AddExplosiveForceOnTrigger, SetKinematicOnReset,
          explosiveForce)

 private:
  std::vector<std::pair<vec3, quat>> defaultPoses;  // local position and world rotation
};
